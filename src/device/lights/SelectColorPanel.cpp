#include "device/lights/SelectColorPanel.h"

#include "base/Debugger.h"
#include "shell/EditorPages.h"

#include <algorithm>

static qreal onBar(qreal place) { return std::clamp(place, 0., 1.); }
static QColor opaque8Bit(const QColor &colour) { return QColor(colour.red(), colour.green(), colour.blue()); }

// From 0 to 1, and 0 for a grey. QColor's own hue, in hundredths of a degree, is not used: channels must come back exactly.
static double hueOf(const QColor &colour)
{
    const int r = colour.red(), g = colour.green(), b = colour.blue(), most = std::max({r, g, b});
    const double range = most - std::min({r, g, b});
    if (range == 0)
        return 0;
    const double sixths = most == r ? (g - b) / range : most == g ? 2 + (b - r) / range : 4 + (r - g) / range;
    return std::fmod(sixths + 6, 6) / 6;
}

static QColor colourOf(double hue, double saturation, double value)
{
    auto channel = [&](int offset) {
        const double sixths = std::fmod(offset + hue * 6, 6);
        return qRound(255 * value * (1 - saturation * onBar(std::min(sixths, 4 - sixths))));
    };
    return QColor(channel(5), channel(3), channel(1));
}

QColor SelectColorPanel::color() const
{
    QColor colour = colourOf(hueOf(m_currentHue), m_squareMarker.x(), 1 - m_squareMarker.y());
    colour.setAlphaF(float(m_alpha));
    return colour;
}

QColor SelectColorPanel::pureHue() const { return colourOf(hueOf(m_currentHue), 1, 1); }

void SelectColorPanel::UpdateColor()
{
    emit colorChanged();
    ChangeColorAction.raise(color());
}

void SelectColorPanel::SetValueByColor(const QColor &color)
{
    m_currentHue = opaque8Bit(color);
    const double most = std::max({color.red(), color.green(), color.blue()});
    const double least = std::min({color.red(), color.green(), color.blue()});
    m_hueMarker = hueOf(m_currentHue);
    m_squareMarker = {most == 0 ? 0 : 1 - least / most, 1 - most / 255};
    m_alpha = 1;
    UpdateColor();
}

void SelectColorPanel::OnHueClick(qreal x)
{
    m_hueMarker = onBar(x);
    m_currentHue = colourOf(m_hueMarker, 1, 1);
    UpdateColor();
}

void SelectColorPanel::OnStaurationClick(qreal x, qreal y)
{
    m_squareMarker = {onBar(x), onBar(y)};
    UpdateColor();
}

void SelectColorPanel::OnAlphaClick(qreal x)
{
    m_alpha = onBar(x);
    UpdateColor();
}

void SelectColorPanel::open(const QString &title)
{
    // The key colours start from whatever the picker showed last.
    if (*KeyRecord >= LightColors::Background && CB.take())
        SetValueByColor(LightColors::presetOf(KeyRecord));
    m_title = title;
    m_open = true;
    emit stateChanged();
}

void SelectColorPanel::determine()
{
    const LightColors::Target target = KeyRecord;
    if (m_saving)
        return;
    if (target == LightColors::None)
        return close();
    const QColor colour = opaque8Bit(color());
    if (target >= LightColors::Background && m_sender) {
        const QByteArray command = QStringLiteral("LD+%1+%2+%3+%4")
                                       .arg(target == LightColors::Background ? "BBB" : "BNA")
                                       .arg(colour.red())
                                       .arg(colour.green())
                                       .arg(colour.blue())
                                       .toLatin1();
        m_sender->SendBytes(command);
        m_sender->SendBytes(command);
    }
    m_saving = true;
    emit stateChanged();
    auto write = [file = LightColors::fileOf(target), colour] {
        try {
            LightColors::write(file, colour);
            return true;
        } catch (const std::system_error &error) {
            Debugger::LogWarning(std::string("key lights: ") + error.what());
            return false;
        }
    };
    runWrite("key lights", 10, write, [this, colour](TaskResult<bool> written) {
        m_saving = false;
        emit stateChanged();
        if (!written.value.value_or(false))
            return EditorPages::OnProtmptPageShow("颜色保存失败，请重试");
        button = colour;
        close();
        EditorPages::IntentShow("颜色已保存", 1.25, "check");
    });
}

void SelectColorPanel::quxiao()
{
    if (!m_saving)
        close();
}

void SelectColorPanel::close()
{
    m_open = false;
    TextSize = true;
    emit stateChanged();
}
