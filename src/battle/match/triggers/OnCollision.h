#pragma once

#include "engine/content/FieldList.h"
#include "engine/physics/Contacts.h"

namespace Quillory {

/// Counts the colliders of a layer on which its body rests.
class OnCollision final : public Component, public CollisionListener {
public:
    int32_t layer = 0;

    /// The number of those colliders, without the ones that were destroyed meanwhile, which tell of no end.
    int32_t ground() const;

    FIELDS(OnCollision, layer)

private:
    void OnCollisionEnter(const Collision& collision) override;
    void OnCollisionExit(const Collision& collision) override;

    std::vector<Ref<Collider>> colliders;
};

}  // namespace Quillory
