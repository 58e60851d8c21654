#pragma once
#include <QObject>
#include <QtQml/qqmlregistration.h>

/// What the two status displays of a class or a call say: the script of SharingStatus.qml.
class SharingLamps : public QObject {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QString pianoText MEMBER m_pianoText NOTIFY changed)
    Q_PROPERTY(Level pianoLevel MEMBER m_pianoLevel NOTIFY changed)
    Q_PROPERTY(QString relayText MEMBER m_relayText NOTIFY changed)
    Q_PROPERTY(Level relayLevel MEMBER m_relayLevel NOTIFY changed)
public:
    enum Level { Down, Waiting, Up };
    Q_ENUM(Level)

    explicit SharingLamps(QObject *parent = nullptr);

signals:
    void changed();

private:
    void refresh();

    QString m_pianoText, m_relayText;
    Level m_pianoLevel = Down, m_relayLevel = Down;
};
