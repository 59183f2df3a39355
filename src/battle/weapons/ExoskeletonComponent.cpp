/*
 * Builds a weapon's extra model and hands out its barrels and muzzle flashes in rotation.
 * `SetData` only records the weapon and sets `dirty`; `ExoskeletonSystem` later clears that flag
 * and calls `Rebuild`, which fills the lists that the getters cycle through. `ClearModel` empties
 * them again, both before a rebuild and on destruction.
 */
#include "battle/weapons/ExoskeletonComponent.h"

#include "battle/effects/EffectCtrl.h"
#include "engine/animation/Animator.h"
#include "engine/scene/SceneObject.h"
#include "protocol/messages/TablesQToW.h"

namespace Quillory {

void ExoskeletonComponent::SetData(const PbProtocol::WeaponInfosData& weapon, const PbProtocol::WeaponSkinData& skin) {
    // Only the row's address is kept, so the row must outlive its use here.
    mWeapon = &weapon;
    effectPath = skin.muzzle_efx;
    dirty = true;
}

bool ExoskeletonComponent::Rebuild(Transform& mount) {
    // Clearing comes before the checks, so a weapon without an exoskeleton still removes the
    // previous one.
    ClearModel();
    auto* manager = EffectLevelManager::sharedInstance();
    if (!manager || !mWeapon || mWeapon->exoskeleton_path.empty()) return false;

    const auto toVector = [](const Optional<PbProtocol::vector3>& v) {
        return v ? Vector3{float(v->x), float(v->y), float(v->z)} : Vector3();
    };
    SceneObject* model = manager->AddEffect(mWeapon->exoskeleton_path, GetEntity(), mount,
                                            toVector(mWeapon->exoskeleton_offset), toVector(mWeapon->exoskeleton_scale),
                                            toVector(mWeapon->exoskeleton_rotation), {.autoDeallocate = false});
    if (!model) return false;
    mModel = {mWeapon->exoskeleton_path, model};
    InitModel(model->GetTransform());

    // The shots of an exoskeleton come from its own barrels, so it also has its own muzzle flashes.
    Transform* flashNode = model->GetTransform().Find("MuzzlePool");
    if (flashNode && !effectPath.empty()) MakeFlashes(*flashNode);
    return true;
}

void ExoskeletonComponent::InitModel(Transform& model) {
    exoskeleton = &model;
    animatorController = model.Object().GetComponent<Animator>();
    if (animatorController) animatorController->SetFloat("FirScale", mWeapon->exoskeleton_atk_aniscale);
    if (const Transform* barrels = model.Find("Muzzle"))
        shootMuzzleNodes.assign(barrels->Children().begin(), barrels->Children().end());
}

void ExoskeletonComponent::MakeFlashes(Transform& pool) {
    for (int i = 0; i < effectCnt; ++i) {
        PooledObject flash(effectPath);
        auto* ctrl = flash ? flash->GetComponentInChildren<EffectCtrl>(true) : nullptr;
        // Flashes that can't be created are skipped, so `effects` may hold fewer than `effectCnt`
        // entries.
        if (!ctrl) continue;
        flash->GetTransform().SetParent(&pool, false);
        flash->GetTransform().SetLocalPose({}, {}, Vector3::One());
        effects.push_back({std::move(flash), ctrl});
    }
}

void ExoskeletonComponent::ClearModel() {
    for (const Flash& flash : effects) {
        if (flash.ctrl) flash.ctrl->Pause();
        // Detach the flash before the model returns to its pool, because the flash has a pool of its own.
        if (SceneObject* object = flash.object.Get()) object->GetTransform().SetParent(nullptr);
    }
    effects.clear();
    mModel.Remove();
    exoskeleton = nullptr;
    animatorController = nullptr;
    shootMuzzleNodes.clear();
    curIndex = preEffectIndex = 0;
}

Transform* ExoskeletonComponent::GetMuzzleNode() {
    // The index is used before it is incremented: three barrels give 0, 1, 2, 0.
    return shootMuzzleNodes.empty() ? nullptr : shootMuzzleNodes[curIndex++ % shootMuzzleNodes.size()].Get();
}

EffectCtrl* ExoskeletonComponent::GetMuzzleEffect() {
    for (size_t tries = 0; tries < effects.size(); ++tries) {
        // The index is incremented before use and stays on the returned flash, so
        // `GetMuzzleEffectObject` finds the same one. Five idle flashes give 1, 2, 3, 4, 0. If
        // none is free, the loop goes full circle and ends on the flash where it began.
        EffectCtrl* ctrl = effects[++preEffectIndex % effects.size()].ctrl.Get();
        if (ctrl && !ctrl->IsPlaying()) return ctrl;
    }
    return nullptr;
}

SceneObject* ExoskeletonComponent::GetMuzzleEffectObject() const {
    return effects.empty() ? nullptr : effects[preEffectIndex % effects.size()].object.Get();
}

REGISTER_ENTITY_COMPONENT(ExoskeletonComponent)

}  // namespace Quillory
