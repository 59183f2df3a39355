#pragma once

#include "core/CoreServices.h"

namespace Quillory::Util {

/// Downloads a page in the background and passes its text to `callback`, or an error message to `errCallback`. Does
/// nothing until the `CoroutineManager` exists.
void StartCoroutine(const TextCallback& callback, const TextCallback& errCallback, const std::string& path);

}  // namespace Quillory::Util
