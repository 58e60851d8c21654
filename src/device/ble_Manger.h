#pragma once
#include "engine/SceneScript.h"

/// The connection panel: pianos are searched for while it is open.
class ble_Manger : public SceneScript {
    Q_OBJECT
    QML_NAMED_ELEMENT(BleManger)
    Q_PROPERTY(bool isOpen READ isOpen NOTIFY changed)
    Q_PROPERTY(bool help READ isHelpShown NOTIFY changed)
    Q_PROPERTY(bool deaf READ isDeaf NOTIFY changed) // the search couldn't start
public:
    static inline ble_Manger *bleManger = nullptr;
    static inline bool bleBg_isShow = false; ///< the panel is open

    /// Opens it, also where the page parks the piano button; then the button is parked again at the end.
    Q_INVOKABLE void open();
    Q_INVOKABLE void close();
    Q_INVOKABLE void bleBg_ShowButtom_Click() { bleBg_isShow ? close() : open(); }
    /// Searches again after a failure.
    Q_INVOKABLE void search();
    Q_INVOKABLE void OnBreakLink();
    Q_INVOKABLE void OnOpenHelp() { setHelp(true); }
    Q_INVOKABLE void OnCloesHelp() { setHelp(false); }

    bool isOpen() const { return bleBg_isShow; }
    bool isHelpShown() const { return help; }
    bool isDeaf() const { return deaf; }

    void Awake() override;
    void onDestroy() override;

signals:
    void changed();

private:
    void setHelp(bool shown);
    bool help = false, deaf = false;
    bool wasParked = false; // the floating piano button, before the panel opened
};
