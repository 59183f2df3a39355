#pragma once

namespace Quillory {

/// Connects the layers at startup. A layer can't include later ones, so it declares callbacks, and this function sets
/// them.
void WireLayers();

}  // namespace Quillory
