#pragma once
#include "engine/Guarded.h"

#include <QtQml/qqmlregistration.h>

/// The state of the beauty panel. It holds for the user's camera until the user changes, also after the panel has closed.
class Beauty : public GuardedObject {
    Q_OBJECT
    QML_ELEMENT
    /// The two sliders, from 0 to 100.
    Q_PROPERTY(double smoothing READ smoothing NOTIFY changed)
    Q_PROPERTY(double whitening READ whitening NOTIFY changed)
    Q_PROPERTY(QString smoothingText READ BeautyLevelText NOTIFY changed)
    Q_PROPERTY(QString whiteningText READ WhiteningLevelText NOTIFY changed)
    /// The style: natural or smooth.
    Q_PROPERTY(bool natural READ isNatural NOTIFY changed)
public:
    using GuardedObject::GuardedObject;

    Q_INVOKABLE void ValueBeautyChangeCheck(double value);
    Q_INVOKABLE void ValueWhiteningChangeCheck(double value);
    Q_INVOKABLE void OnSmooth();
    Q_INVOKABLE void OnNatural();
    /// The level from 0 to 9 of a slider's value; for a value that no slider has, the last level.
    int LevelSelect(double value);

    double smoothing() const;
    double whitening() const;
    bool isNatural() const;
    QString BeautyLevelText() const { return QString::number(smoothing()) + u'%'; }
    QString WhiteningLevelText() const { return QString::number(whitening()) + u'%'; }

signals:
    void changed();

private:
    void apply();

    int m_level = 0;
};
