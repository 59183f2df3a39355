#pragma once

#include "core/CoreServices.h"
#include "engine/scene/Routine.h"

namespace Quillory {

/// Downloads a text from the URL `path`, with a timeout of 2 seconds. Calls `callback` with the text, or `errCallback`
/// with an error message. Calls neither if the text is empty.
Routine WWWRequest(TextCallback callback, TextCallback errCallback, std::string path);

}  // namespace Quillory
