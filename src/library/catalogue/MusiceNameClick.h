#pragma once
#include "library/catalogue/ItemDatass.h"

/// A song cell with its three buttons.
class MusiceNameClick : public ItemDatass {
    Q_OBJECT
    QML_ELEMENT
public:
    /// Opens the song page, which finds score, favourite and ranking by itself.
    Q_INVOKABLE void click();
    /// The heart.
    Q_INVOKABLE void CollectSatisfiedClick();
    /// The listen button.
    Q_INVOKABLE void SatisfiedClick() { listenWanted.raise(Posters().Musics); }
    static inline base::Event<const QK::WebAPI::Client::Music &> listenWanted; ///< the listening bar plays the song
};
