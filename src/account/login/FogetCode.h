#pragma once
#include <QString>

/// The picture code of the password reset.
class FogetCode {
public:
    static const QString constant; ///< its alphabet
    /// So many random characters of it.
    static QString SetDeleKey(int length);
};
