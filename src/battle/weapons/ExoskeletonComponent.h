#pragma once

#include <vector>

#include "assets/pools/PoolHandle.h"
#include "battle/effects/EffectLevelManager.h"
#include "ecs/world/BattleCallbacks.h"
#include "engine/scene/Transform.h"
#include "protocol/messages/Forward.h"

namespace Quillory {

class Animator;

/// An exoskeleton: a model with its own barrels and muzzle flashes, which some weapons attach to the actor.
class ExoskeletonComponent final : public IComponent, public IBattleCallbacks {
public:
    static constexpr int32_t effectCnt = 5;

    /// The attached model. Null if the actor's weapon has none.
    Ref<Transform> exoskeleton;
    Ref<Animator> animatorController;
    /// Incremented by `GetMuzzleNode` to cycle through the barrels.
    uint32_t curIndex = 0;

    /// Sets the weapon. The exoskeleton is built in the next frame.
    void SetData(const PbProtocol::WeaponInfosData& weapon, const PbProtocol::WeaponSkinData& skin);
    bool GetDirty() const { return dirty; }
    void SetDirty(bool value) { dirty = value; }
    /// Replaces the exoskeleton with the new weapon's. Returns false if that weapon has none.
    bool Rebuild(Transform& mount);

    /// Returns the barrel for the next shot, cycling through all of them. Null if there are none.
    Transform* GetMuzzleNode();
    /// Returns the next muzzle flash that isn't playing. Null if there is none.
    EffectCtrl* GetMuzzleEffect();
    /// Returns the scene object of the muzzle flash that `GetMuzzleEffect` returned last.
    SceneObject* GetMuzzleEffectObject() const;

    void InternalDestroy() override { ClearModel(); }
    void OnGameOver(GameEntity&) override { ResetComponent(*this); }

private:
    struct Flash {
        PooledObject object;
        Ref<EffectCtrl> ctrl;
    };

    void InitModel(Transform& model);
    void MakeFlashes(Transform& pool);
    /// Removes the exoskeleton and its muzzle flashes.
    void ClearModel();

    const PbProtocol::WeaponInfosData* mWeapon = nullptr;
    std::string effectPath;
    bool dirty = false;

    EffectHandle mModel;
    std::vector<Ref<Transform>> shootMuzzleNodes;
    std::vector<Flash> effects;
    size_t preEffectIndex = 0;
};

}  // namespace Quillory
