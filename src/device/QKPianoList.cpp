#include "device/QKPianoList.h"

#include "device/Nicknames.h"

#include <QQmlEngine>

#include <algorithm>

using QK::Piano::Communication::Models::WorkModeEnum;

static constexpr int MostPianos = 200; // anybody on the network can announce some

// A piano's MAC text leaves out the last byte, which is all that pianos of one batch may differ in.
static bool isSamePiano(const QKPianoList::QKPiano &a, const QKPianoList::QKPiano &b) { return a.Mac() == b.Mac(); }

QKPianoList &QKPianoList::get()
{
    static auto *list = new QKPianoList; // outlives every scene
    return *list;
}

QKPianoList *QKPianoList::create(QQmlEngine *, QJSEngine *)
{
    QJSEngine::setObjectOwnership(&get(), QJSEngine::CppOwnership);
    return &get();
}

int QKPianoList::find(const QKPiano &piano) const
{
    auto it = std::find_if(pianos.begin(), pianos.end(), [&](auto &entry) { return isSamePiano(entry.qKPiano, piano); });
    return it == pianos.end() ? -1 : int(it - pianos.begin());
}

void QKPianoList::update(const QKPiano &piano)
{
    if (int row = find(piano); row >= 0)
        emit dataChanged(index(row), index(row));
}

void QKPianoList::add(const QKPiano &announced)
{
    int row = find(announced);
    if (row < 0) {
        row = rowCount();
        if (row >= MostPianos || announced.FirmwareVersion() == std::array<uint8_t, 2>{})
            return;
        beginInsertRows({}, row, row);
        pianos.push_back({announced, Nicknames::of(announced)});
        endInsertRows();
        emit countChanged();
        return;
    }
    auto &known = pianos[size_t(row)].qKPiano;
    const bool news = stateOf(known) == Silent || known.IP() != announced.IP()
                      || known.FirmwareVersion() != announced.FirmwareVersion() || known.WorkMode != announced.WorkMode;
    known = announced;
    if (news)
        update(announced);
}

void QKPianoList::setSilent(Clock::time_point before)
{
    const auto known = std::exchange(silentBefore, before);
    for (auto &entry : pianos)
        if (const auto heard = entry.qKPiano.LastActionTime; heard >= known && heard < before)
            update(entry.qKPiano);
    if (std::ranges::all_of(pianos, [this](auto &entry) { return stateOf(entry.qKPiano) == Silent; }))
        dropSilent();
}

void QKPianoList::dropSilent()
{
    for (int row = rowCount() - 1; row >= 0; --row) {
        if (stateOf(pianos[size_t(row)].qKPiano) != Silent)
            continue;
        beginRemoveRows({}, row, row);
        pianos.erase(pianos.begin() + row);
        endRemoveRows();
        emit countChanged();
    }
}

void QKPianoList::setConnecting(const std::optional<QKPiano> &piano)
{
    auto before = std::exchange(connecting, piano);
    for (auto &touched : {before, connecting})
        if (touched)
            update(*touched);
    emit linkChanged();
}

bool QKPianoList::setConnected(const QKPiano &piano)
{
    auto before = std::exchange(connected, piano);
    if (before)
        update(*before);
    const int row = find(piano);
    if (row >= 0) {
        auto &[known, nickname] = pianos[size_t(row)];
        known = piano;
        if (!nickname.isEmpty()) // an older file doesn't say whose it is
            Nicknames::keep(piano, nickname);
        update(piano);
    }
    emit linkChanged();
    return row >= 0;
}

void QKPianoList::setDisconnected(const QKPiano &piano)
{
    if (connected && isSamePiano(*connected, piano))
        connected.reset();
    if (int row = find(piano); row >= 0) {
        auto &known = pianos[size_t(row)].qKPiano;
        known.WorkMode = WorkModeEnum::WaitConnect;
        known.LastActionTime = Clock::now(); // it may have been too busy to announce itself
        update(piano);
    }
    emit linkChanged();
}

void QKPianoList::setNickname(const QKPiano &piano, const QString &text)
{
    const QString name = text.simplified(); // one line
    Nicknames::keep(piano, name);
    if (int row = find(piano); row >= 0) {
        pianos[size_t(row)].nickname = name;
        update(piano);
        emit linkChanged();
    }
}

void QKPianoList::clear()
{
    beginResetModel();
    pianos.clear();
    connecting.reset();
    connected.reset();
    silentBefore = {};
    endResetModel();
    emit countChanged();
    emit linkChanged();
}

QString QKPianoList::nameOf(const QKPiano &piano) const
{
    const int row = find(piano);
    return row >= 0 && !pianos[size_t(row)].nickname.isEmpty() ? pianos[size_t(row)].nickname
                                                               : QString::fromStdString(piano.IPStr());
}

QKPianoList::State QKPianoList::stateOf(const QKPiano &piano) const
{
    if (connected && isSamePiano(*connected, piano))
        return Connected;
    if (connecting && isSamePiano(*connecting, piano))
        return Connecting;
    if (piano.LastActionTime < silentBefore)
        return Silent;
    const bool busy = piano.WorkMode >= WorkModeEnum::Connected && piano.WorkMode <= WorkModeEnum::DirectPlay;
    return busy ? Busy : Waiting;
}

QVariant QKPianoList::data(const QModelIndex &index, int role) const
{
    if (!index.isValid() || index.row() >= rowCount())
        return {};
    auto &[piano, nickname] = pianos[size_t(index.row())];
    switch (role) {
    case PianoRole: return QVariant::fromValue(piano);
    case NameRole: return nameOf(piano);
    case NicknameRole: return nickname;
    case StateRole: return stateOf(piano);
    }
    return {};
}

QHash<int, QByteArray> QKPianoList::roleNames() const
{
    return {{PianoRole, "piano"}, {NameRole, "name"}, {NicknameRole, "nickname"}, {StateRole, "pianoState"}};
}
