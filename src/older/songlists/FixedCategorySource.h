#pragma once
#include "engine/Statics.h"
#include "library/catalogue/SongSources.h"

/// The songs whose category `name` is exactly one text, with a filter by level and marks to delete rows from the list.
/// The catalogue names its categories otherwise ("classical-music"), so it leaves the four members below empty.
class FixedCategorySource : public CatalogueSource {
public:
    static inline SceneStatic<bool> chuji, zhongji, jinjie, zhuanye; ///< the filter lets level 1, 2, 3, 4 through

    /// All songs when the category is empty.
    FixedCategorySource(SceneScript *owner, QString category);

    /// Shows the songs of the chosen levels, the last first; all of them in their order when no level is chosen.
    void CheckAllItem() { Init(); }
    void setChecked(int index, bool checked);
    void UnCheckAllItem();
    /// True when a row has gone. The catalogue keeps its songs.
    bool DeleteAllCheckedItem();

private:
    Rows songs() const override;
    Rows LevelDataList() const;
    QString m_category;
};

struct DataSouresMgr1 : FixedCategorySource {
    explicit DataSouresMgr1(SceneScript *owner) : FixedCategorySource(owner, "PopMusic") {}
};
struct DataSourceMrg2 : FixedCategorySource {
    explicit DataSourceMrg2(SceneScript *owner) : FixedCategorySource(owner, "ClassicalMusic") {}
};
struct DataSouresMgr3 : FixedCategorySource {
    explicit DataSouresMgr3(SceneScript *owner) : FixedCategorySource(owner, "Film") {}
};
struct DataSourceMrg4 : FixedCategorySource {
    explicit DataSourceMrg4(SceneScript *owner) : FixedCategorySource(owner, "AutoPlay") {}
};
