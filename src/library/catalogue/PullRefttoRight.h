#pragma once
#include "library/catalogue/SongSources.h"

/// The library's tab: the list of all songs.
class PullRefttoRight : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(ListSource *songs READ songs CONSTANT)
public:
    static constexpr const char *PageName = "Musics";

    ListSource *songs() { return &m_songs; }
    void Awake() override;

private:
    DataSourceMrg m_songs{this};
};
