#pragma once
#include "shell/Load.h"
#include "workshop/scores/MusicXML.h"

/// The page "xmlRead1": writes the notes of the last opened song, or of a built-in score, to the log and shows them.
class xmlRead1 : public SceneScript {
    Q_OBJECT
    QML_NAMED_ELEMENT(XmlRead1)
    Q_PROPERTY(LoadState *load READ load CONSTANT)
    Q_PROPERTY(QStringList notes MEMBER m_notes NOTIFY notesChanged)
public:
    void Start() override;
    /// Not that of xmlRead: here the F clef mirrors the key, and a single flat also sharpens a letter.
    static MusicXML::fifth fifthsTofifth(const MusicXML::fifth &table, char sign, int count);

    LoadState *load() { return &m_load; }

signals:
    void notesChanged();

private:
    using Notes = std::vector<MusicXML::notes>;
    void logNotes(const Notes &notes);

    Load<Notes> m_load{this};
    QStringList m_notes;
};
