#pragma once
#include "practice/staff/UIManger.h"

/// An entry in a history of practised measures. No screen lists these yet.
struct LianxioldStaveMangert {
    QString OldPlayerString; ///< its played notes
    int SrueNum = 0, MisTakeNum = 0;
    int MinStaveNum = 0, MaxStaveNum = 0;

    /// Its labels, as the entry of this number.
    QStringList chushiHua(int num) const
    {
        return {QString("%1.").arg(num), QString("%1小结-%2小结").arg(MinStaveNum).arg(MaxStaveNum),
                QString("正确的个数：%1").arg(SrueNum), QString("错误的个数：%1").arg(MisTakeNum)};
    }
    /// Lays its notes over the staff.
    void thisClick() const
    {
        if (UIManger::LocalObject)
            UIManger::LocalObject->oldStaveShow(OldPlayerString);
    }
};
