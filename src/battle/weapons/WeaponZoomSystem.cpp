#include "battle/weapons/WeaponZoomComponent.h"
#include "ecs/framework/CommonSystem.h"
#include "ecs/world/GameEntity.h"
#include "ecs/world/GameSystems.h"

namespace Quillory {

/// Zooms the local player's weapon in and out.
class WeaponZoomSystem final : public CommonSystem<GameEntity>, public IFixedExecuteSystem {
public:
    WeaponZoomSystem() : CommonSystem(Matcher::AllOf<WeaponZoomComponent, InputComponent>()) {}

    void FixedExecute() override {
        for (GameEntity& player : GetEntities()) {
            const Ref zoom(player.weaponZoomComponent());
            // Both functions do nothing if the weapon is already zoomed in or out. Otherwise, they raise an event, and
            // a listener may destroy the player.
            if (zoom->IsTriggerZoom()) zoom->ZoomIn();
            else zoom->ZoomOut();
            if (!zoom || !zoom->IsNeedCancel()) continue;
            zoom->SetIsNeedCancel(false);
            zoom->ZoomOut();
        }
    }
};

REGISTER_SYSTEM(WeaponZoomSystem)

}  // namespace Quillory
