#pragma once

#include "battle/actors/boards/PlayerInfoRotation.h"
#include "battle/actors/views/EntityView.h"

namespace Quillory {

/// On the model of a monster: its shadow, its steps, and the place of its damage numbers.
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
