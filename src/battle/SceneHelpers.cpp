/*
 * Stateless helpers that attach and search scene objects, turn local directions into world space
 * and step numbers towards a target. A missing template or origin leads to null or a zero vector.
 */
#include "battle/SceneHelpers.h"

#include "assets/Assets.h"
#include "engine/content/ObjectTemplate.h"
#include "engine/scene/SceneObject.h"

namespace Quillory {

const char* GetCharacterShader(bool xRay) {
    return xRay ? "Character/LitXRay" : "Character/Lit";
}

SceneObject* CreateActorRenderModel(const std::string& path, Transform* parent) {
    const auto* model = Assets::Load<ObjectTemplate>(path);
    if (!model) return nullptr;
    SceneObject& object = model->Instantiate();
    object.GetTransform().SetParent(parent);
    // Comes last, so that it replaces any local pose left from the template or from attaching.
    object.GetTransform().SetLocalPose({}, {}, Vector3::One());
    return &object;
}

Transform* FindNode(Transform& node, const Delegate<bool(const Transform&)>& condition) {
    // Without a condition, nothing matches and the result is null.
    if (condition.CallOr(false, node)) return &node;
    for (Transform* child : node.Children()) {
        if (Transform* found = FindNode(*child, condition)) return found;
    }
    return nullptr;
}

Vector3 GetRealOffset(const Transform* origin, const Vector3& offset) {
    return origin ? origin->TransformDirection(offset) : Vector3();
}

Vector3 GetRealForward(const Transform* origin, float angleAboutUp, float angleAboutRight) {
    if (!origin) return {};
    // The second rotation uses the origin's own right axis, not the turned one. After 90 degrees
    // about up, the direction lies along that axis, so `angleAboutRight` has no effect.
    return Quaternion::AngleAxis(angleAboutRight, origin->Right()) *
           (Quaternion::AngleAxis(angleAboutUp, origin->Up()) * origin->Forward());
}

float LerpNumber(float a, float b, float step) {
    constexpr float kNear = 0.00001f;
    // The clamp prevents overshooting: from 0.3 towards 0 with step 0.5, the result is 0, not
    // -0.2.
    if (a > b + kNear) return std::max(a - step, b);
    if (a < b - kNear) return std::min(a + step, b);
    return a;
}

bool IsFloatZero(float value) {
    return std::abs(value) < 0.0001f;
}

int32_t GetCurrentWeaponId(int32_t weaponItemId, int32_t secWeaponItemId, int32_t weaponFlag) {
    return weaponFlag == 1 ? weaponItemId : secWeaponItemId;
}

}  // namespace Quillory
