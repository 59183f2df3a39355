#pragma once

namespace Quillory {

/// The code is divided into layers, from `engine` up to `app`. A layer can't include headers from higher layers. If it
/// needs something from there, it declares a callback. This function sets most of these callbacks at startup.
void WireLayers();

}  // namespace Quillory
