#pragma once
#include "engine/Pages.h"
#include "engine/Texts.h"
#include "shell/EditorPages.h"

/// The shortcuts of the first page. Those whose page isn't open yet say so.
class FisetPageDatas : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
public:
    Q_INVOKABLE void OnRecommend() { creatMistakeMessgeBox(Texts::NotOpenYet); }
    Q_INVOKABLE void OnRankingList() { creatMistakeMessgeBox(Texts::NotOpenYet); }
    Q_INVOKABLE void OnCourseClick() { creatMistakeMessgeBox(Texts::NotOpenYet); }
    Q_INVOKABLE void OnGameClick() { Pages::get().open("MouseGame"); }
    Q_INVOKABLE void OnYunClick() { Pages::get().open("Yun"); }

    static void creatMistakeMessgeBox(const QString &Messge) { EditorPages::IntentShow(Messge, 0.75); }
};
