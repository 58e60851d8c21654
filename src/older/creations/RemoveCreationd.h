#pragma once
#include "engine/SceneScript.h"
#include "engine/Statics.h"

/// Asks before one of the works on the older page is deleted, page "RemoveCreationPage".
class RemoveCreationd : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(bool hasWork READ hasWork CONSTANT)
    Q_PROPERTY(QString name MEMBER m_name CONSTANT)
    Q_PROPERTY(bool deleting MEMBER m_deleting NOTIFY deletingChanged)
public:
    /// The work, set before the page is opened. The page takes it.
    static inline SceneStatic<int> CreationIDs;
    static inline SceneStatic<QString> CreationName;

    Q_INVOKABLE void OnSureClick();
    Q_INVOKABLE void OnRequseClick();

    bool hasWork() const { return m_id > 0; }

signals:
    void deletingChanged();

private:
    void setDeleting(bool deleting);

    const int m_id = CreationIDs.take();
    QString m_name = CreationName.take();
    bool m_deleting = false;
};
