#pragma once

#include "engine/content/FieldList.h"

namespace Quillory {

/// Applies a constant force to the `Rigidbody` on the same object.
class SteadyForce final : public Component {
public:
    /// The force to apply, in newtons and in world space.
    Vector3 force;

    FIELDS(SteadyForce, force)

protected:
    void FixedUpdate() override;
};

}  // namespace Quillory
