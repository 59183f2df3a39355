#include "battle/ActorHelpers.h"
#include "battle/BattleWorld.h"
#include "battle/actors/state/ActorDataComponent.h"
#include "battle/actors/state/StateComponent.h"
#include "battle/ai/AIUtilities.h"
#include "battle/ai/nodes/SearchHelpers.h"
#include "protocol/messages/Enums.h"

namespace Quillory {
namespace {
using namespace PbProtocol;
using namespace StringConstant;

/// Base class of conditions that check what the bot sees. A condition looks every `_waitTime` seconds, and returns the
/// last result in between.
class SightCondition : public DefaultConditionV2 {
public:
    FIELDS_AND_BASE(SightCondition, ConditionTask, _searchAngle, _waitTime)

protected:
    using DefaultConditionV2::DefaultConditionV2;

    /// Returns whether the bot sees what the condition checks for.
    virtual bool Look() = 0;

    int32_t _searchAngle = 0;

private:
    bool Check() final {
        if (mThrottle.IsDue(_waitTime, Context())) m_bPrevResult = Look();
        return m_bPrevResult;
    }

    float _waitTime = 0;
    Throttle mThrottle;
    bool m_bPrevResult = false;
};

/// Checks whether the bot sees an enemy, ball or item, and stores it in a blackboard variable.
class CheckIfAnyEnemyInSight final : public SightCondition {
public:
    FIELDS_AND_BASE(CheckIfAnyEnemyInSight, SightCondition, _searchRange, eSearchType, eMethodType)

    CheckIfAnyEnemyInSight() : SightCondition("BTreePre2:CheckIfAnyEnemyInSight") {}

    std::string Info() const override {
        if (eSearchType == SearchType::SceneItem) return "CheckIfAnySceneItemInSight";
        if (eSearchType == SearchType::FootBall) return "CheckIfAnyFootBallInSight";
        if (eSearchType != SearchType::Enemy || !m_Target || !m_Target->actorDataComponent())
            return "CheckIfAnyEnemyInSight";
        return Format("EnemyInSight[{0}]", NameOf(m_Target.Get()));
    }

private:
    void Init() override {
        m_kEnemyEntityGroup = CandidatesFor(*this, eSearchType);
        mSearch.Create(*this);
        if (eSearchType == SearchType::Enemy) targetBB.name = BBNAME_TARGET;
        if (eSearchType == SearchType::FootBall) targetBB.name = BBNAME_FOOTBALL;
        if (eSearchType == SearchType::SceneItem) targetBB.name = BBNAME_FRONTTARGET;
    }

    /// Looks for a random or the nearest enemy, ball or item in front of the bot. Returns whether there is one.
    bool Look() override {
        if (!mSearch.Helper() || !m_kEnemyEntityGroup) return false;
        // `Qualifies` only accepts enemies and items, so a ball can't be picked at random.
        const bool picksRandomly = eMethodType != SearchMethodType::NEAREST && eSearchType != SearchType::FootBall;
        if (picksRandomly) {
            const auto isCandidate = [&](const GameEntity& other) { return Qualifies(other) && Sees(other); };
            Take(PickRandom(*m_kEnemyEntityGroup, isCandidate));
        } else {
            ContinueSearch();
        }
        return static_cast<bool>(m_Target);
    }

    /// Searches for the nearest candidate. The first call starts the search, and a later one takes its result. Until
    /// then, the previous result remains valid.
    void ContinueSearch() {
        if (!mSearch.IsPending()) {
            mSearch.Start(*this, *m_kEnemyEntityGroup, _searchAngle, _searchRange, eSearchType);
        } else if (mSearch.Collect()) {
            // Since the start of the search, the bot may have turned away from the result.
            GameEntity* nearest = mSearch.Helper()->GetNeareastEntity();
            Take(nearest && Sees(*nearest) ? nearest : nullptr);
        }
    }

    bool Sees(const GameEntity& other) const { return IsInSector(other, _searchAngle, _searchRange); }

    /// Returns whether the other entity is an enemy or item of the kind that a random search looks for.
    bool Qualifies(const GameEntity& other) const {
        if (eSearchType == SearchType::Enemy) return CountsAsEnemyOf(*this, other);
        return eSearchType == SearchType::SceneItem && AIUtilities::RowTypeOf(other) == EActorType_SceneItem &&
               !AIUtilities::IsAppearing(other);
    }

    /// Stores the result of the search. If it is null, the blackboard variable keeps the previous result.
    void Take(GameEntity* found) {
        m_Target = found;
        if (found) targetBB.Set(found);
    }

    int32_t _searchRange = 0;
    SearchType eSearchType = SearchType::Enemy;
    SearchMethodType eMethodType = SearchMethodType::NEAREST;

    /// All entities that the search can find. Despite the name, these can also be balls, items or doors.
    const Group<GameEntity>* m_kEnemyEntityGroup = nullptr;
    NearestSearch mSearch;
    ActorParameter targetBB{this, ""};
    EntityRef m_Target;
};

/// Checks whether the bot sees coins, the cowboy hat, or enemies who carry them.
class CheckIfAnySceneItemInSight final : public SightCondition {
public:
    enum class SearchType { GoldCoin, CowBoyHat, GoldCoinOnly, GoldCoinEnemyOnly };

    FIELDS_AND_BASE(CheckIfAnySceneItemInSight, SightCondition, _searchMaxRange, _searchMinRange, _coinNum, eSearchType)

    CheckIfAnySceneItemInSight() : SightCondition("BTreePre2:CheckIfAnySceneItemInSight") {}

    std::string Info() const override {
        if (WantsHat()) return "CheckIfAnyCowBoyHatInSight";
        return WantsItems() ? "CheckIfAnyGoldCoinInSight" : "CheckIfAnyEnemyInSight";
    }

private:
    bool WantsHat() const { return eSearchType == SearchType::CowBoyHat; }
    bool WantsItems() const { return eSearchType != SearchType::GoldCoinEnemyOnly; }

    void Init() override {
        if (WantsItems()) _checkItemActorId = ConfiguredNumber(WantsHat() ? "cowboy_hat_actorid" : "gold_coin_actorid");
    }

    bool Look() override {
        return (WantsItems() && SeesItem()) || (eSearchType != SearchType::GoldCoinOnly && SeesCarrier());
    }

    bool Sees(const GameEntity& other) const {
        return IsInSector(other, _searchAngle, _searchMaxRange) &&
               DistanceTo(other) >= static_cast<float>(_searchMinRange);
    }

    bool SeesItem() const {
        for (const GameEntity& item : ItemsOfBattle().GetEntities()) {
            if (!AIUtilities::IsOfRow(item, _checkItemActorId)) continue;
            if ((WantsHat() || !AIUtilities::IsAppearing(item)) && Sees(item)) return true;
        }
        return false;
    }

    bool SeesCarrier() const {
        for (const GameEntity& other : PlayersOfBattle().GetEntities()) {
            if (!IsLivingEnemy(other)) continue;
            // In the coin modes, the score is the number of coins that a player carries.
            const bool isCarrier =
                WantsHat() ? HasState(other, State::CowBoy) : other.actorDataComponent()->score > _coinNum;
            if (isCarrier && Sees(other)) return true;
        }
        return false;
    }

    int32_t _searchMaxRange = 0, _searchMinRange = 0, _coinNum = 0;
    SearchType eSearchType = SearchType::GoldCoin;

    int32_t _checkItemActorId = 0;
};

/// Checks whether the bot sees an enemy whose camp is ranked higher than `_rankNum`. Rank 1 is the highest.
class CheckIfRankEnemyInSight final : public SightCondition {
public:
    FIELDS_AND_BASE(CheckIfRankEnemyInSight, SightCondition, _searchRange, _rankNum)

    CheckIfRankEnemyInSight() : SightCondition("BTreePre2:CheckIfRankEnemyInSight") {}

private:
    bool Look() override {
        for (const GameEntity& other : PlayersOfBattle().GetEntities()) {
            const bool isLeading = IsLivingEnemy(other) && other.actorDataComponent()->Rank() < _rankNum;
            if (isLeading && IsInSector(other, _searchAngle, _searchRange)) return true;
        }
        return false;
    }

    int32_t _searchRange = 0, _rankNum = 0;
};

/// Checks whether the bot sees the actor that its owner last hit. The first check after the owner has hit a different
/// actor always returns false.
class CheckOwenerTarget final : public DefaultConditionV2 {
public:
    FIELDS_AND_BASE(CheckOwenerTarget, ConditionTask, _searchAngle, _searchRange)

private:
    /// Returns whether the bot sees the actor that its owner last hit.
    bool Check() override {
        const GameEntity* owner = OwnerOf(Bot());
        const int32_t index = owner ? owner->actorDataComponent()->targetIndex : 0;
        const bool hasOwnerTarget = index != 0;
        if (!hasOwnerTarget) {
            lastTargetIndex = 0;
            return false;
        }
        const GameEntity* target = FindEntity(index);
        if (!target) return false;

        // A dead actor is no longer the owner's target, even if it is revived.
        if (HasState(*target, State::Dead)) {
            owner->actorDataComponent()->targetIndex = 0;
            return false;
        }

        // By design, the bot needs one check to notice a new target, and only reacts in the next.
        const bool isNewTarget = index != lastTargetIndex;
        lastTargetIndex = index;
        return !isNewTarget && IsInSector(*target, _searchAngle, _searchRange);
    }

    int32_t _searchAngle = 0, _searchRange = 0;
    /// Index of the last living target of the owner that the condition has found; 0 if the owner has no target.
    int32_t lastTargetIndex = 0;
};

class CheckBeAttack final : public DefaultConditionV2 {
    bool Check() override { return Context().attackIndex != -1; }
};

/// Sets the actor found by a search as the bot's enemy.
class LockEnemyV2 final : public DefaultActionV2 {
public:
    LockEnemyV2() : DefaultActionV2("BTree2:LockEnemy") {}

    std::string Info() const override {
        const GameEntity* target = entity ? targetBB.Get() : nullptr;
        return target && target->actorDataComponent() ? Format("Lock Enemy[{0}]", NameOf(target)) : "LockEnemyV2";
    }

private:
    void Execute() override {
        if (!IsOnFoot() || !targetBB.Get()) return Fail();
        Context().Pursue(targetBB.Get(), NavigationType::Enemy);
        Succeed();
    }

    ActorParameter targetBB{this, BBNAME_TARGET};
};

/// Makes the bot fight the actor that has hit it.
class LockAttackerV2 final : public DefaultActionV2 {
public:
    LockAttackerV2() : DefaultActionV2("BTree2:LockAttacker") {}

    std::string Info() const override {
        const GameEntity* target = entity ? targetBB.Get() : nullptr;
        if (!target || !target->actorDataComponent()) return "LockAttackerV2";
        return Format("Lock Attacker[{0}][{1}]", RemarkOf(*target), NameOf(target));
    }

private:
    /// Makes the bot fight its attacker. If the attacker is dead or invisible, fails, and makes the bot forget both the
    /// attacker and the enemy that it was fighting.
    void Execute() override {
        constexpr int32_t kNobody = -1;
        int32_t& attackerIndex = Context().attackIndex;
        if (!IsOnFoot() || attackerIndex == kNobody) return Fail();
        GameEntity* attacker = FindEntity(attackerIndex);
        const bool isAliveAndVisible = AIUtilities::CheckCurrentTargetState(attacker);
        // Searches for enemies ignore this type of actor, too (see `AIJobHelperCheckEnemy::CountsAsEnemy`).
        const bool canFight = isAliveAndVisible && ActorTypeOf(*attacker) != EActorType_SummonAttack;
        if (!canFight) {
            attacker = nullptr;
            attackerIndex = kNobody;
        }

        targetBB.Set(attacker);
        Context().Pursue(attacker, attacker ? NavigationType::Enemy : NavigationType::None);
        End(attacker != nullptr);
    }

    ActorParameter targetBB{this, BBNAME_TARGET};
};

class ClearNavTarget final : public DefaultActionV2 {
public:
    FIELDS(ClearNavTarget, m_bClearEnemyTarget)

    ClearNavTarget() : DefaultActionV2("BTree2:ClearNavTarget") {}

private:
    void Execute() override {
        if (m_bClearEnemyTarget) Context().target = nullptr;
        Context().NavigateTo(nullptr, NavigationType::None);
        Succeed();
    }

    bool m_bClearEnemyTarget = false;
};

}  // namespace

REGISTER_NODE(CheckIfAnyEnemyInSight)
REGISTER_NODE(CheckIfAnySceneItemInSight)
REGISTER_NODE(CheckIfRankEnemyInSight)
REGISTER_NODE(CheckOwenerTarget)
REGISTER_NODE(CheckBeAttack)
REGISTER_NODE(LockEnemyV2)
REGISTER_NODE(LockAttackerV2)
REGISTER_NODE(ClearNavTarget)

}  // namespace Quillory
