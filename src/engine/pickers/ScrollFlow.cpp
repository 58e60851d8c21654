/*
 * Runs a wheel of items whose values rise and fall together. Dragging, stepping and gliding all go
 * through move(), which shifts the values, sends items that left one end to the other through
 * Check() and then renumbers them. release() only sets the distance to glide; Update() covers it
 * frame by frame, and until it is used up drag() and release() do nothing. Init() must run again
 * before changed item settings take effect.
 */
#include "engine/pickers/ScrollFlow.h"

#include <QTime>

#include <numeric>

static int wrapMinuteLabel(int n)
{
    // The remainder of a negative number is negative in C++, hence the added cycle: 0 becomes 88,
    // -41 becomes 47 and 89 becomes 1.
    constexpr int cycle = ScrollFlow::LastMinuteLabel;
    return ((n - 1) % cycle + cycle) % cycle + 1;
}

void ScrollFlow::Init()
{
    m_items.clear();
    m_glideLeft = 0;
    m_startMinute = QTime::currentTime().minute();
    // The defaults give the values 1, 21, 41, 61 and 81, so the third item is nearest the middle.
    // With `selectMinute`, renumber() keeps only that item's label and counts the others from it.
    for (int i = 0; i < ItemCount; ++i)
        m_items.push_back(
            {qreal(StartValue + i * AddValue), selectMinute ? wrapMinuteLabel(i + m_startMinute - 41) : numbers.value(i, i + 1)});
    renumber();
    emit moved();
}

QList<qreal> ScrollFlow::values() const
{
    QList<qreal> result;
    std::ranges::transform(m_items, std::back_inserter(result), &Item::v);
    return result;
}

QList<int> ScrollFlow::labels() const
{
    QList<int> result;
    std::ranges::transform(m_items, std::back_inserter(result), &Item::label);
    return result;
}

int ScrollFlow::CurrentIndex() const
{
    const auto nearest = std::ranges::min_element(m_items, {}, [](const Item &item) { return std::abs(item.v - middleV); });
    return m_items.empty() ? -1 : int(nearest - m_items.begin());
}

int ScrollFlow::GetMaximumItem() const
{
    // Searching from the back makes the later of equal items win. Without items the result is -1.
    return int(m_items.rend() - std::ranges::max_element(m_items.rbegin(), m_items.rend(), {}, &Item::v)) - 1;
}

int ScrollFlow::GetMinimumItem() const
{
    return int(m_items.rend() - std::ranges::min_element(m_items.rbegin(), m_items.rend(), {}, &Item::v)) - 1;
}

void ScrollFlow::drag(qreal upPixels)
{
    // With a `Width` of 500, 50 pixels move the values by 10.
    if (!isGliding() && Width > 0)
        move(upPixels * 100 / Width);
}

void ScrollFlow::release()
{
    if (!isGliding() && !m_items.empty())
        AnimToEnd(middleV - m_items[CurrentIndex()].v);
}

void ScrollFlow::step(int items)
{
    // A positive count raises the values, which brings up items from below. A glide already under
    // way keeps its remaining distance.
    move(items * AddValue);
    release();
}

void ScrollFlow::Update(double dt)
{
    if (!isGliding())
        return;
    // By default 20 units a second. The lower bound of 1 lets a glide end even at speed 0, and the
    // clamp makes the last move exactly what is left, so `m_glideLeft` really reaches 0.
    const qreal most = dt * std::max(1, _anim_speed * AddValue);
    const qreal by = std::clamp(m_glideLeft, -most, most);
    m_glideLeft -= by;
    move(by);
}

void ScrollFlow::move(qreal by)
{
    // In short moves, or a fast drag would pass items that have not come round and got their numbers yet.
    const int moves = int(std::ceil(std::abs(by) / std::max(1, AddValue / 2)));
    for (int i = 0; i < moves && !m_items.empty(); ++i) {
        for (Item &item : m_items)
            item.v += by / moves;
        // Items go round before the numbering, which follows their order on the wheel.
        Check(by);
        renumber();
    }
    emit moved();
}

std::vector<int> ScrollFlow::fromTheTop() const
{
    std::vector<int> order(m_items.size());
    std::iota(order.begin(), order.end(), 0);
    std::ranges::stable_sort(order, std::greater(), [this](int i) { return m_items[i].v; });
    return order;
}

void ScrollFlow::Check(qreal direction)
{
    const bool falling = direction < 0;
    // The item farthest out goes first and lands next to the opposite end, the following ones
    // beyond it, so the order round the wheel is kept. Rising from 81 to 101, an item comes back
    // 20 below the lowest, at 1 if that is at 21.
    std::vector<int> order = fromTheTop();
    if (falling)
        std::ranges::reverse(order);
    qreal end = m_items[falling ? GetMaximumItem() : GetMinimumItem()].v;
    for (int i : order)
        if (falling ? m_items[i].v < -5 : m_items[i].v >= 96)
            m_items[i].v = end += falling ? AddValue : -AddValue;
}

void ScrollFlow::renumber()
{
    if (!selectMinute || m_items.empty())
        return;
    const std::vector<int> order = fromTheTop();
    const int current = CurrentIndex();
    // Labels grow downwards from the top, and the current item keeps its own. With label 2 and two
    // items above it, counting starts at 0 and gives 88, 1, 2.
    int label = m_items[current].label - int(std::ranges::find(order, current) - order.begin());
    for (int i : order)
        m_items[i].label = wrapMinuteLabel(label++);
}

void ScrollFlow::Destroy()
{
    m_items.clear();
    emit moved();
}

void ScrollFlow::ToLaster(int index)
{
    m_items.at(index).v = m_items.back().v + AddValue;
    // The items after `index` each move one place forward, so indices obtained earlier no longer
    // fit.
    std::rotate(m_items.begin() + index, m_items.begin() + index + 1, m_items.end());
    emit moved();
}

int ScrollFlow::getLatestItem() const
{
    const int current = CurrentIndex();
    // Searches outwards from the current item and round the ends; at equal distance the one before
    // it is tried first. If no label is high enough, the current index is returned, -1 on an empty
    // wheel.
    for (int distance = 0; distance < count(); ++distance)
        for (int i : {(current - distance + count()) % count(), (current + distance) % count()})
            if (m_items[i].label >= m_startMinute)
                return i;
    return current;
}
