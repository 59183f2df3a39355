#include "engine/physics/SteadyForce.h"

#include "engine/physics/Physics.h"
#include "engine/physics/Rigidbody.h"
#include "engine/scene/ComponentClass.h"

namespace Quillory {

void SteadyForce::FixedUpdate() {
    // If no steps are simulated, the forces would add up.
    if (!Physics::AutoSimulation()) return;
    if (auto* body = GetComponent<Rigidbody>()) body->AddForce(force);
}

REGISTER_COMPONENT(SteadyForce)

}  // namespace Quillory
