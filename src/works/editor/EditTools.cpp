#include "works/editor/EditTools.h"

#include "webapi/ToolImage.h"
#include "works/editor/game5.h"

#include <QVariantMap>

using ToolBox::ToolImage;

static_assert(int(EditTools::PedalLength) == int(game5_Play::RollTools::PedalLength));

EditTools::EditTools(game5_Play::Roll &roll, QObject *parent) : GuardedObject(parent), m_rules(roll, game5::ShowTime) {}

void EditTools::ToolClick(Tool model)
{
    if (model != Move && model != Select)
        m_zoom.reset();
    apply(&RollTools::ToolClick, RollTools::Tool(model));
}

void EditTools::directionAdd(double seconds)
{
    if (lengthSeconds() > RollTools::LongestSeconds && seconds > 0) // "longer" must not cut a note down to the slider
        return;
    diretiomChanger(lengthSeconds() + seconds);
}

void EditTools::blink(double dt)
{
    const bool wasHidden = isSelectionHidden();
    m_blinkSeconds = m_rules.selection().id ? std::fmod(m_blinkSeconds + dt, 2 * BlinkSeconds) : 0;
    if (isSelectionHidden() != wasHidden)
        emit blinked();
}

void EditTools::wheel(bool up, QPointF point)
{
    if (!m_rules.allowsZoom())
        return;
    if (up)
        m_zoom.zoomIn(point.x(), point.y());
    else
        m_zoom.reset();
    emit changed();
}

void EditTools::pinch(double distance, QPointF middle)
{
    if (!m_rules.allowsZoom())
        return;
    m_zoom.pinch(distance, middle.x(), middle.y());
    emit changed();
}

QString EditTools::hint() const
{
    const bool hasSelection = m_rules.selection().id;
    switch (toolState()) {
    case Cut: return "左右拖动，选出要剪掉的一段";
    case Insert: return isPanelOpen() ? "" : "再点一次“插入”即可结束";
    case Move: return hasSelection ? "按住后左右拖动，音符跟着指针走" : "点选要移动的音符或踏板，双指可放大";
    case Shift: return "按住后左右拖动，平移指针之后的全部音符";
    case Select: return isPanelOpen() ? "" : "点选要修改的音符或踏板，双指可放大";
    case PedalLength: return "按住后向左拖动，拉长踏板";
    case None: break;
    }
    return {};
}

QVariantMap EditTools::keyShow() const
{
    const int keyNum = m_rules.selected() ? selected().keyNum : RollTools::keyOf(pickedGroup(), pickedButton());
    const QString number = QString::number(keyNum) + "键";
    if (keyNum == game5_Play::PedalKey)
        return {{"letter", "踏板"}, {"octave", ""}, {"sharp", false}, {"number", number}};
    // Helmholtz's names, with a digit for the strokes: A2 is the lowest key, c1 middle C.
    const int place = ToolImage::KeyNumChange_colorAndIndex(keyNum), white = place % 100, octave = (white + 4) / 7;
    const QChar letter = QLatin1Char("GABCDEF"[white % 7]);
    static const QString Marks[] = {"2", "1", "", "", "1", "2", "3", "4", "5"};
    return {{"letter", QString(white > 16 ? letter.toLower() : letter)},
            {"octave", Marks[octave]},
            {"sharp", place > 100},
            {"number", number}};
}

QString EditTools::timeText(double seconds)
{
    // The middle of the millisecond, since a float falls short of most whole ones.
    return ToolImage::floatToTime1(float((std::round(seconds * 1000) + 0.5) / 1000));
}

game5_Play::Roll::Block EditTools::selected() const
{
    const auto *block = m_rules.selected();
    return block ? *block : game5_Play::Roll::Block();
}
