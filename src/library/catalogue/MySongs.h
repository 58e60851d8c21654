#pragma once
#include "library/catalogue/SongSources.h"

/// The page of the user's favourite songs, "wodeyuequChild".
class MySongs : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(ListSource *songs READ songs CONSTANT)
public:
    static constexpr const char *PageName = "wodeyuequChild";

    ListSource *songs() { return &m_songs; }
    void Awake() override;

private:
    DataSoureLoveMusic m_songs{this};
};
