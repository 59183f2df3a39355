#pragma once

#include <vector>

#include "battle/pve/PVE2MonsterDataComponent.h"
#include "testserver/testing/SampleBattleTest.h"

namespace Quillory {

/// Base of tests of whole battles of the monster mode, in the sample's cave. `server.options.pveLevel` is the level.
class MonsterBattleTest : public SampleBattleTest {
public:
    /// Once its round has started; no more waves come.
    static void EmptyCave();

protected:
    /// Without offers, which would hold the battle.
    MonsterBattleTest() { server.options.offersParts = false; }

    /// The actor row of the crowd.
    static constexpr int32_t kGrunt = 6001;

    /// On until the round runs, with the waves of the level.
    [[nodiscard]] bool EnterWaves();
    /// The same without waves: the test brings the monsters.
    [[nodiscard]] bool EnterEmptyCave();

    /// A monster of the crowd, made as a wave makes it and shown there at once. Its body comes with the next step.
    static GameEntity& SpawnMonster(const Vector3& position, int32_t actorTblId = kGrunt);
    /// So many, a metre apart, in rings around the cave's centre.
    static void SpawnCrowd(int count);
    /// He aims and fires by himself, but only once a test lets him.
    static void LetPlayerFire(bool fires = true);
    /// Logic and model, at once.
    static void PlacePlayer(const Vector3& position);

    static PVE2MonsterDataComponent& Waves();
    /// Elites and bosses too.
    static std::vector<GameEntity*> Monsters();
};

}  // namespace Quillory
