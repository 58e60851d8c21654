#pragma once
#include "engine/SceneScript.h"
#include "practice/settings/Game4Configure.h"

#include <QVariantMap>

/// The settings panel of the staff screen. It edits `Game4Configure::newSetProperty`, a copy that `setSure` puts in force
/// and saves.
class PlaySettings : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(bool isOpen READ isOpen NOTIFY viewChanged)
    Q_PROPERTY(bool isAsking READ isAsking NOTIFY viewChanged) ///< whether to save what was changed
    Q_PROPERTY(bool showsForces READ showsForces NOTIFY viewChanged)
    Q_PROPERTY(int playType READ playType NOTIFY edited)
    Q_PROPERTY(int lightType READ lightType NOTIFY edited)
    Q_PROPERTY(int zdPlayType READ zdPlayType NOTIFY edited)
    Q_PROPERTY(int zdPlayPath READ zdPlayPath NOTIFY edited)
    Q_PROPERTY(int soundType READ soundType NOTIFY edited)
    Q_PROPERTY(int isMute READ isMute NOTIFY edited)
    Q_PROPERTY(QString BpmText READ BpmText NOTIFY edited)
    Q_PROPERTY(int bpmPreset READ bpmPreset NOTIFY edited) ///< -1 when the tempo is none of the presets
    Q_PROPERTY(QStringList bpmPresets READ bpmPresets CONSTANT)
    Q_PROPERTY(QVariantMap powerList READ powerList NOTIFY forcesShown) ///< by stored name; not renewed while one types
    Q_PROPERTY(double powerSlider READ powerSlider NOTIFY forcesShown)
    Q_PROPERTY(int leftPower READ leftPower NOTIFY countersChanged)
    Q_PROPERTY(int rightPower READ rightPower NOTIFY countersChanged)
public:
    /// A command of the older text protocol for the piano's lights. Nobody listens in the app.
    static inline base::Event<std::string_view> lightCommand;

    using SceneScript::SceneScript;

    /// Opens, or closes; with unsaved changes it asks instead.
    Q_INVOKABLE void setBgShow(bool isShow);
    /// Puts the edits in force, saves and closes. With the panel closed it saves the settings in force.
    Q_INVOKABLE void setSure(bool dontRestat = false);
    Q_INVOKABLE void setNotSure();

    Q_INVOKABLE void PlayType(int type) { choose(&SetProperty::playType, type, 3); }
    Q_INVOKABLE void lightGetValue(int i);
    Q_INVOKABLE void YjStateChanger() { lightGetValue(lightType()); }
    Q_INVOKABLE void bpmType(int i);
    Q_INVOKABLE void bpmAdd();
    Q_INVOKABLE void bpmLoss();
    Q_INVOKABLE void zdPlayTypeGetValue(int i) { choose(&SetProperty::zdPlayType, i, 3); }
    Q_INVOKABLE void zdPlayPathGetValue(int i) { choose(&SetProperty::zdPlayPath, i, 2); }
    Q_INVOKABLE void zdSoundType(int i);
    Q_INVOKABLE void muteGetValue(int i) { choose(&SetProperty::isMute, i, 2); }

    // The force table.
    Q_INVOKABLE void SetIntensity();
    Q_INVOKABLE void SetIntensityColse() { show(isOpen() ? View::Options : View::Closed); }
    Q_INVOKABLE void setPower(const QString &name, const QString &text);
    Q_INVOKABLE void setPowerSlider(double value) { draft().powerList.PowerSliderNum = value; }
    /// These two counters are shown and enter no force.
    Q_INVOKABLE void LeftpowerAdd(bool isAdd) { count(m_leftPower, isAdd); }
    Q_INVOKABLE void RightpowerAdd(bool isAdd) { count(m_rightPower, isAdd); }
    /// 0 for a text that is no whole number.
    static int inputFieldtextToString(const QString &text) { return text.toInt(); }

    bool isOpen() const { return m_view != View::Closed; }
    bool isAsking() const { return m_view == View::Question; }
    bool showsForces() const { return m_view == View::Forces; }
    int playType() const { return draft().playType; }
    int lightType() const { return draft().lightType; }
    int zdPlayType() const { return draft().zdPlayType; }
    int zdPlayPath() const { return draft().zdPlayPath; }
    int soundType() const { return draft().SoundType; }
    int isMute() const { return draft().isMute; }
    QString BpmText() const { return QString::number(draft().bpm, 'g', 4); }
    int bpmPreset() const;
    QStringList bpmPresets() const;
    QVariantMap powerList() const;
    double powerSlider() const { return draft().powerList.PowerSliderNum; }
    int leftPower() const { return m_leftPower; }
    int rightPower() const { return m_rightPower; }

signals:
    /// A running song is to be paused.
    void opened();
    /// New settings are in force. The song is to be restarted unless `dontRestat`.
    void confirmed(bool dontRestat);
    void needsPiano(const QString &message);
    void viewChanged();
    void edited();
    void forcesShown();
    void countersChanged();

private:
    enum class View { Closed, Options, Forces, Question };

    static SetProperty &draft() { return Game4Configure::newSetProperty; }
    void renewDraft();
    void choose(int SetProperty::*option, int choice, int choices);
    void setBpm(double bpm);
    void count(int &counter, bool isAdd);
    void show(View view);

    View m_view = View::Closed;
    int m_leftPower = 0, m_rightPower = 0;
};
