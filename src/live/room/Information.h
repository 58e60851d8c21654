#pragma once
#include "shell/Load.h"

/// The follows and fans on a user's card.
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
    using Counts = QK::WebAPI::Client::UserCounts;
    void show(std::optional<Counts> counts);

    Load<Counts> m_load{this};
    std::optional<Counts> m_counts;
};
