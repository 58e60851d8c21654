#include "practice/mole/BuildBButton.h"

#include "practice/score/ScoreReader.h"

#include <QDir>

BuildBButton::BuildBButton(QObject *parent) : QObject(parent)
{
    SX.clear();
    for (const QString &name : QDir(folder).entryList(QDir::Dirs | QDir::NoDotAndDotDot, QDir::Name)) {
        if (!QFile::exists(fileOf(name)))
            continue;
        const auto holes = read(fileOf(name)).value_or(MousexmlRead1()).Holenum;
        const QVariantMap song{{"name", name}, {"holes", QVariantList(holes.begin(), holes.end())}};
        m_songs.insert(name == Preset ? 0 : m_songs.size(), song);
        if (name == Preset)
            SX = fileOf(name);
    }
}

void BuildBButton::SelectSongButton(const QString &name)
{
    const bool isFirstPress = std::exchange(m_isUntouched, false);
    SX = name == chosen() && !isFirstPress ? QString() : fileOf(name);
    emit chosenChanged();
}

std::optional<MousexmlRead1> BuildBButton::read(const QString &path)
{
    QFile file(path);
    if (path.isEmpty() || !file.open(QIODevice::ReadOnly))
        return {};
    const auto result = score::readScore(file.readAll().toStdString());
    if (!result)
        return {};
    MousexmlRead1 song(result.score);
    if (song.holeAt(0) < 0)
        return {};
    return song;
}
