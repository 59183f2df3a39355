#pragma once

#include "actions/nodes/testing/NodeTest.h"
#include "battle/ActorHelpers.h"
#include "protocol/messages/TablesAToF.h"

namespace Quillory {

class Camera;

/// Base class for tests of action nodes that shoot, throw or strike. Provides a floor at height 0, a camera 1 m above
/// and 3 m behind the origin that looks along z, and actors with a weapon. First change the rows of the config tables
/// (such as `weaponRow`) and define actions with `Define`, then call `Enter`.
class WeaponNodeTest : public NodeTest {
protected:
    static constexpr int32_t kSkin = 501;
    /// Returns the ID of the bullet with this type. There is one bullet for each `EBulletType`.
    static constexpr int32_t BulletOf(PbProtocol::EBulletType type) { return 100 + type; }
    static constexpr const char* kEffect = "Test/Spark";
    static constexpr const char* kModel = "Test/Bullet";

    WeaponNodeTest();

    void Enter();
    /// Adds an actor that looks along z. Its weapon has 30 rounds and a range of 50 m, and can fire every 0.19 s, that
    /// is, in every third step.
    GameEntity& AddFighter(int32_t index, ActorKind who, const Vector3& position = {}, int32_t camp = 0);
    /// Adds a wall across the z axis, 10 m wide and high.
    static void AddWall(float z);

    /// Runs a step, which sends pending hits. Returns all hits that the server has received since the last call.
    std::vector<PbProtocol::DamageData> TakeHits();
    /// Returns the active entities with the component `T`, such as flying bullets.
    template <class T>
    std::vector<GameEntity*> ActiveEntities() const {
        std::vector<GameEntity*> found;
        for (GameEntity& entity : battle->world().GetGroup(Matcher::AllOf<T>()).GetEntities()) {
            if (!entity.HasComponent<DisabledComponent>()) found.push_back(&entity);
        }
        return found;
    }
    static size_t LiveEffects();

    /// Table rows that tests can change even during the battle.
    PbProtocol::WeaponInfosData weaponRow{.tblId = 1, .fire_bullet_count = 1};
    PbProtocol::WeaponSkinData skinRow{.tblId = kSkin, .weaponDataId = 1, .bullet_model = 100};
    PbProtocol::ActorInfosData actorRow{.tblId = 1};
    /// Change these before calling `Enter`, which copies them.
    PbProtocol::BulletInfos bulletRows;

    Camera* camera = nullptr;
    std::vector<PbProtocol::C2BattleConsumeBulletReq>* reports = nullptr;

private:
    std::vector<PbProtocol::C2BDamageInfoReq>* mDamage = nullptr;
};

}  // namespace Quillory
