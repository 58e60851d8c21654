#pragma once
#include "device/lights/BLE_messge_Manger_LED.h"
#include "device/lights/LightColors.h"
#include "engine/SceneScript.h"
#include "engine/Statics.h"

#include <QPointF>

/// The colour picker of the light settings. Places on its bars and its square count from 0 to 1, from the top left.
class SelectColorPanel : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(BLE_messge_Manger_LED *sender MEMBER m_sender NOTIFY senderChanged)
    Q_PROPERTY(bool isOpen MEMBER m_open NOTIFY stateChanged)
    Q_PROPERTY(bool saving MEMBER m_saving NOTIFY stateChanged)
    Q_PROPERTY(QString title MEMBER m_title NOTIFY stateChanged)
    Q_PROPERTY(QColor stored READ stored NOTIFY stateChanged)
    Q_PROPERTY(QColor color READ color NOTIFY colorChanged)
    Q_PROPERTY(QColor pureHue READ pureHue NOTIFY colorChanged)
    Q_PROPERTY(qreal hueMarker MEMBER m_hueMarker NOTIFY colorChanged)
    Q_PROPERTY(QPointF squareMarker MEMBER m_squareMarker NOTIFY colorChanged)
    Q_PROPERTY(qreal alphaMarker MEMBER m_alpha NOTIFY colorChanged)
public:
    static constexpr const char *SceneName = "LED";
    // Between the picker and the colour buttons
    static inline SceneStatic<LightColors::Target> KeyRecord{LightColors::None, SceneName}; ///< what is being chosen
    static inline SceneStatic<QColor> button{{}, SceneName};                                ///< its stored colour
    static inline Flag CB{false, SceneName};       ///< the preview is to start from the target's preset
    static inline Flag TextSize{false, SceneName}; ///< the picker has just closed

    /// With every new colour.
    base::Event<QColor> ChangeColorAction;

    QColor color() const;
    QColor pureHue() const;
    QColor stored() const { return *button; }

    /// For the target in KeyRecord.
    void open(const QString &title);
    /// The alpha becomes 1, whatever the colour's.
    Q_INVOKABLE void SetValueByColor(const QColor &color);
    Q_INVOKABLE void OnHueClick(qreal x);
    Q_INVOKABLE void OnStaurationClick(qreal x, qreal y);
    Q_INVOKABLE void OnAlphaClick(qreal x);
    /// Saves; cancels.
    Q_INVOKABLE void determine();
    Q_INVOKABLE void quxiao();

signals:
    void senderChanged();
    void stateChanged();
    void colorChanged();

private:
    void UpdateColor();
    void close();

    BLE_messge_Manger_LED *m_sender = nullptr;
    QColor m_currentHue = Qt::red; // 8 bits a channel; only its hue counts
    qreal m_hueMarker = 0, m_alpha = 1;
    QPointF m_squareMarker{1, 0};
    QString m_title;
    bool m_open = false, m_saving = false;
};
