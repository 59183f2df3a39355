/*
 * Copies templates, scene objects and other assets. Scene objects pass through `InitAnimation` on
 * their way out, while an asset that isn't a template is cloned through its own class.
 */
#include "assets/pools/IInstantiateManager.h"
#include "engine/animation/Animation.h"
#include "engine/content/ObjectTemplate.h"
#include "engine/scene/PostponeAwake.h"

namespace Quillory {

SceneObject& DefaultInstantiate::Instantiate(const ObjectTemplate& _res) {
    return InitAnimation(_res.Instantiate());
}

SceneObject* DefaultInstantiate::Instantiate(const ObjectTemplate* _res, const Vector3& pos, const Quaternion& rot) {
    if (!_res) return nullptr;
    // This guard outlives the return expression, so `InitAnimation` also runs before the postponed
    // `Awake` calls. Creating it after the copy would let `Awake` see the template's position
    // instead of `pos`.
    const PostponeAwake untilScopeEnds;
    SceneObject& object = _res->Instantiate();
    object.GetTransform().SetPositionAndRotation(pos, rot);
    return &InitAnimation(object);
}

PoolItem DefaultInstantiate::Instantiate(const PoolItem& _res) {
    if (const SceneObject* object = _res.Object()) return InitAnimation(Quillory::Instantiate(*object));
    if (const auto* asset = _res.As<ObjectTemplate>()) return Instantiate(*asset);
    return _res.Asset() ? _res.Asset()->Class().clone(*_res.Asset()) : nullptr;
}

SceneObject& DefaultInstantiate::InitAnimation(SceneObject& object) {
    if (auto* animation = object.GetComponent<Animation>()) {
        animation->playAutomatically = false;
        animation->Rewind();
        animation->Sample();
    }
    return object;
}

}  // namespace Quillory
