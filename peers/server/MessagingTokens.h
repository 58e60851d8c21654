#pragma once
// The signed tokens by which the message broker knows who connects and what they may do. See docs/messaging.md.
#include <QByteArray>
#include <QString>

#include <filesystem>

namespace server {

/// All keys derive from one secret, which the messaging service and the web server share. Whoever has it is everybody.
class MessagingTokens {
public:
    explicit MessagingTokens(QByteArray secret) : m_secret(std::move(secret)) {}
    /// The files of the messaging service's data folder that the web server reads.
    static std::filesystem::path secretFile(const std::filesystem::path &data) { return data / "secret"; }
    static std::filesystem::path addressFile(const std::filesystem::path &data) { return data / "address"; }
    /// The name under which the web server asks the service. No account has it.
    static constexpr auto WebServerName = u"server";

    /// May ask in this user's name and hear what is sent to this user. 0 seconds: for ever.
    QByteArray forUser(const QString &userId, int validSeconds) const;
    /// May hear and say everything.
    QByteArray forService() const;
    /// The lines of the broker's configuration that make it trust these tokens.
    QByteArray trust() const;

private:
    QByteArray m_secret;
};

}
