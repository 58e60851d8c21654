#pragma once
#include "engine/Statics.h"
#include "shell/Load.h"
#include "teaching/rooms/RoomWindow.h"

/// The page on which a group's owner sets its practice room up. It starts from the room that the server has, so a save
/// changes only what was edited.
class PracticeRoom : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QString groupId MEMBER m_groupId NOTIFY groupIdChanged)
    Q_PROPERTY(LoadState *load READ load CONSTANT)
    Q_PROPERTY(QString title MEMBER m_title NOTIFY edited)
    Q_PROPERTY(QString profile MEMBER m_profile NOTIFY edited)
    Q_PROPERTY(QString roomTime READ roomTime NOTIFY edited)
    Q_PROPERTY(QList<int> timeParts READ timeParts NOTIFY edited) // start hour and minute, end hour and minute
    Q_PROPERTY(QString windowWarning READ windowWarning NOTIFY edited)
    Q_PROPERTY(QString cover READ cover NOTIFY coverChanged)
    Q_PROPERTY(bool uploading READ isUploading NOTIFY coverChanged)
    Q_PROPERTY(bool saving MEMBER m_saving NOTIFY savingChanged)
    Q_PROPERTY(QString saveLabel READ saveLabel NOTIFY savingChanged)
public:
    using PracticerRoom = QK::WebAPI::Client::PracticerRoom;
    static constexpr const char *PageName = "PracticeRoom";

    /// The room that was saved last, for the chat's banner.
    static inline UserStatic<std::optional<PracticerRoom>> practicerRoom;

    static void open(const QString &groupId);

    /// The save button of the time editor.
    Q_INVOKABLE void RoomPricticeTime(int startHour, int startMinute, int endHour, int endMinute);
    /// Picks a cover from the gallery and uploads it.
    Q_INVOKABLE void OpenPhoto();
    void uploadCover(const QString &file);
    /// The save button.
    Q_INVOKABLE void OnCreateRoomClick();
    Q_INVOKABLE static void OnCloesPracticeRoom();

    LoadState *load() { return &m_load; }
    QString roomTime() const { return m_window.text(); }
    QList<int> timeParts() const;
    QString windowWarning() const;
    QString cover() const { return isUploading() ? m_pickedCover : m_coverPath; }
    bool isUploading() const { return !m_pickedCover.isEmpty(); }
    QString saveLabel() const { return m_stored ? "修改房间" : "建立房间"; }

    void Awake() override;

signals:
    void groupIdChanged();
    void edited();
    void coverChanged();
    void savingChanged();

private:
    void show(const std::optional<PracticerRoom> &room);
    void setSaving(bool saving);

    QString m_groupId, m_title, m_profile, m_coverPath, m_pickedCover;
    RoomWindow m_window;
    std::optional<PracticerRoom> m_stored;
    bool m_saving = false;
    Load<QList<PracticerRoom>> m_load{this};
};
