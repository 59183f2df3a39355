#pragma once

#include "battle/ai/AIJobHelperCheckEnemy.h"
#include "battle/ai/nodes/BotTask.h"
#include "engine/math/Random.h"

namespace Quillory {

using SearchType = AIJobHelperCheckEnemy::SearchType;

enum class SearchMethodType { NEAREST = 1, RANDOM = 2 };

/// Spaces the real work of a node out. It counts only the ticks in which it is asked.
class Pace {
public:
    bool IsDue(float waitTime, const AIContextComponent& mind);

private:
    float m_fRunTime = 0;
};

/// A search for the nearest that a node starts in one tick and reads in a later one.
class NearestSearch {
public:
    void Create(const BotOfNode& bot) { m_kJobHelper = bot.CreateJobHelper(); }
    AIJobHelperCheckEnemy* Helper() const { return m_kJobHelper.Get(); }
    bool IsPending() const { return m_bWaitJob; }

    void Start(const BotOfNode& bot, const Group<GameEntity>& group, float angle, float range, SearchType type);
    /// Whether the helper has its result; true once for each search.
    bool Collect();

private:
    Ref<AIJobHelperCheckEnemy> m_kJobHelper;
    bool m_bWaitJob = false;
};

/// Keeps the nearest of those that it is offered; of two equally near the first.
class Nearest {
public:
    explicit Nearest(const BotOfNode& bot) : mBot(bot) {}

    void Offer(GameEntity& candidate);
    GameEntity* Found() const { return mFound; }

private:
    const BotOfNode& mBot;
    GameEntity* mFound = nullptr;
    float mDistance = INFINITY;
};

/// Draws one of those that pass the test, each with the same chance; none when nobody does.
template <class Test>
GameEntity* DrawFrom(const Group<GameEntity>& group, Test&& test) {
    int32_t count = 0;
    for (const GameEntity& candidate : group.GetEntities()) count += test(candidate) ? 1 : 0;
    if (count == 0) return nullptr;
    int32_t drawn = Random::Range(0, count);
    for (GameEntity& candidate : group.GetEntities()) {
        if (test(candidate) && drawn-- == 0) return &candidate;
    }
    return nullptr;
}

/// The group in which a search of this type looks; none for weapons.
const Group<GameEntity>* CandidatesFor(const BotOfNode& bot, SearchType type);
const Group<GameEntity>& PlayersOfBattle();
const Group<GameEntity>& ItemsOfBattle();

bool HasActorRow(const GameEntity& actor);
/// Whether the bot takes the other for an enemy, by the test of the search job; for an actor with a row.
bool CountsAsEnemyOf(const BotOfNode& bot, const GameEntity& other);
/// The actor who summoned the bot.
GameEntity* OwnerOf(const GameEntity& bot);
/// The number in a row of the game config; 0 without that row.
int32_t ConfiguredNumber(std::string_view name);

}  // namespace Quillory
