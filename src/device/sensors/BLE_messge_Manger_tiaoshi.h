/*
 * Bytes from the link go into a reply reader, and the key records that come out of it are emitted
 * as a signal. A lost link empties the reader, so that half a record can't join bytes of the next
 * connection.
 */
#pragma once
#include "device/bluetooth/BleLink.h"
#include "device/sensors/BoardText.h"

/// The link of the force debug screen: it only listens, to key records.
class BLE_messge_Manger_tiaoshi : public BleLink {
    Q_OBJECT
public:
    BLE_messge_Manger_tiaoshi()
    {
        connect(this, &BleLink::received, this, &BLE_messge_Manger_tiaoshi::dealData);
        connect(this, &BleLink::lost, this, [this] { m_reader.clear(); });
    }

signals:
    void keyReported(const sensors::KeyRecord &record);

private:
    void dealData(const QByteArray &bytes)
    {
        m_reader.add({bytes.constData(), size_t(bytes.size())});
        // With no echo awaited, replies of other kinds are only taken out and dropped.
        while (const auto reply = m_reader.next({}, true))
            if (const auto *record = std::get_if<sensors::KeyRecord>(&*reply))
                emit keyReported(*record);
    }
    sensors::ReplyReader m_reader;
};
