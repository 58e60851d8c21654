#pragma once
#include <QHash>
#include <QObject>
#include <QQuickItem>
#include <QVariant>
#include <QtQml/qqmlregistration.h>

/// What the widgets need and QML can't do.
class Widgets : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON
    Q_PROPERTY(QString iconFont MEMBER m_iconFont CONSTANT)
public:
    Widgets();

    /// The character of a line icon (Lucide) in `iconFont`.
    Q_INVOKABLE QString glyph(const QString &name) const;

    /// Sets a property the way a control does when the user moves it: a binding that feeds it lives on.
    Q_INVOKABLE void assign(QObject *owner, const QString &property, const QVariant &value) const;

    /// Until it has been pressed once, Qt's TextEdit keeps a finger from the list around it, for a mouse that would select.
    Q_INVOKABLE void shareSwipes(QQuickItem *text) const { text->setKeepMouseGrab(false); }

private:
    QString m_iconFont;
    QHash<QString, char16_t> m_codes;
};
