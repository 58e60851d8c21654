#pragma once
#include "library/musiclAB.h"
#include "shell/MusicSelect.h"

/// The loader of the song catalogue, on the library page.
class MusicDataLoads : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
public:
    static inline QList<musiclAB> DataAll; ///< the catalogue in memory
    static inline bool isLoading = false;  ///< asks for a new list from the songs that are there

    /// The catalogue is empty: every request is answered at once.
    void Update(double) override
    {
        isLoading = false;
        MusicSelect::isStarLoccal = false;
    }
};
