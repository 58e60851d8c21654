#pragma once
#include <QVariant>

/// The app's few preferences ("FristLogin", "CountDownTime", ...), kept in one file of the data folder and written
/// at once. Main thread.
class Preferences {
public:
    static bool has(const QString &key);
    static int number(const QString &key, int otherwise = 0);
    static QString text(const QString &key, const QString &otherwise = {});
    static void set(const QString &key, const QVariant &value);
    static void remove(const QString &key);
};
