#pragma once
#include <QByteArray>

#include <optional>

/// Protects small secrets that lie in files. Their key is in the desktop's key store, or, where there is none, in a
/// file of the app's folder that its owner alone can read. May take two seconds: call it off the main thread.
class KeyStore {
public:
    /// Throws when a key can't be kept.
    static QByteArray seal(const QByteArray &secret);
    /// Nothing when the key is gone or locked, or the text damaged.
    static std::optional<QByteArray> open(const QByteArray &sealed);
    /// Whether a text was made by seal().
    static bool isSealed(const QByteArray &text) { return text.startsWith("sealed-"); }
};
