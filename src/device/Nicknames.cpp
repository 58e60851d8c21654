#include "device/Nicknames.h"

#include "base/Files.h"
#include "base/Pool.h"
#include "engine/Device.h"
#include "engine/Guarded.h"

#include <QRegularExpression>

namespace fs = std::filesystem;

static fs::path folder() { return fs::path(Device::get().dataFolder().toStdString()) / "SoketeName"; }

static std::string lineOf(const fs::path &file, int number)
{
    const auto text = QString::fromStdString(base::readFile(file).value_or(""));
    return text.section(u'\n', number, number).trimmed().toStdString();
}

// An older file names no piano: it counts for the one that has its IP address.
static fs::path fileOf(const Nicknames::QKPiano &piano, const fs::path &folder)
{
    const std::string mac = piano.WholeMacStr();
    std::error_code missing;
    for (auto &entry : fs::directory_iterator(folder, missing))
        if (entry.path().extension() == ".txt" && lineOf(entry.path(), 1) == mac)
            return entry.path();
    const auto byAddress = folder / (piano.IPStr() + ".txt");
    return lineOf(byAddress, 1).empty() ? byAddress : folder / (mac + ".txt");
}

QString Nicknames::of(const QKPiano &piano)
{
    QString name;
    guarded("piano nickname", [&] { name = QString::fromStdString(lineOf(fileOf(piano, folder()), 0)); });
    static const QRegularExpression address("^\\d+(\\.\\d+){3}$"); // stands for a name that was taken away
    return address.match(name).hasMatch() ? QString() : name;
}

void Nicknames::keep(const QKPiano &piano, const QString &name)
{
    static base::TaskQueue writer;
    writer.run([piano, folder = folder(), first = name.isEmpty() ? piano.IPStr() : name.toStdString()] {
        base::writeFile(fileOf(piano, folder), first + '\n' + piano.WholeMacStr());
    });
}
