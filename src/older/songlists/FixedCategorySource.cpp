#include "older/songlists/FixedCategorySource.h"

FixedCategorySource::FixedCategorySource(SceneScript *owner, QString category)
    : CatalogueSource(owner, {.firstWindow = All, .renumbers = false}), m_category(std::move(category))
{}

FixedCategorySource::Rows FixedCategorySource::LevelDataList() const
{
    const Rows catalogue = CatalogueSource::songs();
    Rows rows;
    for (int at = 0; at < catalogue.size(); ++at)
        if (m_category.isEmpty() || catalogue[at].name == m_category) {
            rows.append(catalogue[at]);
            rows.last().ID = at;
        }
    return rows;
}

FixedCategorySource::Rows FixedCategorySource::songs() const
{
    const QHash<QString, bool> chosen{{"1", chuji}, {"2", zhongji}, {"3", jinjie}, {"4", zhuanye}};
    Rows rows = LevelDataList();
    if (chuji || zhongji || jinjie || zhuanye) {
        rows.removeIf([&](const musiclAB &song) { return !chosen.value(song.level); });
        std::reverse(rows.begin(), rows.end());
    }
    return rows;
}

void FixedCategorySource::setChecked(int index, bool checked)
{
    if (auto song = GetItemDataByIndex(index)) {
        song->mChecked = checked;
        ChangeData(index, *song);
    }
}

void FixedCategorySource::UnCheckAllItem()
{
    Rows rows = backing();
    for (musiclAB &song : rows)
        song.mChecked = false;
    update(rows);
}

bool FixedCategorySource::DeleteAllCheckedItem()
{
    Rows rows = backing();
    const bool deleted = rows.removeIf([](const musiclAB &song) { return song.mChecked; }) > 0;
    update(rows);
    return deleted;
}
