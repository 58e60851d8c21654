#include "engine/Routine.h"

#include "engine/Guarded.h"

void Routine::promise_type::unhandled_exception()
{
    guarded("routine", [] { throw; });
    root.promise().stopped = true;
}
