#pragma once
#include "older/songlists/FixedCategorySource.h"

/// The page "OlderSongLists", to which nothing leads: all songs or one of four fixed categories, one song in a row.
class OlderSongLists : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(ListSource *songs READ songs NOTIFY songsChanged)
public:
    FixedCategorySource *songs() const { return m_shown; }

    /// 0 is all songs, 1 to 4 are the categories.
    Q_INVOKABLE void showList(int number);
    Q_INVOKABLE void setLevel(int level, bool chosen);
    Q_INVOKABLE void setChecked(int index, bool checked) { m_shown->setChecked(index, checked); }
    Q_INVOKABLE void uncheckAll() { m_shown->UnCheckAllItem(); }
    Q_INVOKABLE void deleteChecked() { m_shown->DeleteAllCheckedItem(); }

    void Awake() override;

signals:
    void songsChanged();

private:
    FixedCategorySource m_all{this, {}};
    DataSouresMgr1 m_pop{this};
    DataSourceMrg2 m_classical{this};
    DataSouresMgr3 m_film{this};
    DataSourceMrg4 m_autoPlay{this};
    FixedCategorySource *m_shown = &m_all;
};
