#include "workshop/commands/sendDate.h"

#include "base/Debugger.h"
#include "engine/Pages.h"
#include "older/link/OlderPianoLink.h"

static const PageEntry commandPage{"sendDate", "Workshop/CommandPage"};

static QString padded(const QString &digits, int length) { return digits.rightJustified(length, u'0'); }

void sendDate::onClick()
{
    send([](const Row &row) { return "DN" + padded(row[0], 2) + padded(row[1], 2) + padded(row[2], 3) + "DY"; });
}

void sendDate::upClick()
{
    send([](const Row &row) { return "ZD" + padded(row[0], 2) + "00ZY"; });
}

void sendDate::send(const std::function<QString(const Row &)> &compose)
{
    QStringList commands;
    for (const Row &row : m_list)
        if (std::ranges::none_of(row, &QString::isEmpty))
            commands += compose(row);
    for (const QString &command : commands) {
        Debugger::Log(command.toStdString());
        OlderPianoLink::loaclGame().sendString(command);
    }
    m_sent = commands.join(u'\n');
    emit sentChanged();
}
