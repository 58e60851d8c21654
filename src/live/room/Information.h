#pragma once
#include "shell/Load.h"

/// The follows and fans on a user's card. The server tells only the signed-in user's own follow records, so these are the
/// counts that can be seen from there.
class Information : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QString countsLine READ Attite NOTIFY countsChanged)
public:
    /// Counts for this user, in place of the last one.
    Q_INVOKABLE void Init(const QString &userId);
    Q_INVOKABLE void OnColoes() { m_load.reset(); }

    /// With dashes for the counts until they are known.
    QString Attite() const;

    void Awake() override;

signals:
    void countsChanged();

private:
    using Records = QList<QK::WebAPI::Client::Collection>;
    struct Counts {
        qsizetype Attert = 0, Attert1 = 0; // follows, fans
    };

    void show(std::optional<Counts> counts);

    Load<Records> m_load{this};
    std::optional<Counts> m_counts;
};
