// Precompiled header for tests, in addition to Standard.h.
#pragma once

#include <gmock/gmock.h>
