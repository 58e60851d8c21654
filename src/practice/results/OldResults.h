#pragma once
#include "engine/RecordList.h"
#include "shell/Load.h"

/// A row of the list of earlier results.
struct oldGarde_Property {
    qint64 resultId = 0;
    QString time, date, grade;
    QK_FIELDS(resultId, time, date, grade)
};

/// The panel with the song's earlier results, each of which can be laid over the staff.
class OldResults : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("a part of UIManger")
    Q_PROPERTY(bool isOpen READ isOpen NOTIFY openChanged)
    Q_PROPERTY(LoadState *load READ load CONSTANT)
    Q_PROPERTY(QAbstractItemModel *rows READ rows CONSTANT)
    Q_PROPERTY(QVariant awaitedId READ awaitedId NOTIFY awaitedChanged) // the result whose notes are being fetched; 0 for none
public:
    using SceneScript::SceneScript;

    /// Opens and fills the panel, or closes it.
    Q_INVOKABLE void ShowGradeBg();
    /// Fetches the notes of a result, and closes the panel when they are there.
    Q_INVOKABLE void GetOldGrade(qint64 id);

    bool isOpen() const { return gradeBg_isShow; }
    LoadState *load() { return &m_load; }
    QAbstractItemModel *rows() { return &m_rows; }
    QVariant awaitedId() const { return m_awaitedId; }

signals:
    void opened();
    void fetched(const QString &playedNoteText);
    void prompted(const QString &text);
    void openChanged();
    void awaitedChanged();

private:
    void GetOldGradeList();
    void setAwaited(qint64 id);

    bool gradeBg_isShow = false;
    qint64 m_awaitedId = 0;
    Load<QList<QK::WebAPI::Client::PlayInfo>> m_load{this};
    RecordList<oldGarde_Property> m_rows;
};
