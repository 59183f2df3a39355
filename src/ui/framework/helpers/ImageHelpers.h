#pragma once

namespace Quillory {

class SceneObject;

namespace Util {

/// Greys or restores every image below the object.
void SetImageGrayChild(SceneObject* object, bool bState);
/// Empties the cache of the graphics' materials, and frees what nothing uses.
void CleanUnUsedUIMat();

}  // namespace Util

}  // namespace Quillory
