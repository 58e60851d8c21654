// What belongs to a piano: its calibration and its firmware.
#include "Api.h"

#include "base/Files.h"

namespace server {

using api::DriverConfig;
using api::Firmware;

void addPiano(Api &api)
{
    Database &db = api.db;
    db.createTable<DriverConfig>();
    db.run("CREATE UNIQUE INDEX IF NOT EXISTS DriverConfigMac ON DriverConfig (Mac)");

    // A piano is shared: whoever plays it needs its calibration, and whoever calibrated it last is right.
    api.onRead("GET", "DC/config/{}", [&db](const Call &call) {
        return reply(db.value<QString>("SELECT Config FROM DriverConfig WHERE Mac = ?", call.args[0]));
    });

    api.on("POST", "DC/save/{}", [&db](const Call &call) {
        auto text = call.record<api::PostString>().Pstr;
        if (call.args[0].isEmpty() || call.args[0].size() > 64 || text.size() > 64 << 10)
            throw Refusal(QStringLiteral("请求格式错误"));
        auto config = db.first<DriverConfig>("SELECT * FROM DriverConfig WHERE Mac = ?", call.args[0]).value_or(DriverConfig());
        config.Mac = call.args[0];
        config.Config = text;
        config.UserId = call.userId;
        config.Id ? db.update(config) : db.insert(config);
        return reply(config);
    });

    // A piano that is up to date gets its own version back: the app compares the numbers.
    api.onRead("GET", "Sys/FirmwareUpdate/{}/{}", [&api](const Call &call) {
        Firmware newest;
        newest.PianoType = quint8(call.number(0));
        newest.Version = quint16(call.number(1));
        if (auto table = base::readFile(api.options.data / "firmware.json")) {
            auto known = api::fromJsonText<QList<Firmware>>(QByteArray::fromStdString(*table));
            if (!known)
                throw std::runtime_error("firmware.json is not a list of firmware records");
            for (const Firmware &firmware : *known)
                if (firmware.PianoType == newest.PianoType && firmware.Version > newest.Version)
                    newest = firmware;
        }
        if (!newest.DownUrl.isEmpty() && !newest.DownUrl.contains(QLatin1String("://")))
            newest.DownUrl = call.host + newest.DownUrl;
        return reply(newest);
    });
}

}
