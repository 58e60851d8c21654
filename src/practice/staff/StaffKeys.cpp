#include "practice/staff/StaffKeys.h"

#include "practice/settings/Game4Configure.h"

StaffKeys::StaffKeys(timePointeMove &playhead, KeySounds &sounds) : m_playhead(playhead), m_sounds(sounds)
{
    connect(&m_input, &KeyInput::struck, this, &StaffKeys::take);
    connect(&m_input, &KeyInput::lost, this, &StaffKeys::lost);
    connect(&m_input, &KeyInput::ready, this, [this] { m_hasNewClock = true; });
}

void StaffKeys::take(KeyStroke stroke)
{
    m_lastStampMs = stroke.timeMs;
    m_arrived.push_back(stroke);
    m_lights.setPressed(stroke.key, stroke.isDown());
    if (!stroke.isDown() || (Game4Configure::oldSetProperty.isMute == 1 && !m_playhead.isZdPlay))
        m_sounds.press(stroke.key, stroke.force);
    if (stroke.isDown())
        emit pressed();
}

void StaffKeys::deliver(double nowSeconds)
{
    // A clock that has just started is at least at the last stamp, which tells how late even the very first key is.
    if (std::exchange(m_hasNewClock, false))
        m_playhead.keyClock.reset();
    else if (m_arrived.empty())
        return;
    m_playhead.keyClock.observe(double(m_lastStampMs), nowSeconds); // the last of a batch has waited least
    for (const KeyStroke &stroke : std::exchange(m_arrived, {}))
        m_playhead.KeyDGDeal(stroke.key, stroke.force, double(stroke.timeMs));
}

void StaffKeys::setColours(QColor white, QColor black)
{
    m_whiteColour = white;
    m_blackColour = black;
    for (int key = score::LowestKey; key <= score::HighestKey; ++key)
        if (m_lights.isLit(key))
            m_lights.setLight(key, colourOf(key));
}

void StaffKeys::light(const std::vector<int> &keys)
{
    enum { KeysAndHints, HintsOnly, NoLights };
    // While the song plays by itself the choice is locked, and its keys are always shown.
    const int choice = m_playhead.isZdPlay ? KeysAndHints : Game4Configure::oldSetProperty.lightType;
    m_lights.setTintsPressed(choice == KeysAndHints);
    for (int key = score::LowestKey; key <= score::HighestKey; ++key) {
        const bool isDue = choice != NoLights && std::ranges::find(keys, key) != keys.end();
        if (isDue == m_lights.isLit(key))
            continue;
        m_lights.setLight(key, isDue ? colourOf(key) : QColor());
        if (choice == HintsOnly)
            KeyInput::sendLight.raise(key, isDue);
    }
}
