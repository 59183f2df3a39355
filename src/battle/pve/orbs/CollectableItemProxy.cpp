#include "battle/pve/orbs/CollectableItemProxy.h"

#include "battle/effects/EffectCtrl.h"
#include "battle/effects/EffectLevelManager.h"
#include "battle/pve/orbs/CollectableItemManager.h"
#include "engine/scene/ComponentClass.h"
#include "render/effects/MotionCurve.h"

namespace Quillory {

const FieldList& CollectableItemProxy::Fields() {
    struct Stored {
        FIELDS(CollectableItemProxy, effectCtrl, SupportMagnet, PickUpDistance)
    };
    return Stored::Fields();
}

void CollectableItemProxy::Fly(float distance) {
    const float motionTime = flySpeed > 0 ? distance / flySpeed : 0;
    if (!(motionTime > 0) || !playerRoot || !effectCtrl) return ClaimImmediately();
    auto curve = std::make_shared<MotionCurve>();
    curve->InitCurve(*playerRoot, GetTransform(), targetHeight, midWayLerp, midWayHeight, motionTime,
                     {this, [this] { OnCurveFinished(); }});
    // Start the effect if it isn't running yet. `InitCurveData` turns its updates on.
    effectCtrl->Init(/*path=*/{}, /*bAddUpdate=*/false);
    effectCtrl->InitCurveData(std::move(curve));
}

void CollectableItemProxy::ClaimImmediately() {
    OnCurveFinished();
    if (effectCtrl) effectCtrl->Destroy();
    else if (auto* effects = EffectLevelManager::sharedInstance()) effects->RemoveEffect(PoolPath, &Object());
}

void CollectableItemProxy::OnCurveFinished() const {
    if (auto* items = CollectableItemManager::Instance()) items->CollectExperience(DropActorID, Exp);
}

REGISTER_COMPONENT(CollectableItemProxy)

}  // namespace Quillory
