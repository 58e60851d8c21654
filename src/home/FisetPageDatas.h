#pragma once
#include "engine/Pages.h"
#include "engine/Texts.h"
#include "practice/mole/MouseGame.h"
#include "shell/EditorPages.h"
#include "teaching/subscriptions/Yun.h"

/// The shortcuts of the first page. Those whose page isn't open yet say so.
class FisetPageDatas : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
public:
    Q_INVOKABLE void OnRecommend() { creatMistakeMessgeBox(Texts::NotOpenYet); }
    Q_INVOKABLE void OnRankingList() { creatMistakeMessgeBox(Texts::NotOpenYet); }
    Q_INVOKABLE void OnCourseClick() { creatMistakeMessgeBox(Texts::NotOpenYet); }
    Q_INVOKABLE void OnGameClick() { Pages::get().open(MouseGame::PageName); }
    Q_INVOKABLE void OnYunClick() { Pages::get().open(Yun::PageName); }

    static void creatMistakeMessgeBox(const QString &Messge) { EditorPages::IntentShow(Messge, 0.75); }
};
