#pragma once
#include "engine/SceneScript.h"
#include "webapi/ExcelAccess.h"

/// A comment or a reply on the older comment pages. A like is not stored: it lasts until the comment is shown anew.
class OlderComment : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("base of the rows and of the reply page")
    Q_PROPERTY(QVariantMap shown READ shown NOTIFY changed)
public:
    QVariantMap shown() const;

signals:
    void changed();

protected:
    /// The avatar is a picture in the user's folder. Nothing else that a record may name is read.
    void show(const ReviewData &comment, const QString &avatar);
    /// Does nothing when `rev_GiveUser` is neither "0" nor "1".
    void toggleLike();

    ReviewData m_comment;

private:
    QString m_avatar;
};
