#include "device/lights/DragTextChangeColor.h"

#include <algorithm>
#include <cmath>

void DragTextChangeColor::Awake()
{
    keep(m_picker->ChangeColorAction.subscribe([this](QColor colour) { show(colour); }));
    show(m_picker->color());
}

void DragTextChangeColor::show(const QColor &colour)
{
    m_hex = colour.name().mid(1).toUpper();
    m_inputs.clear();
    for (int channel : {colour.red(), colour.green(), colour.blue(), colour.alpha()})
        m_inputs += QString::number(qRound(channel / 0.255) / 1000.0); // three decimals tell all 256 values apart
    emit inputsChanged();
}

std::optional<double> DragTextChangeColor::valueOf(int channel) const
{
    bool number = false;
    const double value = m_inputs.value(channel).toDouble(&number);
    return number && std::isfinite(value) ? std::optional(std::clamp(value, 0., 1.)) : std::nullopt;
}

void DragTextChangeColor::setInput(int channel, const QString &text)
{
    if (channel >= 0 && channel < m_inputs.size())
        m_inputs[channel] = text;
    emit inputsChanged();
}

void DragTextChangeColor::applyInputs()
{
    const QColor now = m_picker->color();
    auto byte = [this](int channel, int present) { return qRound(255 * valueOf(channel).value_or(present / 255.0)); };
    m_picker->SetValueByColor(QColor(byte(0, now.red()), byte(1, now.green()), byte(2, now.blue())));
}

void DragTextChangeColor::DownObj(int channel, qreal pointerX)
{
    m_pointerX = pointerX;
    m_dragged = valueOf(channel);
}

void DragTextChangeColor::DragObj(int channel, qreal pointerX)
{
    constexpr double PixelsForAll = 1000;
    const qreal offsetX = pointerX - std::exchange(m_pointerX, pointerX);
    if (!m_dragged)
        return;
    m_dragged = std::clamp(*m_dragged + offsetX / PixelsForAll, 0., 1.);
    setInput(channel, QString::number(*m_dragged));
    applyInputs();
}
