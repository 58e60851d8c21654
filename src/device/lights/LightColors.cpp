#include "device/lights/LightColors.h"

#include "base/Files.h"
#include "engine/Device.h"

static constexpr std::string_view ByteOrderMark = "\xEF\xBB\xBF";

QString LightColors::fileOf(Target target)
{
    static constexpr std::array Names{"", "/white.txt", "/black.txt", "/Background.txt", "/Foreground.txt"};
    return Device::get().dataFolder() + Names.at(target);
}

QColor LightColors::presetOf(Target target)
{
    return target == Background ? Qt::blue : target == Foreground ? Qt::green : Qt::white;
}

std::optional<QColor> LightColors::read(const QString &file)
{
    std::string text = base::readFile(file.toStdString()).value_or("");
    if (text.starts_with(ByteOrderMark))
        text.erase(0, ByteOrderMark.size());
    const QStringList lines = QString::fromStdString(text).remove(u' ').remove(u'\r').split(u'\n');
    int channels[3];
    for (int line = 0; line < 3; ++line) {
        bool whole = false;
        channels[line] = lines.value(line).toInt(&whole);
        if (!whole || channels[line] < 0 || channels[line] > 255)
            return {};
    }
    return QColor(channels[0], channels[1], channels[2]);
}

void LightColors::write(const QString &file, const QColor &colour)
{
    const std::filesystem::path path = file.toStdString();
    if (!read(file) && std::filesystem::exists(path))
        base::setAside(path, "not a colour");
    const QString lines = QStringLiteral("%1\n%2\n%3\n").arg(colour.red()).arg(colour.green()).arg(colour.blue());
    base::writeFile(path, std::string(ByteOrderMark) + lines.toStdString());
}
