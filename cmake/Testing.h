// What the precompiled header of the tests holds besides the standard one.
#pragma once

#include <gmock/gmock.h>
