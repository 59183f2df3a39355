#include "actions/runner/ActionV2Component.h"
#include "battle/weapons/WeaponReloadComponent.h"
#include "ecs/framework/CommonSystem.h"
#include "ecs/world/GameSystems.h"
#include "engine/time/Time.h"

namespace Quillory {

/// Starts and cancels the reload action, and triggers the grenades that explode on a reload.
class WeaponReloadSystem final : public CommonSystem<GameEntity>, public IFixedExecuteSystem {
public:
    WeaponReloadSystem() : CommonSystem(Matcher::AllOf<WeaponReloadComponent>()) {}

    void FixedExecute() override {
        for (GameEntity& actor : GetEntities()) {
            WeaponReloadComponent& reload = *actor.weaponReloadComponent();
            if (reload.IsTriggerReload()) Start(reload, actor.actionV2Component());
            if (reload.IsNeedCancel()) Cancel(reload, actor.actionV2Component());
            reload.ReleaseNextBullet();
        }
    }

private:
    static void Start(WeaponReloadComponent& reload, ActionV2Component* actions) {
        reload.SetIsTriggerReload(false);
        reload.SetIsReloading(actions != nullptr);
        reload.SetStartReloadTime(Time::Now());
        if (actions)
            actions->Add(reload.ReloadActionID()).onDropped = Bind<&WeaponReloadComponent::OnReloadNotStarted>(&reload);
    }

    static void Cancel(WeaponReloadComponent& reload, ActionV2Component* actions) {
        reload.SetIsNeedCancel(false);
        if (reload.IsReloading() && actions) actions->Remove(reload.ReloadActionID());
        reload.SetIsReloading(false);
    }
};

REGISTER_SYSTEM(WeaponReloadSystem)

}  // namespace Quillory
