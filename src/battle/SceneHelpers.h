#pragma once

#include "engine/base/Delegate.h"
#include "engine/math/Vector.h"

namespace Quillory {

class SceneObject;
class Transform;

const char* GetCharacterShader(bool xRay);
/// Makes the template's object below the parent, at its origin; none for a missing template.
SceneObject* CreateActorRenderModel(const std::string& path, Transform* parent);
/// The first node that passes the test: a node comes before its children, those in their order.
Transform* FindNode(Transform& node, const Delegate<bool(const Transform&)>& condition);

/// An offset along the axes of a transform, in world directions; zero without one.
Vector3 GetRealOffset(const Transform* origin, const Vector3& offset);
/// The forward of a transform, turned about its up and then its right axis; zero without one.
Vector3 GetRealForward(const Transform* origin, float angleAboutUp, float angleAboutRight);

/// The number a step from a towards b, which it does not pass.
float LerpNumber(float a, float b, float step);
/// Whether the value lies within 0.0001 of zero.
bool IsFloatZero(float value);
int32_t GetCurrentWeaponId(int32_t weaponItemId, int32_t secWeaponItemId, int32_t weaponFlag);

}  // namespace Quillory
