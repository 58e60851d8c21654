#pragma once

namespace QK::WebAPI::Client {

/// The token is no longer good.
inline constexpr int LoggedOut = 401;

/// The text of a refused log-in that tells a deleted account from a wrong password: it has no code of its own.
inline constexpr const char *AccountDeleted = "用户已被删除";

/// Codes of refused calls that say nothing about what was asked for: the same may be granted later.
inline constexpr int ExpiredProof = 408, TooManyTries = 429, ServerFault = 500;

constexpr bool mayBeGrantedLater(int refusal)
{
    return refusal == ExpiredProof || refusal == TooManyTries || refusal == ServerFault;
}

}
