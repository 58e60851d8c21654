#pragma once
#include <QObject>
#include <QtQml/qqmlregistration.h>

/// The rule of a search's suggestion rows (SuggestionRow.qml).
class PreSeachPrefab : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON
public:
    /// The title as styled text in which what matches the typed text is black: every occurrence of a single typed
    /// character, else one run from the first character that was typed. The title itself is escaped.
    Q_INVOKABLE static QString IneputColor(const QString &input, const QString &Now);
    static bool Contains(const QString &source, const QString &toCheck, Qt::CaseSensitivity comp)
    {
        return source.contains(toCheck, comp);
    }
};
