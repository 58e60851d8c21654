#pragma once

namespace QK::WebAPI::Client {

/// The token is no longer good.
inline constexpr int LoggedOut = 401;

/// Codes of refused calls that say nothing about what was asked for: the same may be granted later.
inline constexpr int ExpiredProof = 408, TooManyTries = 429, ServerFault = 500;

constexpr bool mayBeGrantedLater(int refusal)
{
    return refusal == ExpiredProof || refusal == TooManyTries || refusal == ServerFault;
}

}
