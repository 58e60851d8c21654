#include "VideoRooms.h"

namespace server {

VideoRooms::Admission VideoRooms::admit(const QString &room, const QString &userId)
{
    std::lock_guard guard(m_lock);
    if (!m_janus || !m_janus->running())
        m_janus = std::make_unique<peers::Janus>(m_options);
    peers::JanusSession session(*m_janus);
    m_rooms.insert(room);
    session.createRoom(room);
    return {session.join(room, userId), m_janus->socketPort()};
}

std::map<QString, QStringList> VideoRooms::members()
{
    std::lock_guard guard(m_lock);
    if (m_janus && !m_janus->running())
        m_rooms.clear();
    if (m_rooms.empty())
        return {};
    std::map<QString, QStringList> all;
    peers::JanusSession session(*m_janus);
    for (const QString &room : m_rooms)
        all[room] = session.members(room);
    return all;
}

void VideoRooms::destroy(const QString &room)
{
    std::lock_guard guard(m_lock);
    if (m_rooms.contains(room))
        peers::JanusSession(*m_janus).destroyRoom(room);
    m_rooms.erase(room);
}

}
