#pragma once
#include "account/SeverLoad.h"
#include "shell/MusicSelect.h"

/// The signed-in user for QML: `Label { text: CurrentUser.name }`. It follows every change of the user.
class CurrentUser : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON
    Q_PROPERTY(QString name READ name NOTIFY changed)
    Q_PROPERTY(QString telephone READ telephone NOTIFY changed)
    Q_PROPERTY(QString head READ head NOTIFY changed)
public:
    CurrentUser()
    {
        setAlwaysTicks(true);
        keep(SeverLoad::userChanged.subscribe([this] { emit changed(); }));
    }
    QString name() const { return SeverLoad::PianoUser.NickName; }
    QString telephone() const { return SeverLoad::PianoUser.Telephone; }
    QString head() const { return SeverLoad::PianoUser.HeaderImg; }

    void Update(double) override
    {
        if (MusicSelect::isHeadUpdate.take())
            emit changed();
    }

signals:
    void changed();
};
