#pragma once
#include "engine/SceneScript.h"

/// An early page for the audience of a class. The live room page has taken its place: this one sends nothing, and its
/// buttons change only the page itself.
class LiveStreamings : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(bool cardShown MEMBER HeadPage NOTIFY changed)
    Q_PROPERTY(bool reportShown MEMBER InformerPage NOTIFY changed)
    Q_PROPERTY(bool followed READ isFollowed NOTIFY changed)
    Q_PROPERTY(bool cardShowsFollowed MEMBER m_cardShowsFollowed NOTIFY changed)
public:
    Q_INVOKABLE static void OnQuitClick();
    Q_INVOKABLE void OnHeadDatumClick() { set(HeadPage, true); }
    Q_INVOKABLE void ReturnHead() { set(HeadPage, false); }
    Q_INVOKABLE void OnAttentionClick();
    /// The card's follow button only takes the look of the page's.
    Q_INVOKABLE void OnChildAttentionClick() { set(m_cardShowsFollowed, isFollowed()); }
    Q_INVOKABLE static void AddFriend();
    Q_INVOKABLE void Informer() { set(InformerPage, true); }
    Q_INVOKABLE void InformerRequse() { set(InformerPage, false); }
    Q_INVOKABLE void OnDatumHeadCLick() {}
    Q_INVOKABLE void InformerUser() {}

    bool isFollowed() const { return AttentionState == Followed; }

signals:
    void changed();

private:
    enum Attention { NotFollowed = 1, Followed = 2 };

    void set(bool &field, bool value);

    Attention AttentionState = NotFollowed;
    bool HeadPage = false, InformerPage = false, m_cardShowsFollowed = false;
};
