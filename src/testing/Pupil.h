#pragma once
#include "testing/Hands.h"

#include <QQuickItem>

/// Uses the app as a person would: looks for words on the screen, taps them, types.
class Pupil : public Hands {
public:
    using Hands::tap;
    using Hands::waitFor;

    /// What shows these words just now: a button, a row, a field's placeholder, an icon of that name, an item with that
    /// hint or objectName. The one on top when there are several, or the first.
    QQuickItem *find(const QString &words, bool first = false) const;
    bool sees(const QString &words) const { return find(words); }
    /// All that find() could find just now.
    QList<QQuickItem *> things() const;
    /// All texts on the screen: for the message of a failure.
    QStringList texts() const;
    bool waitFor(const QString &words);
    bool waitFor(const char *words) { return waitFor(QString::fromUtf8(words)); }

    /// Taps the words when they are there and everything has come to rest. False when they don't come.
    bool tap(const QString &words, bool first = false);
    /// Drags these other words upwards, if need be, for what lies below them.
    bool scrollTo(const QString &words, const QString &grip);
    bool type(const QString &placeholder, const QString &text);
    /// The phone's back key.
    void back() { key(Qt::Key_Back); }
    /// Until no task runs, all pictures are there and everything has come to rest.
    void settle();

    /// The script of that class in the shown or hidden scenes; the topmost when there are several.
    template <class Script> Script *script() const { return static_cast<Script *>(object(Script::staticMetaObject)); }
    static QPointF middleOf(QQuickItem *item) { return item->mapToScene(QPointF(item->width() / 2, item->height() / 2)); }

    /// If the variable QF_SHOTS names a folder: saves the screen there as NAME.png, to be looked at.
    void shot(const QString &name);

protected:
    Pupil() = default;

private:
    QObject *object(const QMetaObject &type) const;
};
