#include "actions/nodes/testing/WeaponNodeTest.h"

#include "battle/BattleWorld.h"
#include "battle/GameLayers.h"
#include "battle/GameValues.h"
#include "battle/actors/state/ActorDataComponent.h"
#include "battle/effects/EffectLevelManager.h"
#include "battle/match/SceneComponent.h"
#include "battle/movement/RigibodyComponent.h"
#include "battle/movement/TransformComponent.h"
#include "battle/weapons/InitialWeaponComponent.h"
#include "battle/weapons/WeaponComponent.h"
#include "battle/weapons/WeaponContinueHitComponent.h"
#include "battle/weapons/WeaponReloadComponent.h"
#include "battle/weapons/camera/CameraHelper.h"
#include "battle/weapons/grenades/Parabola.h"
#include "engine/application/Screen.h"
#include "engine/physics/Collider.h"
#include "engine/render/Camera.h"

namespace Quillory {

using namespace PbProtocol;

namespace {

void AddScenery(const Vector3& centre, const Vector3& size) {
    SceneObject& block = SceneObject::Create("Scenery");
    block.SetLayer(BattleLayers()._groundLayer);
    block.AddComponent<BoxCollider>().SetBox(centre, size);
}

}  // namespace

WeaponNodeTest::WeaponNodeTest() {
    actorRow.actor_type = EActorType_Role;
    for (int32_t type = EBulletType_RAY; type <= EBulletType_BOWLING; ++type) {
        // Bullets without a speed stay where they are created. They are too small to hit anybody.
        bulletRows.infos.Add({.tblId = 100 + type,
                              .model_path = kModel,
                              .bullet_type = type,
                              .bullet_radius = 0.01f,
                              .bullet_exist_time = 100,
                              .hit_decal = kEffect});
    }
    EffectType always{.infos = {{.tblId = 1}}};
    always.infos[0].lowQuality.Make().values = {1, 1, 1000, 0};
    AddTable(always);
    AddTable(EffectLevel{.infos = {{.tblId = 1, .effectName = kEffect, .typeId = 1}}});
    content.Bundle("weapons.vessand")
        .Add(kModel, "template", R"({"name": "Bullet"})")
        .Add(kEffect, "template", R"({"name": "Spark", "components": [{"class": "EffectCtrl"}]})");
}

void WeaponNodeTest::Enter() {
    AddTable(bulletRows);
    Screen::SetSize(1920, 1080);
    BattleValues().ScreenCenter = {960, 540};
    SceneObject& eye = SceneObject::Create("Camera");
    eye.SetTag(Camera::kMainTag);
    eye.GetTransform().SetPosition({0, 1, -3});
    camera = &eye.AddComponent<Camera>();
    auto& cameraHelper = eye.AddComponent<CameraHelper>();
    cameraHelper.cameraAngle = 0;
    cameraHelper.cameraOffset = {0, 1, 0};
    SceneObject::Create("ParabolaNode").AddComponent<Parabola>();

    Begin();
    Manager::RegisterManager<EffectLevelManager>("effects");
    Manager::Init("effects");
    GetSceneComponent<SceneComponent>()->initFov = camera->fieldOfView = 60;
    AddScenery({0, -0.5f, 0}, {200, 1, 200});
    mDamage = &Listen<C2BDamageInfoReq>(MSGID_C2BATTLE_DAMAGEINFO_REQ);
    reports = &Listen<C2BattleConsumeBulletReq>(MSGID_C2BATTLE_CONSUMEBULLET_REQ);
    // At first, the weapons are on cooldown, as if they had fired at time 0. Wait until they can fire.
    Step(20);
}

GameEntity& WeaponNodeTest::AddFighter(int32_t index, ActorKind who, const Vector3& position, int32_t camp) {
    GameEntity& actor = AddActor(index, who, position);
    SceneObject& model = actor.transformComponent()->GetRoot()->Object();
    for (const auto& [name, position] :
         {std::pair{"Middle", Vector3{0, 1, 0}}, {"ThrowNode", {0, 1.5f, 0}}, {"ShootMuzzleNode", {0, 1, 0.7f}}}) {
        SceneObject::Create(name, &model.GetTransform()).GetTransform().SetLocalPosition(position);
    }
    actor.transformComponent()->SetTransform(model);

    ActorDataComponent& data = *actor.actorDataComponent();
    data.profileData = &actorRow;
    if (camp != 0) data.Camp = camp;
    data.UpdateNowProperty(PROPERTY_DATA_TYPE_SHOOT_RANGE, 500'000);
    InitialWeaponComponent& loadout = *actor.initialWeaponComponent();
    loadout.skinId = kSkin;
    loadout.weaponInfosData = &weaponRow;
    loadout.weaponSkinData = &skinRow;
    WeaponComponent& weapon = *actor.weaponComponent();
    weapon.fireRate = 0.19f;
    weapon.magazine = 30;
    weapon.shootPos = position + Vector3::Up();
    actor.AddComponent<WeaponContinueHitComponent>();
    actor.AddComponent<WeaponReloadComponent>()->SetWeaponFlagDatas(loadout.GetFlag(), kSkin, 30, true, 0);
    return actor;
}

void WeaponNodeTest::AddWall(float z) {
    AddScenery({0, 5, z + 0.5f}, {10, 10, 1});
}

std::vector<DamageData> WeaponNodeTest::TakeHits() {
    Step();
    std::vector<DamageData> hits;
    for (const auto& request : std::exchange(*mDamage, {})) {
        for (const DamageData& hit : request.damageList) hits.push_back(hit);
    }
    return hits;
}

size_t WeaponNodeTest::LiveEffects() {
    return EffectLevelManager::sharedInstance()->LiveCount(kEffect);
}

}  // namespace Quillory
