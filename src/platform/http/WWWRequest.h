#pragma once

#include "core/CoreServices.h"
#include "engine/scene/Routine.h"

namespace Quillory {

/// Downloads text from the URL `path`, with a timeout of 2 seconds. Calls `callback` with the text, or `errCallback`
/// with an error message. If the text is empty, calls neither.
Routine WWWRequest(TextCallback callback, TextCallback errCallback, std::string path);

}  // namespace Quillory
