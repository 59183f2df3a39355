#pragma once

#include "engine/base/Delegate.h"
#include "engine/math/Vector.h"

namespace Quillory {

class SceneObject;
class Transform;

const char* GetCharacterShader(bool xRay);
/// Creates the model as a child of `parent`, at the parent's origin. Returns null if there is no template at `path`.
SceneObject* CreateActorRenderModel(const std::string& path, Transform* parent);
/// Returns the first node that meets the condition, or null. Searches depth-first.
Transform* FindNode(Transform& node, const Delegate<bool(const Transform&)>& condition);

/// Rotates an offset from the local space of `origin` to world space. Returns zero if `origin` is null.
Vector3 GetRealOffset(const Transform* origin, const Vector3& offset);
/// Returns the forward direction of `origin`, rotated about its up axis and then about its right axis. The angles are
/// in degrees. Returns zero if `origin` is null.
Vector3 GetRealForward(const Transform* origin, float angleAboutUp, float angleAboutRight);

/// Moves `a` towards `b` by at most `step`.
float LerpNumber(float a, float b, float step);
/// Returns whether the absolute value is less than 0.0001.
bool IsFloatZero(float value);
int32_t GetCurrentWeaponId(int32_t weaponItemId, int32_t secWeaponItemId, int32_t weaponFlag);

}  // namespace Quillory
