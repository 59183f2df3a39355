#pragma once

#include "core/CoreServices.h"

namespace Quillory::Util {

/// Gets what stands at an address, in the background. Does nothing before the routine manager is there.
void StartCoroutine(const TextCallback& callback, const TextCallback& errCallback, const std::string& path);

}  // namespace Quillory::Util
