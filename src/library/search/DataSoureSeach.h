#pragma once
#include "library/catalogue/SongSources.h"

/// The rows of the song search: the songs whose title contains a text, in any case, or the entries of the history.
class DataSoureSeach : public CatalogueSource {
public:
    explicit DataSoureSeach(SceneScript *owner);

    static bool hasMatch(const QString &text);
    void showMatches(const QString &text);
    void showHistory(const QStringList &entries);
    bool isHistory() const { return m_text.isEmpty(); }

private:
    void catalogueChanged() override;
    QString m_text;
};
