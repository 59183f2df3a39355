#include "battle/ActorHelpers.h"
#include "battle/BattleWorld.h"
#include "battle/actors/state/ActorDataComponent.h"
#include "battle/actors/state/StateComponent.h"
#include "battle/ai/AIUtilities.h"
#include "battle/ai/nodes/SearchHelpers.h"
#include "battle/match/football/FootBallComponent.h"
#include "battle/movement/TransformComponent.h"
#include "protocol/messages/Enums.h"

namespace Quillory {
namespace {
using namespace PbProtocol;
using namespace StringConstant;

/// Base class of searches in the sector in front of the bot. The result is stored in a blackboard variable.
class FanSearch : public DefaultActionV2 {
public:
    FIELDS(FanSearch, _searchAngle, _searchRange)

protected:
    FanSearch(const char* profiler, std::string_view variable) : DefaultActionV2(profiler), targetBB(this, variable) {}

    bool Sees(const GameEntity& other) const { return IsInSector(other, _searchAngle, _searchRange); }

    int32_t _searchAngle = 0, _searchRange = 0;
    ActorParameter targetBB;
};

/// Base class of searches that run on a worker thread, at most once every `_waitTime` seconds.
class TimedSearch : public FanSearch {
public:
    FIELDS_AND_BASE(TimedSearch, FanSearch, _waitTime)

protected:
    explicit TimedSearch(const char* profiler) : FanSearch(profiler, BBNAME_TARGET) {}

    /// If the next search isn't due yet, ends the node with the previous result and returns true. Doesn't check whether
    /// that result is still valid.
    bool EndIfNotDue() {
        if (mThrottle.IsDue(_waitTime, Context())) return false;
        End(targetBB.Get() != nullptr);
        return true;
    }

    void StepSearch(SearchType type) {
        if (!mSearch.IsPending()) mSearch.Start(*this, *mGroup, _searchAngle, _searchRange, type);
        else if (mSearch.Collect()) targetBB.Set(mSearch.Helper()->GetNeareastEntity());
    }

    /// Ends the node. Succeeds if the search has found an actor that isn't in any of the states in `lost`.
    void EndWithResult(State lost) {
        const GameEntity* found = targetBB.Get();
        const bool isLost = found && HasState(*found, lost);
        if (isLost) targetBB.Set(nullptr);
        End(found && !isLost && found->stateComponent());
    }

    float _waitTime = 0;
    Throttle mThrottle;
    NearestSearch mSearch;
    const Group<GameEntity>* mGroup = nullptr;
};

/// Keeps the bot's current enemy, or searches for a new one.
class SearchEnemyV2 final : public TimedSearch {
public:
    FIELDS_AND_BASE(SearchEnemyV2, TimedSearch, eType, bCheckTempTarget, searchType)

    SearchEnemyV2() : TimedSearch("BTreePre2:SearchEnemy") {}

    std::string Info() const override {
        if (!entity || Status() == NodeStatus::Resting) return "SearchEnemyV2";
        const GameEntity* found = targetBB.Get();
        if (!found || !found->actorDataComponent()) return "SearchEnemy{NULL}";
        return Format("SearchEnemy[{0}][{1}]", bCheckTempTarget ? "次级" : "主要", NameOf(found));
    }

private:
    void Init() override {
        if (bCheckTempTarget) targetBB.name = BBNAME_TEMP_ENEMYTARGET;
        if (eType == SearchMethodType::NEAREST) mSearch.Create(*this);
        mGroup = CandidatesFor(*this, searchType);
    }

    void Execute() override {
        if (!mGroup) return End(false);
        if (!bCheckTempTarget && AIUtilities::CheckCurrentTargetState(Context().target.Get())) {
            targetBB.Set(Context().target);
            return End(true);
        }
        if (searchType == SearchType::FootBall || searchType == SearchType::Door) return TakeFirst();
        if (eType != SearchMethodType::NEAREST) {
            PickRandomEnemy();
        } else {
            if (!mSearch.Helper() || EndIfNotDue()) return;
            StepSearch(searchType);
        }
        EndWithResult(State::Dead | State::Invisible);
    }

    void TakeFirst() {
        for (GameEntity& first : mGroup->GetEntities()) {
            targetBB.Set(&first);
            return End(true);
        }
        End(false);
    }

    void PickRandomEnemy() {
        const auto isSeen = [&](const GameEntity& other) {
            return CountsAsEnemyOf(*this, other) && !HasState(other, State::Invisible);
        };
        if (GameEntity* drawn = PickRandom(*mGroup, isSeen)) targetBB.Set(drawn);
    }

    SearchMethodType eType = SearchMethodType::NEAREST;
    bool bCheckTempTarget = false;
    SearchType searchType = SearchType::Enemy;
};

/// Makes a summoned bot attack the actor that its owner last hit. If there is none, searches for an enemy.
class SearchOwenerTarget final : public TimedSearch {
public:
    SearchOwenerTarget() : TimedSearch("BTree1:SearchOwenerTarget") {}
    FIELDS_AND_BASE(SearchOwenerTarget, TimedSearch)

    std::string Info() const override {
        if (!entity) return "SearchOwenerTarget";
        return targetBB.Get() ? "SearchOwenerTarget " + NameOf(targetBB.Get()) : "SearchOwenerTarget{NULL}";
    }

private:
    void Init() override {
        mSearch.Create(*this);
        mGroup = CandidatesFor(*this, SearchType::Enemy);
    }

    void Execute() override {
        if (EndIfNotDue()) return;
        if (GameEntity* target = TargetOfOwner()) {
            targetBB.Set(target);
            Context().Pursue(target, NavigationType::Enemy);
            return End(true);
        }
        if (!mGroup) return End(false);
        StepSearch(SearchType::Enemy);
        EndWithResult(State::Dead);
    }

    GameEntity* TargetOfOwner() const {
        const GameEntity* owner = OwnerOf(Bot());
        const int32_t index = owner ? owner->actorDataComponent()->targetIndex : 0;
        GameEntity* target = index != 0 ? FindEntity(index) : nullptr;
        const bool isAlive = target && target->stateComponent() && !HasState(*target, State::Dead);
        return isAlive && Sees(*target) ? target : nullptr;
    }
};

/// Base class of searches for the objective of a game mode, such as a ball. For debugging, `Info` returns whether the
/// search has failed.
class ObjectiveSearch : public FanSearch {
public:
    FIELDS_AND_BASE(ObjectiveSearch, FanSearch)

    std::string Info() const override { return entity ? Format("code: {0}", code) : std::string(mCaption); }

protected:
    ObjectiveSearch(const char* profiler, const char* caption, std::string_view variable)
        : FanSearch(profiler, variable), mCaption(caption) {}

    void Fail() {
        code = 2;
        End(false);
    }

    void EndPursuing(GameEntity* found, NavigationType type) {
        if (!found) return Fail();
        targetBB.Set(found);
        Context().Pursue(found, type);
        End(true);
    }

    int32_t code = 1;

private:
    const char* mCaption;
};

/// Searches for the nearest enemy whose camp is ranked higher than `_rankNum`. Rank 1 is the highest.
class SearchRankEnemyV2 final : public ObjectiveSearch {
public:
    FIELDS_AND_BASE(SearchRankEnemyV2, ObjectiveSearch, _rankNum)

    SearchRankEnemyV2() : ObjectiveSearch("BTree2:SearchRankEnemy", "SearchRankEnemy", BBNAME_FRONTTARGET) {}

private:
    void Execute() override {
        Nearest nearest(*this);
        for (GameEntity& other : PlayersOfBattle().GetEntities()) {
            if (!IsLivingEnemy(other) || HasState(other, State::Invisible)) continue;
            if (other.actorDataComponent()->Rank() < _rankNum && Sees(other)) nearest.Offer(other);
        }
        code = 1;
        EndPursuing(nearest.Found(), NavigationType::Enemy);
    }

    int32_t _rankNum = 0;
};

/// Searches for a free ball on the whole map. If there is none, searches for an enemy who has the ball.
class SearchFootBallV2 final : public ObjectiveSearch {
public:
    FIELDS_AND_BASE(SearchFootBallV2, ObjectiveSearch)

    SearchFootBallV2() : ObjectiveSearch("BTree2:SearchFootBall", "SearchFootBall", BBNAME_FOOTBALL) {}

private:
    void Execute() override {
        GameEntity* found = Find();
        if (!found) return Fail();
        targetBB.Set(found);
        Context().target = found;
        if (Context().navigationType == NavigationType::None) Context().NavigateTo(found, NavigationType::FootBall);
        End(true);
    }

    GameEntity* Find() const {
        Nearest nearest(*this);
        for (GameEntity& other : World().GetEntities()) {
            if (!IsOther(other)) continue;
            if (other.footballComponent() && other.footballComponent()->curPlayerIndex == 0) return &other;
            if (!IsEnemyCarrier(other)) continue;
            if (Context().navigationType == NavigationType::FootBall && Context().navigateTarget.Get() == &other)
                return &other;
            if (Sees(other)) nearest.Offer(other);
        }
        return nearest.Found();
    }

    bool IsEnemyCarrier(const GameEntity& other) const {
        const int32_t type = AIUtilities::RowTypeOf(other);
        return HasState(other, State::FootBall) && IsLivingEnemy(other) && type != EActorType_EnergyChest &&
               type != EActorType_SummonAttack;
    }
};

/// Searches for the cowboy hat on the ground, or for the enemy who is wearing it.
class SearchCowboyHatV2 final : public ObjectiveSearch {
public:
    FIELDS_AND_BASE(SearchCowboyHatV2, ObjectiveSearch)

    SearchCowboyHatV2() : ObjectiveSearch("BTree2:SearchCowboyHat", "SearchCowboyHat", BBNAME_FRONTTARGET) {}

private:
    void Init() override { _cowboyHatActorId = ConfiguredNumber("cowboy_hat_actorid"); }

    void Execute() override {
        if (IsOnFoot()) EndPursuing(Find(), NavigationType::CowboyHat);
        else End(false);
    }

    GameEntity* Find() const {
        Nearest nearest(*this);
        for (GameEntity& other : World().GetEntities()) {
            if (!IsOther(other) || !other.stateComponent() || !other.transformComponent()) continue;
            if (AIUtilities::IsOfRow(other, _cowboyHatActorId)) return &other;
            if (HasState(other, State::CowBoy) && IsLivingEnemy(other) && Sees(other)) nearest.Offer(other);
        }
        return nearest.Found();
    }

    int32_t _cowboyHatActorId = 0;
};

/// Searches for coins, and for enemies who carry more than `_coinNum` of them.
class SearchGoldCoinV2 final : public ObjectiveSearch {
public:
    enum class SearchMethod { GoldCoinFirst, EnemyFirst, All, ColdCoinOnly, EnemyOnly };

    FIELDS_AND_BASE(SearchGoldCoinV2, ObjectiveSearch, eMethodType, _coinNum)

    SearchGoldCoinV2() : ObjectiveSearch("BTree2:SearchGoldCoin", "SearchGoldCoin", BBNAME_TARGET) {}

private:
    void Init() override { _goldCoinActorId = ConfiguredNumber("gold_coin_actorid"); }

    void Execute() override {
        using enum SearchMethod;
        Nearest nearest(*this);
        if (eMethodType == EnemyFirst || eMethodType == EnemyOnly) {
            OfferCarriers(nearest);
            if (eMethodType == EnemyFirst && !nearest.Found()) OfferCoins(nearest);
        } else {
            OfferCoins(nearest);
            if (eMethodType == All || (eMethodType == GoldCoinFirst && !nearest.Found())) OfferCarriers(nearest);
        }
        EndPursuing(nearest.Found(), NavigationType::GoldCoin);
    }

    void OfferCoins(Nearest& nearest) const {
        for (GameEntity& item : ItemsOfBattle().GetEntities()) {
            const bool isCoin = IsOther(item) && AIUtilities::IsOfRow(item, _goldCoinActorId);
            if (isCoin && !AIUtilities::IsAppearing(item) && Sees(item)) nearest.Offer(item);
        }
    }

    void OfferCarriers(Nearest& nearest) const {
        for (GameEntity& other : PlayersOfBattle().GetEntities()) {
            if (IsLivingEnemy(other) && other.actorDataComponent()->score > _coinNum && Sees(other))
                nearest.Offer(other);
        }
    }

    SearchMethod eMethodType = SearchMethod::All;
    int32_t _coinNum = 0;
    int32_t _goldCoinActorId = 0;
};

}  // namespace

REGISTER_NODE(SearchEnemyV2)
REGISTER_NODE(SearchOwenerTarget)
REGISTER_NODE(SearchRankEnemyV2)
REGISTER_NODE(SearchFootBallV2)
REGISTER_NODE(SearchCowboyHatV2)
REGISTER_NODE(SearchGoldCoinV2)

}  // namespace Quillory
