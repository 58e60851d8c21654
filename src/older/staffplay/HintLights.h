#pragma once
#include <QByteArray>
#include <QColor>

/// Tells the piano in the older text form which keys to light while the pupil practises: 12 keys with their colours in
/// each text of 136 characters.
struct HintLights {
    QColor whiteLight{255, 0, 0}, blackLight{0, 0, 255}; ///< for the keys to strike
    QColor BGLight{0, 255, 0};                           ///< for a key whose time is over

    /// The colours that the light settings have stored.
    void GetLight();
    void sendLight(int keyNum, const QColor &light);
    /// Called 50 times a second: the next text, or nothing. The first waits a little, for keys that belong together.
    QByteArray sendLightToBle();

    QByteArray LDString; ///< keys and colours that have not gone out
private:
    int DengNum = 0; // steps that they have waited
};
