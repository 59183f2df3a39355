/*
 * Shared groundwork for AI tree nodes that look for enemies, balls, items or doors.
 * `CandidatesFor` picks the entity group for a search type, and `NearestSearch` hands that group
 * to a job helper whose result is collected in a later call. `Nearest` instead compares candidates
 * directly, one `Offer` at a time. Candidate groups come from the battle world through
 * `BotAccess::World()`.
 */
#include "battle/ai/nodes/SearchHelpers.h"

#include "battle/BattleWorld.h"
#include "battle/actors/state/ActorDataComponent.h"
#include "battle/ai/AIUtilities.h"
#include "protocol/messages/TablesGToP.h"
#include "protocol/profile/TableValues.h"

namespace Quillory {

namespace {

template <class Component>
const Group<GameEntity>& AllWith() {
    return BotAccess::World().GetGroup(Matcher::AllOf<Component>());
}

}  // namespace

// The elapsed time is tested before this tick is added, and a due call resets it to 0. With a
// `waitTime` of 0.5 and ticks of 0.2, successive calls see 0, 0.2, 0.4 and 0.6, so the fourth is
// due.
bool Throttle::IsDue(float waitTime, const AIContextComponent& context) {
    const bool due = !(m_fRunTime < waitTime);
    m_fRunTime = due ? 0 : m_fRunTime + context.sinceTick;
    return due;
}

void NearestSearch::Start(const BotAccess& bot, const Group<GameEntity>& group, float angle, float range,
                          SearchType type) {
    // Without a helper the wait flag stays false, so `Collect` never reports a result.
    if (!m_kJobHelper) return;
    m_bWaitJob = true;
    m_kJobHelper->FillJobData(group, bot.entity->Index());
    m_kJobHelper->CreateFindEnemyJob(bot.Actor().Camp, bot.Forward(), bot.Position(), angle, range, type);
}

bool NearestSearch::Collect() {
    if (!m_bWaitJob || !m_kJobHelper || !m_kJobHelper->CheckComplete()) return false;
    m_bWaitJob = false;
    return true;
}

void Nearest::Offer(GameEntity& candidate) {
    const float distance = mBot.DistanceTo(candidate);
    // Written as a negated less-than so that a NaN distance is rejected too.
    if (!(distance < mDistance)) return;
    mDistance = distance;
    mFound = &candidate;
}

const Group<GameEntity>* CandidatesFor(const BotAccess& bot, SearchType type) {
    switch (type) {
        case SearchType::Enemy:
            if (const auto matcher = AIUtilities::GetEnemyMatcherForAI(bot.player.Get()))
                return &BotAccess::World().GetGroup(*matcher);
            Debug::LogError("Can't Get Matcher for Group!!!!AI will Freeze!!!!");
            break;
        case SearchType::FootBall: return &AllWith<FootBallComponent>();
        case SearchType::SceneItem: return &ItemsOfBattle();
        case SearchType::Door: return &AllWith<TagDoorTypeComponent>();
        case SearchType::Weapon: break;
    }
    return nullptr;
}

const Group<GameEntity>& PlayersOfBattle() {
    return AllWith<ChangeSkinComponent>();
}

const Group<GameEntity>& ItemsOfBattle() {
    return AllWith<TagSceneItemTypeComponent>();
}

bool HasActorRow(const GameEntity& actor) {
    return actor.actorDataComponent() && actor.actorDataComponent()->profileData;
}

bool CountsAsEnemyOf(const BotAccess& bot, const GameEntity& other) {
    // `HasActorRow` must come before the camp comparison, which dereferences the actor data of
    // `other`.
    return bot.IsOther(other) && HasActorRow(other) &&
           AIJobHelperCheckEnemy::CountsAsEnemy(bot.Actor().Camp, other.actorDataComponent()->Camp,
                                                AIUtilities::RowTypeOf(other), other.CanbeHurt(),
                                                AIUtilities::StateOf(other));
}

GameEntity* OwnerOf(const GameEntity& bot) {
    GameEntity* owner = FindEntity(bot.ownIndex());
    return owner && owner->actorDataComponent() ? owner : nullptr;
}

int32_t ConfiguredNumber(std::string_view name) {
    const auto* row = Tables().GetGameConfigDataByName(name);
    return row ? row->valueInt : 0;
}

}  // namespace Quillory
