#pragma once
#include "device/lights/SelectColorPanel.h"

/// One colour button of the light settings: shows its target's stored colour, and opens the picker for it.
class TColor : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(LightColors::Target target MEMBER m_target NOTIFY setUp)
    Q_PROPERTY(SelectColorPanel *picker MEMBER m_picker NOTIFY setUp)
    Q_PROPERTY(BLE_messge_Manger_LED *sender MEMBER m_sender NOTIFY setUp)
    Q_PROPERTY(QString label READ label NOTIFY setUp)
    Q_PROPERTY(QColor swatch MEMBER m_swatch NOTIFY swatchChanged)
    Q_PROPERTY(bool chosen MEMBER m_chosen NOTIFY chosenChanged)
    Q_PROPERTY(bool marked READ isMarked NOTIFY chosenChanged)
public:
    QString label() const;
    bool isMarked() const { return m_chosen && m_target != LightColors::Foreground; }
    Q_INVOKABLE void press();

    void Awake() override;
    void Update(double) override;

signals:
    void setUp();
    void swatchChanged();
    void chosenChanged();

private:
    void paint(const QColor &colour);

    LightColors::Target m_target = LightColors::None;
    SelectColorPanel *m_picker = nullptr;
    BLE_messge_Manger_LED *m_sender = nullptr;
    QColor m_swatch = Qt::transparent; // until its file has been read
    bool m_chosen = false;
};
