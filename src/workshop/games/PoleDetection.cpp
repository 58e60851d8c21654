#include "workshop/games/PoleDetection.h"

#include "engine/Pages.h"

static const PageEntry polePage{"PoleDetection", "Workshop/PolePage"};

void LineMove::play()
{
    m_isPlaying = true;
    emit started();
}

void LineMove::putAt(double x)
{
    m_lineX = x;
    m_travelled = StartX - x;
    emit moved();
}

void LineMove::Update(double dt)
{
    if (m_isPlaying && Speed != 0)
        putAt(m_lineX - Speed * dt);
}

void PoleDetection::Awake()
{
    connect(&m_keys, &KeyInput::struck, this, [this](KeyStroke stroke) { m_keyWentDown |= stroke.isDown(); });
    m_keys.start();
}

void PoleDetection::Update(double)
{
    if (m_line->lineX() + m_notesMet * NoteGap <= PoleX) {
        if (m_notesMet++ < NoteCount) {
            m_line->Speed = 0;
        } else {
            m_notesMet = 0;
            m_line->putAt(LineMove::StartX);
        }
    }
    if (std::exchange(m_keyWentDown, false))
        m_line->Speed = LineMove::RunningSpeed;
}
