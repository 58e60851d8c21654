/*
 * Ties the name "NewBehaviourScript" to Workshop/SliderTestPage through a static PageEntry.
 */
#include "workshop/trials/NewBehaviourScript.h"

#include "engine/Pages.h"

static const PageEntry sliderTestPage{"NewBehaviourScript", "Workshop/SliderTestPage"};
