#pragma once

namespace Quillory {

class SceneObject;

namespace Util {

/// Stretches the object's rectangle over the screen, or between the insets at its sides.
void InitObjRectTransform(SceneObject* object, bool renderOutsideSafeArea);

}  // namespace Util

}  // namespace Quillory
