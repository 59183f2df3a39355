#pragma once

namespace Quillory {

/// Sets the callbacks through which earlier layers use later ones.
void WireLayers();

}  // namespace Quillory
