#pragma once

namespace Quillory {

/// Sets the callbacks through which layers use later layers, which they can't include.
void WireLayers();

}  // namespace Quillory
