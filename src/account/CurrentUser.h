#pragma once
#include "account/SeverLoad.h"

#include <QStringList>

/// The signed-in user for QML: `Label { text: CurrentUser.name }`. It follows every change of the user and of the profile.
class CurrentUser : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON
    Q_PROPERTY(QString accountId READ accountId NOTIFY changed)
    Q_PROPERTY(QString name READ name NOTIFY changed)
    Q_PROPERTY(QString telephone READ telephone NOTIFY changed)
    Q_PROPERTY(bool teacher READ isTeacher NOTIFY changed)
    Q_PROPERTY(int uncorrected READ uncorrected NOTIFY changed) // hand-ins that wait for this teacher
    // Empty when not filled in
    Q_PROPERTY(QString summary READ summary NOTIFY changed)
    Q_PROPERTY(QString birthday READ birthday NOTIFY changed)
    Q_PROPERTY(QString address READ address NOTIFY changed)
    Q_PROPERTY(QString place READ place NOTIFY changed) // the address as it is shown
    Q_PROPERTY(QString school READ school NOTIFY changed)
    // "男", "女" or "不展示"
    Q_PROPERTY(QString gender READ gender NOTIFY changed)
    Q_PROPERTY(bool showsGender READ showsGender NOTIFY changed)
    // Addresses of pictures
    Q_PROPERTY(QString head READ head NOTIFY changed)
    Q_PROPERTY(QString cover READ cover NOTIFY changed)
    Q_PROPERTY(QStringList album READ album NOTIFY changed)
public:
    CurrentUser();

    QString accountId() const { return QString::number(SeverLoad::PianoUser.Id); }
    QString name() const { return SeverLoad::PianoUser.NickName; }
    QString telephone() const { return SeverLoad::PianoUser.Telephone; }
    bool isTeacher() const { return SeverLoad::PianoUser.Teacher == 1; }
    int uncorrected() const { return SeverLoad::PianoUser.Uncorrected; }
    QString summary() const { return SeverLoad::PianoUser.Summary; }
    QString birthday() const;
    QString address() const { return SeverLoad::PianoUser.Address; }
    QString place() const;
    QString school() const { return SeverLoad::PianoUser.Title; }
    QString gender() const;
    bool showsGender() const;
    QString head() const { return SeverLoad::PianoUser.HeaderImg; }
    QString cover() const { return SeverLoad::PianoUser.CoverImg; }
    QStringList album() const;

    void Update(double dt) override;

signals:
    void changed();
};
