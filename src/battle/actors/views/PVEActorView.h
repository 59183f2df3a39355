#pragma once

#include "battle/actors/boards/PlayerInfoRotation.h"
#include "battle/actors/views/EntityView.h"

namespace Quillory {

/// Attached to a monster's model. Controls its shadow, its footsteps, and the position of damage numbers.
class PVEActorView final : public EntityView {
public:
    Ref<SceneObject> _shadow;
    Ref<Transform> _damageTipsRoot;
    Ref<PVEPlayerInfoRotation> _damageInfoRootRotation;
    int32_t m_footStepMusicId = 0;

    FIELDS(PVEActorView, _shadow, _damageTipsRoot, _damageInfoRootRotation, m_footStepMusicId)

    void Init(GameEntity* gameEntity);
    void Uinit() override;

    void UpdateDamageInfoRotation();
    void ShowShadowPlane();
    void HideShadowPlane() { ShowPart(_shadow, false); }
    void OnFoot();
};

}  // namespace Quillory
