#include "base/Cancel.h"

namespace base {

static thread_local const CancelToken *active = nullptr;

CancelToken CancelToken::current() { return active ? *active : CancelToken(); }

CancelScope::CancelScope(CancelToken t) : token(std::move(t)), before(active) { active = &token; }

CancelScope::~CancelScope() { active = before; }

}
