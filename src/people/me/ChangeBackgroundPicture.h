#pragma once
#include "engine/SceneScript.h"
#include "shell/EditorPages.h"

/// The sheet that a tap on the Me page's cover brings up. SetAlls::OnReplaceCover has named the library's purpose by then.
class ChangeBackgroundPicture : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
public:
    /// Opens the picture library.
    Q_INVOKABLE void OnAddButtonClick()
    {
        EditorPages::PictureMapShow();
        OnCloes();
    }
    Q_INVOKABLE void OnCloes() { emit closeWanted(); }

signals:
    void closeWanted();
};
