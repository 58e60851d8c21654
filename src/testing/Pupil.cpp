#include "testing/Pupil.h"
