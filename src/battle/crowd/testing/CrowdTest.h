#pragma once

#include <vector>

#include "battle/BattleHelpers.h"
#include "battle/TimeManager.h"
#include "battle/actors/testing/ActorTest.h"
#include "battle/crowd/testing/CrowdTestScene.h"
#include "battle/match/SceneInfoComponent.h"
#include "battle/match/rounds/RoundStartComponent.h"
#include "battle/movement/TransformComponent.h"
#include "engine/time/Time.h"
#include "protocol/messages/TablesGToP.h"

namespace Quillory {

/// Base class for tests of monster crowds. Starts a battle in the monster mode. The scene is `CrowdTestScene`. The
/// local player only has a `TransformComponent`.
class CrowdTest : public ActorTest {
protected:
    CrowdTest() {
        CrowdTestScene::AddTemplates(content);
        actorRows.infos.Add() = CrowdTestScene::GruntRow();
        AddTable(CrowdTestScene::Weapons());
    }

    /// Starts a battle. If another one is running, ends it first.
    void EnterHall(const Vector3& playerPos = {0, 0, -2}) {
        const bool isFirst = !battle;
        Enter(PbProtocol::EGameModeType_PVE);
        if (isFirst) CrowdTestScene::Build();
        GameEntity& player = battle->world().CreateEntity(1);
        player.AddComponent<TransformComponent>()->SetTransform(SceneObject::Create("Player"));
        battle->localPlayer = &player;
        MovePlayer(playerPos);
    }

    void StartRound() {
        GetSceneInfo()->SetSceneStatus(PbProtocol::ESceneStatus_Battle);
        GetSceneComponent<RoundStartComponent>()->SetData(1, TimeManager::GetServerTime(), INT64_MAX / 2, 0);
    }

    void MovePlayer(const Vector3& position) { battle->localPlayer->transformComponent()->SetPosition(position); }
    void Play(float seconds) { Step(static_cast<int>(std::lround(seconds * 15))); }
    static PVE2MonsterDataComponent& Waves() { return *GetSceneComponent<PVE2MonsterDataComponent>(); }

    static std::vector<GameEntity*> Monsters() {
        std::vector<GameEntity*> monsters;
        PVE2MonsterDataComponent::Monsters().GetEntities(monsters);
        return monsters;
    }
};

}  // namespace Quillory
