#pragma once
#include "device/lights/SelectColorPanel.h"

#include <QStringList>

/// The picker's colour as texts. Its channels (0 red, 1 green, 2 blue, 3 alpha) count from 0 to 1, and are typed in or
/// changed by dragging over their labels.
class DragTextChangeColor : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(SelectColorPanel *selectColorPanel MEMBER m_picker NOTIFY pickerChanged)
    Q_PROPERTY(QString hexInput MEMBER m_hex NOTIFY inputsChanged)
    Q_PROPERTY(QStringList inputs MEMBER m_inputs NOTIFY inputsChanged)
public:
    Q_INVOKABLE void setInput(int channel, const QString &text);
    /// Sets the picker to the inputs; one that is no number keeps its channel as it is.
    Q_INVOKABLE void applyInputs();
    Q_INVOKABLE void DownObj(int channel, qreal pointerX);
    Q_INVOKABLE void DragObj(int channel, qreal pointerX);

    void Awake() override;

signals:
    void pickerChanged();
    void inputsChanged();

private:
    void show(const QColor &colour);
    std::optional<double> valueOf(int channel) const;

    SelectColorPanel *m_picker = nullptr;
    QString m_hex;
    QStringList m_inputs{4, QString()};
    qreal m_pointerX = 0;
    std::optional<double> m_dragged; // finer than the text, which is rounded to 8 bits: a slow drag must add up
};
