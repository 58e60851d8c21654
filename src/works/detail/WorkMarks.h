#pragma once
#include "works/detail/CollectData.h"

/// The like and the collect button of one work, on each page that shows it (WorkHeading.qml).
class WorkMarks : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("the scripts of player and detail own it")
    Q_PROPERTY(bool liked READ isLiked NOTIFY changed)
    Q_PROPERTY(bool collected READ isCollected NOTIFY changed)
public:
    WorkMarks(qint64 workId, QObject *parent);

    Q_INVOKABLE void OnLikeButtonClick() { CollectData::toggle(CollectData::Like, m_workId); }
    Q_INVOKABLE void OnCollectButtonClick() { CollectData::toggle(CollectData::Collect, m_workId); }

    bool isLiked() const { return CollectData::has(CollectData::Like, m_workId); }
    bool isCollected() const { return CollectData::has(CollectData::Collect, m_workId); }

signals:
    void changed();

private:
    const qint64 m_workId;
};
