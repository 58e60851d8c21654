#pragma once
#include "works/roll/Roll.h"

#include <QStringList>

/// The data of one segment of a roll that is kept in segments. The editor's Roll is one list, so nothing uses it yet.
struct Game5Staveattribute {
    /// The notes on one vertical line.
    struct verticalLineNote {
        int index = 0;
        float timeLine = 0;
        std::vector<game5_Play::game5NoteAttribute> noteAttribute;
    };

    // Of the piano's older text protocol
    QList<QStringList> ZDStringArray;
    int maxSerialMumber = 0, nowSendNum = 0;
    std::vector<verticalLineNote> ZDDataArray;

    game5_Play::Roll::Keys playKeys;
};
