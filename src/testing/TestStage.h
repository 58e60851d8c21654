#pragma once
#include "testing/Hands.h"
#include "testing/Log.h"

/// For tests of the engine and of single widgets: a bare window on the test's clock. Screens are tested in a School.
class TestStage : public Hands {
public:
    AppWindow window;
    TestStage() { use(&window); }
};
