#pragma once
#include "engine/SceneScript.h"

/// The first-use guide: frames one control after the other. Which step frames what, and its words, stand in QML.
/// Steps whose control isn't there are passed over; after the last one it is finished.
class Guide : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QList<int> steps MEMBER steps NOTIFY changed) // those whose control is there
    Q_PROPERTY(int step READ step NOTIFY changed)            // -1 before the first
    Q_PROPERTY(bool last READ isLast NOTIFY changed)
public:
    static inline bool isGuidStart = false; ///< asks the guide to begin, or to look again where its control is
    static inline int isStart = 0;          ///< 1: the song page is to go on with OnTenClicks()

    /// This step, or the next one that is there.
    Q_INVOKABLE void Show(int indexs);
    Q_INVOKABLE void next() { Show(now + 1); }
    Q_INVOKABLE void FinishClick();
    /// Hands over to the song page, which calls OnTenClicks() when it is there.
    Q_INVOKABLE void OnTenClick() { isStart = 1; }
    Q_INVOKABLE void OnTenClicks() { Show(10); }

    int step() const { return now; }
    bool isLast() const { return find(now + 1) < 0; }

    void Update(double dt) override;

signals:
    void changed();
    void aimed(); ///< at the control of `step`
    void finished();

private:
    int find(int from) const;
    QList<int> steps;
    int now = -1;
};
