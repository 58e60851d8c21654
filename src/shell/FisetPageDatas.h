#pragma once
#include "engine/SceneScript.h"
#include "shell/EditorPages.h"

/// The shortcuts of the first page. Those whose page isn't open yet say so.
class FisetPageDatas : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
public:
    Q_INVOKABLE void OnRecommend() { notOpenYet(); }
    Q_INVOKABLE void OnRankingList() { notOpenYet(); }
    Q_INVOKABLE void OnCourseClick() { notOpenYet(); }
    Q_INVOKABLE void OnGameClick() { notOpenYet(); }
    Q_INVOKABLE void OnYunClick()
    {
        EditorPages::OnBluetoothShow();
        emit yunOpened();
    }
    Q_INVOKABLE void closeYun() { EditorPages::OnBluetoothHide(); }

signals:
    void creatMistakeMessgeBox(const QString &Messge); ///< a short notice
    void yunOpened();

private:
    void notOpenYet() { emit creatMistakeMessgeBox(QStringLiteral("该功能还未开放")); }
};
