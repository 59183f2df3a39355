#include "battle/BattleHelpers.h"
#include "battle/BattleWorld.h"
#include "battle/PVE2GamePlayConstant.h"
#include "battle/actors/model/SpecilContainerComponent.h"
#include "battle/combat/damage/DamageReceiveComponent.h"
#include "battle/events/DamageEvents.h"
#include "battle/movement/TransformComponent.h"
#include "battle/weapons/InitialWeaponComponent.h"
#include "battle/weapons/OperatorControllerNew.h"
#include "battle/weapons/bullets/BulletPool.h"
#include "core/events/RaiseEvent.h"
#include "ecs/framework/CommonSystem.h"
#include "ecs/world/GameSystems.h"
#include "protocol/messages/Enums.h"
#include "protocol/messages/TablesAToF.h"
#include "protocol/messages/TablesQToW.h"
#include "protocol/profile/TableValues.h"

namespace Quillory {

/// Notifies the HUD of damage received since the last step, and shows remote players' shots.
class DamageReceiveSystem final : public CommonSystem<GameEntity>, public IFixedExecuteSystem {
public:
    DamageReceiveSystem() : CommonSystem(Matcher::AllOf<DamageReceiveComponent>()) {}

    void FixedExecute() override {
        for (GameEntity& entity : GetEntities()) {
            const Ref<DamageReceiveComponent> received = entity.damageReceiveComponent();
            for (size_t i = 0; received && i < received->damageDatas.size(); ++i) Show(received->damageDatas[i]);
            if (received) received->damageDatas.clear();
        }
    }

private:
    using Damage = DamageReceiveComponent::Damage;

    /// Notifies the HUD of a hit, and shows effects at the target. Takes a copy of the damage, because the listeners
    /// can change the list of received damage.
    static void Show(Damage damage) {
        const EntityRef source = FindEntity(damage.srcIndex);
        const EntityRef target = FindEntity(damage.desIndex);
        if (!source || !target) return;
        const auto* weapon = source->initialWeaponComponent();
        const bool isPlayersWeapon = source->isLocalPlayer() && weapon && weapon->GetSkinId() == damage.weaponOrSkillId;
        const bool hasAutoAim = OperatorControllerNew::Instance().autoAimDistance != 0;

        const bool isMonsterMode = GameModelId() == PbProtocol::EGameModeType_PVE;
        if (!isMonsterMode) NotifyOfHit(*source, *target, damage);
        else if (source->isLocalPlayer()) ShowDamageNumber(weapon, damage);
        // The crosshair shows that the player has hit something. With auto aim, an effect at the target does (see
        // below).
        if (isPlayersWeapon && !hasAutoAim) RaiseEvent(Quillory_ECS_GamePlay_HitTarget);

        // The listeners of the events above can destroy both actors.
        if (!source || !target || !target->specilContainerComponent()) return;
        if (isPlayersWeapon && hasAutoAim) ShowAutoAimHit(*target);
        const bool isRemotePlayer = !source->isLocalPlayer() && !source->isAI();
        if (isRemotePlayer) ShowRemoteShot(*source, *target, damage);
    }

    /// Raises an event that all hits have, and one only for hits by or on an actor that this client controls.
    static void NotifyOfHit(const GameEntity& source, const GameEntity& target, const Damage& damage) {
        const DamageInfoEvent hit = ToEvent(damage, /*partOrColor=*/damage.part);
        const bool isControlledHere =
            source.HasComponent<LocalControlComponent>() || target.HasComponent<LocalControlComponent>();
        if (isControlledHere) RaiseEvent(Quillory_ECS_UI_DamageInfo, hit);
        RaiseEvent(Quillory_ECS_UI_DamageInfoIgnoreAI, hit);
    }

    /// In the monster mode, the HUD shows the damage as a number, whose colour depends on how high the damage is for
    /// this weapon. There are so many hits that they are published on the event bus for frequent events.
    static void ShowDamageNumber(const InitialWeaponComponent* weapon, const Damage& damage) {
        const int32_t colour =
            PVE2GamePlayConstant::GetDamageTextColor(weapon ? weapon->GetAttackBase() : 0, damage.damage);
        PublishEvent(Quillory_ECS_UI_DamageInfoIgnoreAI, ToEvent(damage, /*partOrColor=*/colour));
    }

    /// `partOrColor` is the field of the same name in `DamageInfoEvent`: the body part or, in the monster mode, the
    /// colour of the damage number.
    static DamageInfoEvent ToEvent(const Damage& damage, int32_t partOrColor) {
        return {.attacker = damage.srcIndex,
                .victim = damage.desIndex,
                .weaponOrSkillId = damage.weaponOrSkillId,
                .damage = damage.damage,
                .partOrColor = partOrColor};
    }

    static void ShowAutoAimHit(const GameEntity& target) {
        SpecilData& effect = target.specilContainerComponent()->AddSpecilData("Prefab/GFX/Game/GFX_AutoAim_Hitpoint");
        // Show at most six of these effects on the same target.
        effect.MaxCount = 6;
        effect.lifeTime = 2;
        if (const auto* transform = target.transformComponent()) {
            effect.forward = transform->GetForward();
            effect.position = transform->GetPosition();
        }
    }

    /// Shows a remote player's shot as a bullet that deals no damage. By design, rockets and laser beams aren't shown.
    static void ShowRemoteShot(GameEntity& source, GameEntity& target, const Damage& damage) {
        // Approximate position of the muzzle: to the right, above and in front of the player's origin.
        constexpr Vector3 kMuzzle{0.15f, 0.4f, 0.8f};
        const Transform* root = source.transformComponent() ? source.transformComponent()->GetRoot() : nullptr;
        const auto* weapon = source.initialWeaponComponent();
        if (damage.damageType != PbProtocol::EDamageType_Shoot || !root || !weapon || !weapon->GetWeaponSkinData())
            return;
        const auto* bullet = Tables().GetBulletInfosDataByID(weapon->GetWeaponSkinData()->bullet_model);
        if (!bullet || bullet->bullet_type == PbProtocol::EBulletType_RPG ||
            bullet->bullet_type == PbProtocol::EBulletType_LASER)
            return;
        // The ID of the weapon isn't a damage type, but this is intended. It doesn't matter, because the bullet deals
        // no damage.
        CreateBullet(*bullet, &source, target,
                     {.shootPos = root->TransformPoint(kMuzzle),
                      .damageType = damage.weaponOrSkillId,
                      .indexNum = 1,
                      .powerRatio = 1});
    }
};

REGISTER_SYSTEM(DamageReceiveSystem)

}  // namespace Quillory
