#pragma once
#include "practice/mole/MousexmlRead1.h"

#include <QObject>
#include <QVariantList>
#include <QtQml/qqmlregistration.h>

/// The built-in songs of whack-a-mole, and which of them is chosen.
class BuildBButton : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("a part of WAMStartUI")
    Q_PROPERTY(QVariantList songs READ songs CONSTANT)
    Q_PROPERTY(QString chosen READ chosen NOTIFY chosenChanged)
public:
    static inline const QString Preset = "上学歌";
    static inline QString folder = ":/Game";                        ///< holds `<song>/easy.xml`
    static inline QString SX = folder + '/' + Preset + "/easy.xml"; ///< the chosen song's file; empty when there is none

    /// Lists the songs and chooses the preset one.
    explicit BuildBButton(QObject *parent = nullptr);

    /// The preset one first. Each has its `name` and the `holes` of its notes.
    QVariantList songs() const { return m_songs; }
    /// The name of the song in `SX`.
    static QString chosen() { return SX.section('/', -2, -2); }
    /// The button of a song has been pressed: it is chosen, and by a second press no longer.
    Q_INVOKABLE void SelectSongButton(const QString &name);

    /// The moles of a song file; nothing if it can't be read or has none. Built-in files are small enough for the main thread.
    static std::optional<MousexmlRead1> read(const QString &path);

signals:
    void chosenChanged();

private:
    static QString fileOf(const QString &name) { return folder + '/' + name + "/easy.xml"; }

    QVariantList m_songs;
    bool m_isUntouched = true; // the first press on the preset song confirms it
};
