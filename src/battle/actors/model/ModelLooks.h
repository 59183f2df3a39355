#pragma once

#include <span>
#include <string>

#include "engine/base/Ref.h"
#include "engine/math/Color.h"
#include "engine/math/Vector.h"

namespace Quillory {

class Material;
class OcclusionMeshRenders;
class SceneObject;
class Transform;

/// Switches of how models, materials and scenery look. Those that take a pointer do nothing for none.
namespace Util {

enum class RenderingMode { Opaque = 0, Transparent = 1 };

void SetMaterialRenderingMode(Material* material, RenderingMode mode);
/// The mode, and how much of the surface is seen.
void FadeMaterial(Material* material, RenderingMode mode, float alpha);
/// For the object and the active ones below it; each renderer gets a material of its own.
void Enable2ndDirlight(SceneObject* object, bool bEnable);
/// Of the object and the active ones below it. The second form does nothing when the root has the layer.
void SetLayerAndAllChildren(Transform* root, int32_t layer);
void SetLayerAndAllChildrenExt(Transform* root, int32_t layer);

}  // namespace Util

}  // namespace Quillory
