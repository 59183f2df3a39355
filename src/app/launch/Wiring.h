#pragma once

namespace Quillory {

/// Puts into the earlier layers what they ask of later ones.
void WireLayers();

}  // namespace Quillory
