#include "older/PinJia.h"

#include "engine/Pages.h"

static const PageEntry pinJiaPage{"PinJia", "Older/PinJiaPage"};

void PinJia::OnRefuseClick() { Pages::get().close("PinJia"); }
