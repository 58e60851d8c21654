#pragma once
#include "engine/SceneScript.h"
#include "workshop/scores/MusicXML.h"

#include <map>

/// The page "CLR": plays a score on a strip of lights under the keys, without a piano. Only black keys light up.
class CLR : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QByteArray ledarr MEMBER ledarr NOTIFY lightsChanged)
public:
    using Color = std::array<char, 3>; ///< red, green, blue
    static constexpr int HeadBytes = 16, LightCount = 3 * 52;
    static constexpr Color CB{0, char(230), 90}, CB50{char(255), char(150), 0}, defcolor{0, 60, char(160)};
    static inline int repeat = 1; ///< lights for each note
    static inline int neon = 0;   ///< by how many lights the strip is shifted

    void Awake() override;
    void FixedUpdate() override;

    /// Starts the clock, also anew; the score goes on from where it is.
    Q_INVOKABLE void Change();
    /// A light beside the strip is left out.
    void ChangeColor(int id, const Color &color);
    /// Writes the colours that the settings give to white and black keys to the log.
    Q_INVOKABLE void logKeyColours();

signals:
    void lightsChanged();

private:
    QByteArray ledarr = QByteArray(HeadBytes + 3 * LightCount, 0); ///< a head, then three bytes for each light
    MusicXML musicxml;
    std::map<int, double> lightdict; ///< when each lit light was lit
    size_t currentbpm = 0;           ///< the next sounding note
    bool started = false;
    double starttime = 0;
};
