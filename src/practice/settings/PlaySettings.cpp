#include "practice/settings/PlaySettings.h"

#include "base/Debugger.h"
#include "device/PianoHandle.h"

namespace {
constexpr std::array<double, 7> BpmPresets{150, 120, 90, 70, 60, 50, 40};
constexpr auto SoundNeedsPiano = "自动弹奏下的钢琴发声需要连接蓝牙，请先连接蓝牙！";

void raiseLightCommand(int lightType) { PlaySettings::lightCommand.raise(lightType == 1 ? "LD+B+OF" : "LD+B+ON"); }
}

void PlaySettings::setBgShow(bool isShow)
{
    if (isShow == isOpen())
        return;
    if (isShow) {
        renewDraft();
        show(View::Options);
        emit opened();
    } else if (draft() == Game4Configure::oldSetProperty)
        show(View::Closed);
    else {
        Debugger::Log("设置还未保存，是否保存设置");
        show(View::Question);
    }
}

void PlaySettings::setSure(bool dontRestat)
{
    if (isOpen())
        Game4Configure::oldSetProperty = draft();
    renewDraft();
    show(View::Closed);
    Game4Configure::localSetGetOrSave(false);
    emit confirmed(dontRestat);
}

void PlaySettings::setNotSure()
{
    if (isOpen() && !PianoHandle::isConnected() && std::exchange(Game4Configure::oldSetProperty.SoundType, 0) == 1)
        emit needsPiano(SoundNeedsPiano);
    renewDraft();
    raiseLightCommand(lightType());
    show(View::Closed);
}

void PlaySettings::renewDraft()
{
    draft() = Game4Configure::oldSetProperty;
    emit edited();
}

void PlaySettings::choose(int SetProperty::*option, int choice, int choices)
{
    if (choice >= 0 && choice < choices)
        draft().*option = choice;
    emit edited();
}

void PlaySettings::lightGetValue(int i)
{
    choose(&SetProperty::lightType, i, 3);
    if (lightType() == i)
        raiseLightCommand(i);
}

void PlaySettings::zdSoundType(int i)
{
    const bool isRefused = i == 1 && !PianoHandle::isConnected();
    choose(&SetProperty::SoundType, i, 2); // first, so that the control that moved by itself is moved back
    if (!isRefused)
        return;
    Game4Configure::oldSetProperty.SoundType = 0;
    choose(&SetProperty::SoundType, 0, 2);
    emit needsPiano(SoundNeedsPiano);
}

void PlaySettings::bpmType(int i)
{
    if (i >= 0 && i < int(BpmPresets.size()))
        setBpm(BpmPresets[i]);
}

// A score may bring a tempo beyond the buttons' range: they then only lead back towards it.
void PlaySettings::bpmAdd() { setBpm(std::min(draft().bpm + 1, std::max(draft().bpm, Game4Configure::FastestBpm))); }
void PlaySettings::bpmLoss() { setBpm(std::max(draft().bpm - 1, std::min(draft().bpm, Game4Configure::SlowestBpm))); }

void PlaySettings::setBpm(double bpm)
{
    draft().bpm = bpm;
    emit edited();
}

int PlaySettings::bpmPreset() const
{
    const auto preset = std::ranges::find(BpmPresets, draft().bpm);
    return preset == BpmPresets.end() ? -1 : int(preset - BpmPresets.begin());
}

QStringList PlaySettings::bpmPresets() const
{
    QStringList texts;
    for (const double bpm : BpmPresets)
        texts << QString::number(bpm);
    return texts;
}

void PlaySettings::SetIntensity()
{
    emit forcesShown();
    show(View::Forces);
}

void PlaySettings::setPower(const QString &name, const QString &text)
{
    forceTable::forEach([&](const auto &number) {
        if (name == number.name)
            draft().powerList.*number.member = std::clamp(inputFieldtextToString(text), -forceTable::Limit, forceTable::Limit);
    });
}

QVariantMap PlaySettings::powerList() const
{
    QVariantMap values;
    forceTable::forEach([&](const auto &number) { values[number.name] = draft().powerList.*number.member; });
    return values;
}

void PlaySettings::count(int &counter, bool isAdd)
{
    counter += isAdd ? 1 : -1;
    emit countersChanged();
}

void PlaySettings::show(View view)
{
    if (std::exchange(m_view, view) != view)
        emit viewChanged();
}
