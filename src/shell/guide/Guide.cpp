#include "shell/guide/Guide.h"

#include <algorithm>

int Guide::find(int from) const
{
    int found = -1;
    for (int step : steps)
        if (step >= from && (found < 0 || step < found))
            found = step;
    return found;
}

void Guide::Show(int indexs)
{
    int there = find(indexs);
    if (there < 0)
        return FinishClick();
    now = there;
    emit changed();
    emit aimed();
}

void Guide::FinishClick()
{
    now = -1;
    emit changed();
    emit finished();
}

void Guide::Update(double)
{
    if (std::exchange(isGuidStart, false))
        Show(std::max(now, 0));
}
