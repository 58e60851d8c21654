#pragma once
#include "engine/SceneScript.h"

/// The album, page "MyAblum": the pictures that the user has chosen for the profile.
class AlbumChildMap : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
public:
    static constexpr const char *PageName = "MyAblum";

    /// Opens the picture library; what is chosen there becomes the album.
    Q_INVOKABLE static void OnAddClick();
    /// Takes all pictures out of the album. They stay in the library.
    Q_INVOKABLE static void clear();
};
