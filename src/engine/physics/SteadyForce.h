#pragma once

#include "engine/content/FieldList.h"

namespace Quillory {

/// Pushes the `Rigidbody` of its object in every fixed step.
class SteadyForce final : public Component {
public:
    /// In newtons, along the axes of the world.
    Vector3 force;

    FIELDS(SteadyForce, force)

protected:
    void FixedUpdate() override;
};

}  // namespace Quillory
