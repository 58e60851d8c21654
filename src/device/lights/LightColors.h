#pragma once
#include <QColor>
#include <QObject>
#include <QtQml/qqmlregistration.h>

#include <optional>

/// The four colours of the key lights, and their files. These lie in the app's data folder and belong to the device,
/// not to a user: a byte-order mark, then red, green and blue from 0 to 255, a line each.
class LightColors : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("names the targets")
public:
    enum Target { None, White, Black, Background, Foreground };
    Q_ENUM(Target)

    static QString fileOf(Target target);
    /// What the settings show for a target without a file.
    static QColor presetOf(Target target);

    // These two block, and throw std::system_error when the file can't be used.
    /// Nothing when the file is missing or holds no colour.
    static std::optional<QColor> read(const QString &file);
    static void write(const QString &file, const QColor &colour);
};
