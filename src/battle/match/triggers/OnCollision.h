#pragma once

#include "engine/content/FieldList.h"
#include "engine/physics/Contacts.h"

namespace Quillory {

/// Counts the colliders on one layer that this object is resting on.
class OnCollision final : public Component, public CollisionListener {
public:
    int32_t layer = 0;

    /// Returns the number of colliders that the object is resting on. Ignores destroyed colliders, for which
    /// `OnCollisionExit` isn't called.
    int32_t ground() const;

    FIELDS(OnCollision, layer)

private:
    void OnCollisionEnter(const Collision& collision) override;
    void OnCollisionExit(const Collision& collision) override;

    std::vector<Ref<Collider>> colliders;
};

}  // namespace Quillory
