#include "battle/movement/NetPlayerSnapshotsComponent.h"

#include "engine/base/NotBuiltYet.h"

namespace Quillory {

void NetPlayerSnapshotsComponent::GetCurrentLerpFrameInfo(float&, float&) const {
    NotBuiltYet("NetPlayerSnapshotsComponent::GetCurrentLerpFrameInfo");
}

REGISTER_ENTITY_COMPONENT(NetPlayerSnapshotsComponent)

}  // namespace Quillory
