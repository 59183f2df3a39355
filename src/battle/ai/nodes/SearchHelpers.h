#pragma once

#include "battle/ai/AIJobHelperCheckEnemy.h"
#include "battle/ai/nodes/BotTask.h"
#include "engine/math/Random.h"

namespace Quillory {

using SearchType = AIJobHelperCheckEnemy::SearchType;

enum class SearchMethodType { NEAREST = 1, RANDOM = 2 };

/// Limits how often a tree node does expensive work. Call `IsDue` in every tick. Ticks without a call don't count
/// towards the waiting time.
class Throttle {
public:
    bool IsDue(float waitTime, const AIContextComponent& context);

private:
    float m_fRunTime = 0;
};

/// A search for the nearest entity. A node starts it in one tick and reads the result in a later one.
class NearestSearch {
public:
    void Create(const BotAccess& bot) { m_kJobHelper = bot.CreateJobHelper(); }
    AIJobHelperCheckEnemy* Helper() const { return m_kJobHelper.Get(); }
    bool IsPending() const { return m_bWaitJob; }

    void Start(const BotAccess& bot, const Group<GameEntity>& group, float angle, float range, SearchType type);
    /// Returns true once after each search, when its result is ready.
    bool Collect();

private:
    Ref<AIJobHelperCheckEnemy> m_kJobHelper;
    bool m_bWaitJob = false;
};

/// Remembers the nearest of the candidates passed to `Offer`. If several are equally near, keeps the first.
class Nearest {
public:
    explicit Nearest(const BotAccess& bot) : mBot(bot) {}

    void Offer(GameEntity& candidate);
    GameEntity* Found() const { return mFound; }

private:
    const BotAccess& mBot;
    GameEntity* mFound = nullptr;
    float mDistance = INFINITY;
};

/// Returns a random candidate that passes the test, or null if none does. All passing candidates are equally likely.
template <class Test>
GameEntity* PickRandom(const Group<GameEntity>& group, Test&& test) {
    int32_t count = 0;
    for (const GameEntity& candidate : group.GetEntities()) count += test(candidate) ? 1 : 0;
    if (count == 0) return nullptr;
    int32_t drawn = Random::Range(0, count);
    for (GameEntity& candidate : group.GetEntities()) {
        if (test(candidate) && drawn-- == 0) return &candidate;
    }
    return nullptr;
}

/// Returns the candidates for a search of this type. Null for `SearchType::Weapon`, which isn't supported here.
const Group<GameEntity>* CandidatesFor(const BotAccess& bot, SearchType type);
const Group<GameEntity>& PlayersOfBattle();
const Group<GameEntity>& ItemsOfBattle();

bool HasActorRow(const GameEntity& actor);
/// Returns whether the bot treats the other actor as an enemy. Uses `AIJobHelperCheckEnemy::CountsAsEnemy`.
bool CountsAsEnemyOf(const BotAccess& bot, const GameEntity& other);
/// Returns the actor that summoned the bot. Null if there is none.
GameEntity* OwnerOf(const GameEntity& bot);
/// Returns the number with this name in the table GameConfig; 0 if there is none.
int32_t ConfiguredNumber(std::string_view name);

}  // namespace Quillory
