#pragma once
#include "engine/SceneScript.h"

/// The connection panel, the page "ble": pianos are searched for while it is open. It opens in every scene, so that a
/// piano that was lost in a game can be connected again there.
class ble_Manger : public SceneScript {
    Q_OBJECT
    QML_NAMED_ELEMENT(BleManger)
    Q_PROPERTY(bool help READ isHelpShown NOTIFY changed)
    Q_PROPERTY(bool deaf READ isDeaf NOTIFY changed)                   // the search couldn't start
    Q_PROPERTY(bool searchedLong MEMBER m_searchedLong NOTIFY changed) // a piano that is on would have been heard by now
public:
    static inline ble_Manger *bleManger = nullptr;
    static inline bool bleBg_isShow = false; ///< the panel is open

    Q_INVOKABLE static void open();
    Q_INVOKABLE static void close();
    Q_INVOKABLE static void bleBg_ShowButtom_Click() { bleBg_isShow ? close() : open(); }
    /// Searches again after a failure.
    Q_INVOKABLE void search();
    Q_INVOKABLE void OnBreakLink();
    Q_INVOKABLE void OnOpenHelp() { setHelp(true); }
    Q_INVOKABLE void OnCloesHelp() { setHelp(false); }

    bool isHelpShown() const { return help; }
    bool isDeaf() const { return deaf; }

    void Awake() override;
    void onDestroy() override;

signals:
    void changed();

private:
    static constexpr double SearchSeconds = 5;
    void setHelp(bool shown);
    bool m_searchedLong = false;
    bool help = false, deaf = false;
};
