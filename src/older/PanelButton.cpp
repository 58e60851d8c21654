#include "older/PanelButton.h"

#include "engine/Pages.h"

static const PageEntry panelButtonPage{"PanelButton", "Older/PanelButtonPage"};

void PanelButton::TiaoClick() { show(num = std::min(num + 1, 4)); }

void PanelButton::RepeatClick() { show(num = 0); }

void PanelButton::show(int step)
{
    m_step = step;
    emit stepChanged();
}
