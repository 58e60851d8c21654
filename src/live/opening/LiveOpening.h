#pragma once
#include "shell/Load.h"
#include "works/publish/TopicChoice.h"

/// The setup view of the live room page: title, topic and cover of a class, which it writes into the user's room.
/// What the user has not edited stays as the server has it.
class LiveOpening : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QString title READ title WRITE setTitle NOTIFY titleChanged)
    Q_PROPERTY(bool loading READ isLoading NOTIFY titleChanged)
    Q_PROPERTY(bool needsInformation READ needsInformation NOTIFY titleChanged)
    Q_PROPERTY(TopicChoice *topics READ topics CONSTANT)
    Q_PROPERTY(QString cover READ cover NOTIFY coverChanged)
    Q_PROPERTY(QString anchorId READ anchorId CONSTANT)
    Q_PROPERTY(bool uploading READ isUploading NOTIFY coverChanged)
    Q_PROPERTY(bool opening READ isOpening NOTIFY openingChanged)
public:
    using LiveRoom = QK::WebAPI::Client::LiveRoom;

    /// The information panel has opened, or closed.
    Q_INVOKABLE void OnLiveBroadcastInformation();
    Q_INVOKABLE void OnCloesLiveBroadcastInformation();
    /// Picks a cover from the gallery and uploads it.
    Q_INVOKABLE void OnLiveMessCoveringClick();
    Q_INVOKABLE void OnTurnOnLiveBroadcastButton();

    QString title() const { return m_title.value_or(m_stored.Title); }
    void setTitle(const QString &title);
    bool isLoading() const { return m_load.state() == LoadState::Loading; }
    /// The user has no room yet, so a class can't begin without its information.
    bool needsInformation() const { return m_load.state() == LoadState::Ready && m_stored.Id == 0 && !StateMess; }
    TopicChoice *topics() { return &m_topics; }
    QString cover() const;
    QString anchorId() const;
    bool isUploading() const { return !m_pickedFile.isEmpty(); }
    bool isOpening() const { return m_opening; }

    void Start() override;

signals:
    void titleChanged();
    void coverChanged();
    void openingChanged();
    /// The server has this room, a LiveRoom: its class can begin.
    void ready(const QVariant &room);

private:
    void showStored(const LiveRoom &room);
    void dropEdits();
    void uploadCover(const QString &file);
    void setOpening(bool opening);

    Load<LiveRoom> m_load{this};
    LiveRoom m_stored;
    bool StateMess = false; // the next opening writes the room's record
    std::optional<QString> m_title, TileContent, PictureBase64;
    QString m_pickedFile;
    TopicChoice m_topics{this};
    bool m_showingStored = false, m_opening = false;
};
