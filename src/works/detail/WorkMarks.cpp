#include "works/detail/WorkMarks.h"

WorkMarks::WorkMarks(qint64 workId, QObject *parent) : SceneScript(parent), m_workId(workId)
{
    keep(CollectData::changed.subscribe([this] { emit changed(); }));
    if (workId != 0)
        CollectData::load();
}
