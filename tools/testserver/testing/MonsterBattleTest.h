#pragma once

#include <vector>

#include "battle/pve/PVE2MonsterDataComponent.h"
#include "testserver/testing/SampleBattleTest.h"

namespace Quillory {

/// Base class for tests of whole battles in the monster mode, in the sample game's cave. `server.options.pveLevel`
/// selects the level.
class MonsterBattleTest : public SampleBattleTest {
public:
    /// Removes all monsters and stops the waves. The round must have started.
    static void RemoveMonsters();

protected:
    /// Prevents the choice of new skills and items, which would pause the battle at each new level.
    MonsterBattleTest() { server.options.offersParts = false; }

    /// Row of ActorInfos for the common monster, which comes in large numbers.
    static constexpr int32_t kGrunt = 6001;

    /// Starts a battle and waits until its round has started. The waves of the level follow.
    [[nodiscard]] bool EnterWaves();
    /// Starts a battle without monsters, and waits until its round has started. The test can then add monsters.
    [[nodiscard]] bool EnterEmptyCave();

    /// Creates a monster as a wave would, and shows it at the position immediately. The monster's physics body is
    /// created in the next step.
    static GameEntity& SpawnMonster(const Vector3& position, int32_t actorTblId = kGrunt);
    /// Creates the given number of monsters, a metre apart, in rings around the centre of the cave.
    static void SpawnCrowd(int count);
    /// Sets whether the player's hero aims and fires automatically. By default, it doesn't.
    static void LetPlayerFire(bool fires = true);
    /// Moves the player, including the visible model, immediately.
    static void PlacePlayer(const Vector3& position);

    static PVE2MonsterDataComponent& Waves();
    /// Returns all monsters, including elites and bosses.
    static std::vector<GameEntity*> Monsters();
};

}  // namespace Quillory
