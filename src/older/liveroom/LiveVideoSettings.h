#pragma once
#include "engine/SceneScript.h"

/// The video settings of the older live classes. They only change what DataManager holds: the encoder keeps its own.
class LiveVideoSettings : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QStringList resolutions READ resolutions CONSTANT)
    Q_PROPERTY(int resolution READ resolution NOTIFY changed)
    Q_PROPERTY(int fps READ fps NOTIFY changed)
    Q_PROPERTY(int bitrate READ bitrate NOTIFY changed)
    Q_PROPERTY(bool isCall READ isCall NOTIFY changed)
    Q_PROPERTY(bool isAudience READ isAudience NOTIFY changed)
    Q_PROPERTY(bool isClearPreferred READ isClearPreferred NOTIFY changed)
    Q_PROPERTY(bool isClientControlled READ isClientControlled NOTIFY changed)
public:
    Q_INVOKABLE void ResolutionDropDownValueChanged(int value);
    Q_INVOKABLE void FpsDropDownValueChanged(int value);
    /// Portrait, whatever is chosen.
    Q_INVOKABLE void DirectionDropDownValueChanged(int value);
    Q_INVOKABLE void BitrateSliderValueChanged(double value);
    Q_INVOKABLE void SceneVideoCallToggleValueChanged(bool value);
    Q_INVOKABLE void RoleAnchorToggleValueChanged(bool value);
    Q_INVOKABLE void PreferSmoothToggleValueChanged(bool value);
    Q_INVOKABLE void PreferClearToggleValueChanged(bool value);
    Q_INVOKABLE void CtrlClientToggleValueChanged(bool value);
    Q_INVOKABLE void CtrlServerToggleValueChanged(bool value);

    static QStringList resolutions();
    int resolution() const;
    int fps() const;
    int bitrate() const;
    bool isCall() const;
    bool isAudience() const;
    bool isClearPreferred() const;
    bool isClientControlled() const;

    void Awake() override;

signals:
    void changed(); ///< also to be raised when others may have changed them
};
