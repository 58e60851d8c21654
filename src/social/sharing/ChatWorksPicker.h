#pragma once
#include "engine/RecordList.h"
#include "messaging/Records.h"
#include "shell/Load.h"

/// The page on which the user marks drafts and sends them to the open chat, each as a WorkPackage.
class ChatWorksPicker : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(LoadState *load READ load CONSTANT)
    Q_PROPERTY(QAbstractItemModel *tiles READ tiles CONSTANT)
    Q_PROPERTY(int selectSum READ SelectSum NOTIFY marksChanged)
    Q_PROPERTY(QString sendLabel READ sendLabel NOTIFY marksChanged)
    Q_PROPERTY(bool sending READ isSending NOTIFY marksChanged)
public:
    using CreativeCenter = QK::WebAPI::Client::CreativeCenter;
    static constexpr const char *PageName = "ChatWorksPicker";
    static constexpr int MaxMarked = 9;

    /// One draft's tile.
    struct OpusPoster {
        QString Cover, Name, Createtime;
        int markNumber = 0; ///< its place in the order of marking, from 1; 0 when it is not marked
        QK_FIELDS(Cover, Name, Createtime, markNumber)
    };

    void Start() override;
    void onDestroy() override;

    Q_INVOKABLE void OnSelectOrNoSelectClick(int index);
    Q_INVOKABLE void SendPricticeData();
    Q_INVOKABLE static void Refuse();

    /// Offers the works that the user has handed in, in place of the drafts. Nothing calls it.
    void LoadCreation();

    LoadState *load() { return &m_load; }
    QAbstractItemModel *tiles() { return &m_tiles; }
    static int SelectSum();
    static QString sendLabel();
    bool isSending() const { return m_sending; }

signals:
    void marksChanged();

private:
    static void sendEach(QList<CreativeCenter> drafts, const im::Conv &to, QPointer<ChatWorksPicker> picker);
    void offer(const QList<CreativeCenter> &works);
    void showMarks();

    Load<QList<CreativeCenter>> m_load{this};
    RecordList<OpusPoster> m_tiles;
    bool m_sending = false;
};
