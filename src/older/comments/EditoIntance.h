#pragma once
#include "base/Event.h"
#include "engine/SceneScript.h"
#include "webapi/ExcelAccess.h"

/// Asks before one of the user's own comments or replies is deleted from its sheet (page "EditoIntance").
class EditoIntance : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QString sheet MEMBER m_sheet)
    Q_PROPERTY(QString commentId MEMBER m_commentId)
    Q_PROPERTY(bool deleting MEMBER m_deleting NOTIFY deletingChanged)
public:
    static inline base::Event<QString, QString> removed; ///< sheet and id

    static bool isOwn(const ReviewData &comment);
    /// Only tells the user when the comment is somebody else's.
    static void WarnPageShow(const QString &sheet, const ReviewData &comment);
    Q_INVOKABLE static void WarnPageHide();
    Q_INVOKABLE void OnSureClick();

signals:
    void deletingChanged();

private:
    QString m_sheet, m_commentId;
    bool m_deleting = false;
};
