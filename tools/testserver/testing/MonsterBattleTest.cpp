#include "testserver/testing/MonsterBattleTest.h"

#include "battle/BattleWorld.h"
#include "battle/PVE2GamePlayConstant.h"
#include "battle/TimeManager.h"
#include "battle/actors/model/RenderTransformComponent.h"
#include "battle/crowd/spawn/SpawnGroup.h"
#include "battle/match/rounds/RoundStartComponent.h"
#include "battle/movement/TransformComponent.h"
#include "battle/weapons/WeaponComponent.h"
#include "core/managers/Manager.h"
#include "engine/math/Numbers.h"
#include "ui/framework/windows/UIManager.h"
#include "ui/framework/windows/Window.h"

namespace Quillory {

bool MonsterBattleTest::EnterWaves() {
    const bool runs = EnterBattle("monsters") &&
                      PlayUntil([] { return GetSceneComponent<RoundStartComponent>()->GetStartTime() != 0; });
    if (!runs) return false;
    // If the level has unlocked new skills, a window about them is open and has paused the server. Close the window.
    if (const Window* unlock = Manager::Get<UIManager>()->GetWindow("IngamePVESkillUnlockWindow");
        unlock && unlock->IsLogicShow()) {
        Manager::Get<UIManager>()->HideWindow(unlock->GetName(), false);
        TimeManager::PauseFightGameClient(true);
        TimeManager::PauseFightGame(false);
    }
    LetPlayerFire(false);
    return true;
}

bool MonsterBattleTest::EnterEmptyCave() {
    if (!EnterWaves()) return false;
    RemoveMonsters();
    return true;
}

void MonsterBattleTest::RemoveMonsters() {
    Waves().PauseMonsterSpawn();
    Waves().ClearCreationQueue();
    for (GameEntity* monster : Monsters()) monster->Destroy();
}

GameEntity& MonsterBattleTest::SpawnMonster(const Vector3& position, int32_t actorTblId) {
    GameEntity& monster = need(Waves()._createMonsterEntity({.actorTblId = actorTblId,
                                                             .entityIndex = PVE2GamePlayConstant::GetLocalEntityIndex(),
                                                             .level = 1,
                                                             .exp = 1,
                                                             .dropProbablity = 100}),
                               "monster");
    ShowMonsterAt(monster, position);
    return monster;
}

void MonsterBattleTest::SpawnCrowd(int count) {
    float angle = 0;
    for (int i = 0; i < count; ++i) {
        const float radius = 20 - angle / kPi;
        SpawnMonster(Vector3{std::sin(angle), 0, std::cos(angle)} * radius);
        angle += 1.2f / radius;
    }
}

void MonsterBattleTest::LetPlayerFire(bool fires) {
    LocalPlayer().weaponComponent()->enable = fires;
}

void MonsterBattleTest::PlacePlayer(const Vector3& position) {
    LocalPlayer().transformComponent()->SetPosition(position);
    LocalPlayer().renderTransformComponent()->SetPosition(position);
}

PVE2MonsterDataComponent& MonsterBattleTest::Waves() {
    return need(GetSceneComponent<PVE2MonsterDataComponent>(), "waves");
}

std::vector<GameEntity*> MonsterBattleTest::Monsters() {
    std::vector<GameEntity*> monsters;
    PVE2MonsterDataComponent::Monsters().GetEntities(monsters);
    return monsters;
}

}  // namespace Quillory
