#pragma once
#include <QColor>
#include <QObject>
#include <QtQml/qqmlregistration.h>

#include <array>

/// What the keys of an on-screen keyboard show. A script owns it and sets it; a PianoKeyboard draws it. Numbers that
/// are no key (1 to 88) are ignored.
class KeyLights : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("belongs to a script")
public:
    static constexpr QColor Green{0x34, 0xb8, 0x6c}; ///< a note that is due

    using QObject::QObject;

    /// Invalid while the key has its own colour.
    QColor light(int key) const;
    bool isLit(int key) const { return light(key).isValid(); }
    void setLight(int key, QColor colour = Green);

    /// A pressed key is drawn sunk, and tinted unless it is lit.
    bool isPressed(int key) const;
    void setPressed(int key, bool pressed);
    bool tintsPressed() const { return m_tintsPressed; }
    void setTintsPressed(bool on);

signals:
    void keyChanged(int key);

private:
    std::array<QColor, 89> m_lights;
    std::array<bool, 89> m_pressed{};
    bool m_tintsPressed = true;
};
