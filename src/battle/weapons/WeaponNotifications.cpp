/*
 * Applies weapon messages from the server and passes the results on to the UI. Weapon changes and
 * offers are first stored in the scene's `WeaponUIChangeComponent`; the system polls its flags in
 * each fixed step, clears them and raises the matching event. Ammunition corrections skip this
 * step and go straight to the `WeaponReloadComponent` of the actor they name.
 */
#include <algorithm>

#include "battle/ActorHelpers.h"
#include "battle/BattleWorld.h"
#include "battle/NotifyEvents.h"
#include "battle/weapons/WeaponReloadComponent.h"
#include "battle/weapons/WeaponUIChangeComponent.h"
#include "core/events/RaiseEvent.h"
#include "ecs/framework/CommonSystem.h"
#include "ecs/world/GameSystems.h"
#include "protocol/messages/Battle.h"
#include "ui/framework/windows/UIManager.h"

namespace Quillory {

class WeaponChangeNotifyEvent final : public NotifyEvent<WeaponChangeNotifyEvent> {
    void Handle(const Message* message) override {
        const GameEntity* player = LocalPlayer();
        // The scene component describes the local player's weapon, so changes of other players
        // must not reach it.
        if (!message || !player || message->playerIndex != ActorIndex(*player)) return;
        if (auto* changes = GetSceneComponent<WeaponUIChangeComponent>()) changes->SetData(message->weaponId);
    }
};

class Battle2CWeaponSelectNotifyEvent final : public NotifyEvent<Battle2CWeaponSelectNotifyEvent> {
    void Handle(const Message* message) override {
        auto* changes = GetSceneComponent<WeaponUIChangeComponent>();
        if (!message || !changes) return;
        WeaponUIChangeComponent::Offers offers;
        for (const auto& weapon : message->weaponInfos) offers.push_back({weapon.weaponId, weapon.remainCnt});
        changes->SetWeaponSelectData(std::move(offers));
    }
};

class CorrectBulletNotifyEvent final : public NotifyEvent<CorrectBulletNotifyEvent> {
    void Handle(const Message* message) override {
        const GameEntity* actor = message ? FindEntity(message->actorIndex) : nullptr;
        // Both counts are clamped before use: -3 becomes 0, and 2,000,000 becomes 1,000,000.
        if (auto* reload = actor ? actor->weaponReloadComponent() : nullptr)
            reload->CorrectConsumeBullet(Rounds(message->curBulletCount), Rounds(message->clipCount));
    }

    /// Clamps the number of rounds received from the server, because bullet serial numbers are calculated from it.
    static int32_t Rounds(int32_t count) { return std::clamp(count, 0, 1'000'000); }
};

/// Notifies the UI of a weapon change, and of weapon offers once the selection window is open.
class WeaponUIChangeSystem final : public CommonSystem<GameEntity>, public IFixedExecuteSystem {
public:
    WeaponUIChangeSystem() : CommonSystem(Matcher::AllOf<WeaponUIChangeComponent>()) {}

    void FixedExecute() override {
        for (GameEntity& scene : GetEntities()) {
            // Event handlers can run code that removes the component, so the reference is tested
            // again before the offers are read.
            const Ref changes(scene.weaponUIChangeComponent());
            if (changes->IsNew()) RaiseWeaponChange(*changes);
            if (changes && changes->IsWeaponSelectDataNew()) RaiseWeaponSelection(*changes);
        }
    }

private:
    static void RaiseWeaponChange(WeaponUIChangeComponent& changes) {
        // Cleared before the event is raised, so that a change made by a handler stays flagged for
        // the next step.
        changes.SetIsNew(false);
        RaiseEvent(WeaponChangeEvent{.weaponSkinId = changes.GetWeaponId()});
    }

    static void RaiseWeaponSelection(WeaponUIChangeComponent& changes) {
        const auto* windows = Manager::Get<UIManager>();
        // While the window is closed, the flag stays set and the offers stay stored, so this is
        // tried again in the next fixed step.
        if (!windows || !windows->ContainWindow("PVEWeaponSelectWindow")) return;
        // This must be a copy, because the component's list is cleared before the event is raised.
        // The event only points to this local list, so handlers that need the offers later have to
        // copy them.
        const WeaponUIChangeComponent::Offers offers = changes.GetWeaponList();
        changes.SetIsWeaponSelectDataNew(false);
        changes.ClearWeaponSelectData();
        RaiseEvent(WeaponChangeEvent{.isOffer = true, .offers = &offers});
    }
};

REGISTER_ENTITY_COMPONENT(WeaponUIChangeComponent)
REGISTER_SYSTEM(WeaponUIChangeSystem)
REGISTER_NOTIFY_EVENT(WeaponChangeNotifyEvent)
REGISTER_NOTIFY_EVENT(Battle2CWeaponSelectNotifyEvent)
REGISTER_NOTIFY_EVENT(CorrectBulletNotifyEvent)

}  // namespace Quillory
