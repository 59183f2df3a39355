#pragma once

#include "core/CoreServices.h"
#include "engine/scene/Routine.h"

namespace Quillory {

/// Gets what stands at an address within 2 s, and hands the text to the first callback, or the failure to the second.
Routine WWWRequest(TextCallback callback, TextCallback errCallback, std::string path);

}  // namespace Quillory
