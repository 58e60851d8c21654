#include "engine/Preferences.h"

#include "base/Files.h"
#include "base/Pool.h"
#include "engine/Device.h"
#include "engine/Guarded.h"

#include <QJsonDocument>
#include <QJsonObject>

namespace {
struct Store {
    QString folder;
    QJsonObject values;
    base::TaskQueue writer;

    std::string file() const { return (folder + "/preferences.json").toStdString(); }

    static Store &get()
    {
        static Store store;
        if (store.folder != Device::get().dataFolder()) {
            store.folder = Device::get().dataFolder();
            store.values = {};
            guarded("preferences", [] { store.read(); });
        }
        return store;
    }
    void read()
    {
        auto text = base::readFile(file());
        if (!text)
            return;
        auto json = QJsonDocument::fromJson(QByteArray::fromStdString(*text));
        if (!json.isObject())
            return base::setAside(file(), "not a list of preferences");
        values = json.object();
    }
    void write() // without a data folder they last as long as the program
    {
        if (!folder.isEmpty())
            writer.run([file = file(), text = QJsonDocument(values).toJson().toStdString()] { base::writeFile(file, text); });
    }
};
}

bool Preferences::has(const QString &key) { return Store::get().values.contains(key); }

int Preferences::number(const QString &key, int otherwise)
{
    bool good = false;
    int number = Store::get().values.value(key).toVariant().toInt(&good);
    return good ? number : otherwise;
}

QString Preferences::text(const QString &key, const QString &otherwise)
{
    return has(key) ? Store::get().values.value(key).toVariant().toString() : otherwise;
}

void Preferences::set(const QString &key, const QVariant &value)
{
    auto &store = Store::get();
    auto json = QJsonValue::fromVariant(value);
    if (has(key) && store.values.value(key) == json)
        return;
    store.values[key] = json;
    store.write();
}

void Preferences::remove(const QString &key)
{
    auto &store = Store::get();
    if (has(key)) {
        store.values.remove(key);
        store.write();
    }
}
