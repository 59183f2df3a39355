#include "engine/physics/SteadyForce.h"

#include "engine/physics/Physics.h"
#include "engine/physics/Rigidbody.h"
#include "engine/scene/ComponentClass.h"

namespace Quillory {

void SteadyForce::FixedUpdate() {
    // While the simulation is off, nothing consumes the forces. They would add up until it is turned on again.
    if (!Physics::AutoSimulation()) return;
    if (auto* body = GetComponent<Rigidbody>()) body->AddForce(force);
}

REGISTER_COMPONENT(SteadyForce)

}  // namespace Quillory
