/*
 * Hides or enlarges parts of a charging missile and later undoes this, fills the data of bullets
 * that destroy others, and registers the bullet components. `Enlarge` and `Hide` remember what
 * they changed; `EndCharging` brings back the model at launch, and `RestoreObjects` also resets
 * the scale.
 */
#include "battle/pve/skills/BulletKindComponents.h"

#include "battle/effects/EffectCtrl.h"
#include "engine/scene/SceneObject.h"
#include "protocol/messages/TablesAToF.h"
#include "protocol/profile/TableValues.h"

namespace Quillory {

// Needs `scaleRatio` to be set. A second call for the same part before `RestoreObjects` would
// record the enlarged scale as the first one. With a ratio of 1.5, scale 2 becomes 3, and later 2
// again.
void BulletChargeMissibleComponent::Enlarge(Transform& part) {
    mEnlarged = &part;
    mFirstScale = part.LocalScale();
    part.SetLocalScale(mFirstScale * scaleRatio);
}

void BulletChargeMissibleComponent::Hide(SceneObject& model) {
    mHidden = &model;
    model.SetActive(false);
    if (auto* effect = model.GetComponent<EffectCtrl>()) effect->Pause();
}

void BulletChargeMissibleComponent::EndCharging() {
    loopEffectObj.Remove();
    // Forget the model, so that a later `RestoreObjects` doesn't activate it again.
    const Ref<SceneObject> model = std::exchange(mHidden, nullptr);
    if (!model) return;
    model->SetActive(true);
    // `Hide` has paused the effect.
    if (auto* effect = model->GetComponent<EffectCtrl>()) {
        effect->Play();
        effect->EmittingTrail();
    }
}

void BulletChargeMissibleComponent::RestoreObjects() {
    if (const auto part = std::exchange(mEnlarged, nullptr)) part->SetLocalScale(mFirstScale);
    if (const auto model = std::exchange(mHidden, nullptr)) model->SetActive(true);
}

// Removes only the effects; scale and visibility need `RestoreObjects`.
void BulletChargeMissibleComponent::InternalDestroy() {
    alterObj.Remove();
    loopEffectObj.Remove();
}

void BulletWithstandComponent::Init(const PbProtocol::BulletInfosData& row) {
    const auto ids = ValuesOf(row.withstand_ids);
    includeBulletIds.assign(ids.begin(), ids.end());
    bulletRadius = row.damage_inner_radius;
    bulletId = row.tblId;
}

REGISTER_ENTITY_COMPONENT(BulletTrackComponent)
REGISTER_ENTITY_COMPONENT(BulletTurnBackComponent)
REGISTER_ENTITY_COMPONENT(BulletBounceComponent)
REGISTER_ENTITY_COMPONENT(BulletChargeMissibleComponent)
REGISTER_ENTITY_COMPONENT(BulletDamagedRecordComponent)
REGISTER_ENTITY_COMPONENT(BulletSplitComponent)
REGISTER_ENTITY_COMPONENT(BulletWithstandComponent)

}  // namespace Quillory
