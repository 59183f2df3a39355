#pragma once

#include <memory>
#include <string>

#include "engine/content/FieldList.h"
#include "engine/scene/Component.h"
#include "engine/scene/Transform.h"

namespace Quillory {

class EffectCtrl;
class MotionCurve;

/// On a dropped item that is an effect: it lies until the `CollectableItemManager` sends it to the player.
class CollectableItemProxy final : public Component {
public:
    Ref<EffectCtrl> effectCtrl;
    /// Whether magnets attract the item. Else only its own distance does, and a collection of the whole map leaves it.
    bool SupportMagnet = true;
    float PickUpDistance = 1;
    static const FieldList& Fields();

    /// The actor rows of who has dropped the item, and of the item itself.
    int32_t DropActorID = 0, ItemID = 0;
    /// The experience that the item gives; 0 for one whose worth the server knows.
    int32_t Exp = 0;
    int32_t DropExpTblId = 0;
    std::string PoolPath;
    /// The flight; see `MotionCurve`. The speed is in metres a second.
    Ref<Transform> playerRoot;
    float midWayLerp = 0, midWayHeight = 0, targetHeight = 0, flySpeed = 1;

    /// Sends the item to the player and claims it there; at once if it cannot fly, or has no way to go.
    void Fly(float distance);
    /// Claims the item and gives it back to its pool.
    void ClaimAtOnce();

private:
    void OnCurveFinished() const;
};

}  // namespace Quillory
