#include "battle/match/triggers/OnCollision.h"

#include "engine/physics/Collider.h"
#include "engine/scene/ComponentClass.h"

namespace Quillory {

int32_t OnCollision::ground() const {
    return static_cast<int32_t>(
        std::ranges::count_if(colliders, [](const Ref<Collider>& below) { return bool(below); }));
}

void OnCollision::OnCollisionEnter(const Collision& collision) {
    OnCollisionExit(collision);
    if (collision.other.Object().Layer() == layer && collision.contacts.front().normal.y > 0.0001f) {
        colliders.emplace_back(&collision.other);
    }
}

void OnCollision::OnCollisionExit(const Collision& collision) {
    std::erase_if(colliders, [&](const Ref<Collider>& below) { return !below || below == &collision.other; });
}

REGISTER_COMPONENT(OnCollision)

}  // namespace Quillory
