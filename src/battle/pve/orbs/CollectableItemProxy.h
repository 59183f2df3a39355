#pragma once

#include <memory>
#include <string>

#include "engine/content/FieldList.h"
#include "engine/scene/Component.h"
#include "engine/scene/Transform.h"

namespace Quillory {

class EffectCtrl;
class MotionCurve;

/// Attached to the effect that represents a dropped item. The item lies on the ground until `CollectableItemManager`
/// makes it fly to the player.
class CollectableItemProxy final : public Component {
public:
    Ref<EffectCtrl> effectCtrl;
    /// If true, the item is collected within the player's pickup distance, or from anywhere by actions that collect all
    /// items. If false, it is only collected within its own `PickUpDistance`.
    bool SupportMagnet = true;
    float PickUpDistance = 1;
    static const FieldList& Fields();

    /// IDs of two rows in ActorInfos: the actor that dropped the item, and the item itself.
    int32_t DropActorID = 0, ItemID = 0;
    /// Experience for picking up the item; 0 if the server decides.
    int32_t Exp = 0;
    int32_t DropExpTblId = 0;
    std::string PoolPath;
    /// Parameters of the flight; see `MotionCurve`. `flySpeed` is in metres per second.
    Ref<Transform> playerRoot;
    float midWayLerp = 0, midWayHeight = 0, targetHeight = 0, flySpeed = 1;

    /// Makes the item fly to the player and claims it on arrival. If it can't fly, or `distance` is 0, claims it
    /// immediately.
    void Fly(float distance);
    /// Claims the item and returns it to its pool.
    void ClaimImmediately();

private:
    void OnCurveFinished() const;
};

}  // namespace Quillory
