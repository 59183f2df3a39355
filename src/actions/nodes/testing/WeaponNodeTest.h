#pragma once

#include "actions/nodes/testing/NodeTest.h"
#include "battle/ActorFacts.h"
#include "protocol/messages/TablesAToF.h"

namespace Quillory {

class Camera;

/// Base of the tests of the nodes that fire, throw and strike: a floor at height 0, a camera that looks along z from
/// 1 m above and 3 m behind the origin, and actors who carry one weapon. Change the rows, `Define` trees, then `Enter`.
class WeaponNodeTest : public NodeTest {
protected:
    static constexpr int32_t kSkin = 501;
    /// The bullet of each `EBulletType` is the row 100 + its type.
    static constexpr int32_t BulletOf(PbProtocol::EBulletType type) { return 100 + type; }
    static constexpr const char* kEffect = "Test/Spark";
    static constexpr const char* kModel = "Test/Bullet";

    WeaponNodeTest();

    void Enter();
    /// Looks along z. His weapon has 30 rounds, a range of 50 m and a shot every 0.19 s: every third step.
    GameEntity& AddFighter(int32_t index, Who who, const Vector3& position = {}, int32_t camp = 0);
    /// 10 m wide and high, across the z axis.
    static void AddWall(float z);

    /// The records that have gone to the server, after one more step for those that wait.
    std::vector<PbProtocol::DamageData> TakeHits();
    /// The entities in flight with this component.
    template <class T>
    std::vector<GameEntity*> Flying() const {
        std::vector<GameEntity*> found;
        for (GameEntity& entity : battle->world().GetGroup(Matcher::AllOf<T>()).GetEntities()) {
            if (!entity.HasComponent<DisabledComponent>()) found.push_back(&entity);
        }
        return found;
    }
    static size_t LiveEffects();

    /// Read while the battle runs.
    PbProtocol::WeaponInfosData weaponRow{.tblId = 1, .fire_bullet_count = 1};
    PbProtocol::WeaponSkinData skinRow{.tblId = kSkin, .weaponDataId = 1, .bullet_model = 100};
    PbProtocol::ActorInfosData actorRow{.tblId = 1};
    /// Read by `Enter`.
    PbProtocol::BulletInfos bulletRows;

    Camera* camera = nullptr;
    std::vector<PbProtocol::C2BattleConsumeBulletReq>* reports = nullptr;

private:
    std::vector<PbProtocol::C2BDamageInfoReq>* mDamage = nullptr;
};

}  // namespace Quillory
