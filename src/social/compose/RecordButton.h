#pragma once
#include <QObject>
#include <QtQml/qqmlregistration.h>

/// The shutter of the chat camera: a tap takes a photo, a hold records a video for as long as it lasts.
class RecordButton : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("Photo has one")
    Q_PROPERTY(bool pressed READ isPressed NOTIFY phaseChanged)
    /// How much of the longest video has been recorded, from 0 to 1.
    Q_PROPERTY(double progress READ progress NOTIFY progressChanged)
    Q_PROPERTY(int seconds READ seconds NOTIFY progressChanged)
public:
    static constexpr double pressDurtion = 1, MaxRecordingTime = 10; // seconds
    /// Between a tap or a recognised hold and its capture: the phone comes to rest meanwhile.
    static constexpr double LeadInSeconds = 0.2;

    using QObject::QObject;

    Q_INVOKABLE void press();
    Q_INVOKABLE void release();
    void advance(double dt);
    /// Forgets a press that is under way.
    void reset() { enter(Up); }

    bool isPressed() const { return m_phase == Down || m_phase == Held; }
    double progress() const { return m_phase == Held ? m_phaseSeconds / MaxRecordingTime : 0; }
    int seconds() const { return m_phase == Held ? int(m_phaseSeconds) : 0; }

signals:
    void tapped();
    void holdBegan();
    void holdEnded();
    void phaseChanged();
    void progressChanged();

private:
    enum Phase { Up, Down, Tapped, Held };
    void enter(Phase phase);

    Phase m_phase = Up;
    double m_phaseSeconds = 0;
};
