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

    /// Returns whether `_waitTime` has passed since the last search. Must be called once per tick.
    bool IsSearchDue() { return mThrottle.IsDue(_waitTime, Context()); }

    /// Searches for the nearest candidate, and stores it in `targetBB`. This takes several ticks, and this function has
    /// to be called in each of them. Until the search has finished, `targetBB` contains the previous result.
    void ContinueSearch(SearchType type) {
        if (!mSearch.IsPending()) mSearch.Start(*this, *mCandidates, _searchAngle, _searchRange, type);
        else if (mSearch.Collect()) targetBB.Set(mSearch.Helper()->GetNeareastEntity());
    }

    /// Clears `targetBB` if its actor is in one of the given states.
    void ForgetTargetIf(State states) {
        const GameEntity* target = targetBB.Get();
        if (target && HasState(*target, states)) targetBB.Set(nullptr);
    }

    /// Returns whether `targetBB` contains an actor. An entity without a `StateComponent` doesn't count.
    bool HasTargetActor() const {
        const GameEntity* target = targetBB.Get();
        return target && target->stateComponent();
    }

    float _waitTime = 0;
    Throttle mThrottle;
    NearestSearch mSearch;
    /// All entities that the search can find. Null if the type of search isn't supported.
    const Group<GameEntity>* mCandidates = nullptr;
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
        mCandidates = CandidatesFor(*this, searchType);
    }

    /// Stores an enemy, ball or door in `targetBB`. Fails if none has been found yet.
    void Execute() override {
        if (!mCandidates) return Fail();

        // Keep the enemy that the bot is already fighting, as long as it is alive and visible. `bCheckTempTarget` means
        // that this node searches for a second enemy, at which the bot can fire while it walks to the first.
        const bool searchesMainEnemy = !bCheckTempTarget;
        if (searchesMainEnemy && AIUtilities::CheckCurrentTargetState(Context().target.Get())) {
            targetBB.Set(Context().target);
            return Succeed();
        }

        // By design, a ball or door doesn't have to be the nearest.
        if (searchType == SearchType::FootBall || searchType == SearchType::Door) return TakeFirst();

        if (eType != SearchMethodType::NEAREST) {
            PickRandomEnemy();
        } else {
            // The helper searches on a worker thread. If the bot has none, the node runs until a parent node stops it.
            if (!mSearch.Helper()) return;
            // Between two searches, the last result is valid, even if the enemy has died.
            if (!IsSearchDue()) return End(targetBB.Get() != nullptr);
            ContinueSearch(searchType);
        }
        ForgetTargetIf(State::Dead | State::Invisible);
        End(HasTargetActor());
    }

    /// Ends the node with the first ball or door. Fails if there is none.
    void TakeFirst() {
        for (GameEntity& first : mCandidates->GetEntities()) {
            targetBB.Set(&first);
            return Succeed();
        }
        Fail();
    }

    /// Stores a random enemy in `targetBB`. If there is none, keeps the previous one.
    void PickRandomEnemy() {
        const auto isVisibleEnemy = [&](const GameEntity& other) {
            return CountsAsEnemyOf(*this, other) && !HasState(other, State::Invisible);
        };
        if (GameEntity* drawn = PickRandom(*mCandidates, isVisibleEnemy)) targetBB.Set(drawn);
    }

    SearchMethodType eType = SearchMethodType::NEAREST;
    /// Whether to search for the bot's second enemy, at which it can fire while it walks to its main enemy.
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
        mCandidates = CandidatesFor(*this, SearchType::Enemy);
    }

    /// Stores an enemy in `targetBB`. Fails if none has been found yet.
    void Execute() override {
        // Between two searches, the last result is valid, even if the enemy has died.
        if (!IsSearchDue()) return End(targetBB.Get() != nullptr);

        if (GameEntity* target = TargetOfOwner()) {
            targetBB.Set(target);
            Context().Pursue(target, NavigationType::Enemy);
            return Succeed();
        }

        // The owner has no target that the bot can attack, so search for the nearest enemy. Unlike above, the bot
        // doesn't attack this enemy yet: the tree can do that with `LockEnemyV2`.
        if (!mCandidates) return Fail();
        ContinueSearch(SearchType::Enemy);
        ForgetTargetIf(State::Dead);
        End(HasTargetActor());
    }

    /// Returns the actor that the bot's owner last hit. Null if it is dead, or if the bot doesn't see it.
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

    /// Only shown in the debug text returned by `Info`.
    enum DebugCode { NotFailed = 1, Failed = 2 };

    void FailWithoutTarget() {
        code = DebugCode::Failed;
        Fail();
    }

    /// Makes the bot attack or collect what the search has found, and ends the node. Fails if `found` is null.
    void PursueOrFail(GameEntity* found, NavigationType type) {
        if (!found) return FailWithoutTarget();
        targetBB.Set(found);
        Context().Pursue(found, type);
        Succeed();
    }

    int32_t code = DebugCode::NotFailed;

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
            const bool isRankedHigher = other.actorDataComponent()->Rank() < _rankNum;
            if (isRankedHigher && Sees(other)) nearest.Offer(other);
        }
        code = DebugCode::NotFailed;
        PursueOrFail(nearest.Found(), NavigationType::Enemy);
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
        GameEntity* ballOrCarrier = Find();
        if (!ballOrCarrier) return FailWithoutTarget();
        targetBB.Set(ballOrCarrier);
        Context().target = ballOrCarrier;
        // Don't replace the goal to which the bot is already walking. To remove it, a tree uses `ClearNavTarget`.
        const bool hasGoal = Context().navigationType != NavigationType::None;
        if (!hasGoal) Context().NavigateTo(ballOrCarrier, NavigationType::FootBall);
        Succeed();
    }

    /// Returns the ball if nobody has it, otherwise the enemy who has it. Null if the bot doesn't see this enemy.
    GameEntity* Find() const {
        Nearest nearest(*this);
        for (GameEntity& other : World().GetEntities()) {
            if (!IsOther(other)) continue;
            const bool isFreeBall = other.footballComponent() && other.footballComponent()->curPlayerIndex == 0;
            if (isFreeBall) return &other;

            if (!IsEnemyCarrier(other)) continue;
            // The bot keeps chasing an enemy, even if it no longer sees them.
            const bool isChased =
                Context().navigationType == NavigationType::FootBall && Context().navigateTarget.Get() == &other;
            if (isChased) return &other;
            if (Sees(other)) nearest.Offer(other);
        }
        return nearest.Found();
    }

    /// Returns whether the other actor is an enemy who has the ball.
    bool IsEnemyCarrier(const GameEntity& other) const {
        const int32_t type = AIUtilities::RowTypeOf(other);
        return HasState(other, State::FootBall) && IsLivingEnemy(other) && type != EActorType_EnergyChest &&
               type != EActorType_SummonAttack;
    }
};

/// For the cowboy modes, in which players fight for a hat. Searches for the hat on the ground, or for the enemy who is
/// wearing it.
class SearchCowboyHatV2 final : public ObjectiveSearch {
public:
    FIELDS_AND_BASE(SearchCowboyHatV2, ObjectiveSearch)

    SearchCowboyHatV2() : ObjectiveSearch("BTree2:SearchCowboyHat", "SearchCowboyHat", BBNAME_FRONTTARGET) {}

private:
    void Init() override { _cowboyHatActorId = ConfiguredNumber("cowboy_hat_actorid"); }

    void Execute() override {
        if (IsOnFoot()) PursueOrFail(Find(), NavigationType::CowboyHat);
        else Fail();
    }

    /// Returns the hat if it is on the ground, wherever that is. Otherwise, returns the nearest visible enemy who
    /// wears a hat, or null.
    GameEntity* Find() const {
        Nearest nearest(*this);
        for (GameEntity& other : World().GetEntities()) {
            if (!IsOther(other) || !other.stateComponent() || !other.transformComponent()) continue;
            const bool isHatOnGround = AIUtilities::IsOfRow(other, _cowboyHatActorId);
            if (isHatOnGround) return &other;
            const bool wearsHat = HasState(other, State::CowBoy);
            if (wearsHat && IsLivingEnemy(other) && Sees(other)) nearest.Offer(other);
        }
        return nearest.Found();
    }

    /// The hat's row in the table ActorInfos.
    int32_t _cowboyHatActorId = 0;
};

/// Searches for coins, and for enemies who carry more than `_coinNum` of them.
class SearchGoldCoinV2 final : public ObjectiveSearch {
public:
    /// "Enemy" stands for the enemies who carry coins.
    enum class SearchMethod { GoldCoinFirst, EnemyFirst, All, ColdCoinOnly, EnemyOnly };

    FIELDS_AND_BASE(SearchGoldCoinV2, ObjectiveSearch, eMethodType, _coinNum)

    SearchGoldCoinV2() : ObjectiveSearch("BTree2:SearchGoldCoin", "SearchGoldCoin", BBNAME_TARGET) {}

private:
    void Init() override { _goldCoinActorId = ConfiguredNumber("gold_coin_actorid"); }

    /// Makes the bot walk to the nearest coin, or to the nearest enemy who carries coins. Fails if it sees neither.
    void Execute() override {
        Nearest nearest(*this);
        switch (eMethodType) {
            case SearchMethod::GoldCoinFirst:
                OfferCoins(nearest);
                if (!nearest.Found()) OfferEnemiesWithCoins(nearest);
                break;
            case SearchMethod::EnemyFirst:
                OfferEnemiesWithCoins(nearest);
                if (!nearest.Found()) OfferCoins(nearest);
                break;
            case SearchMethod::All:
                OfferCoins(nearest);
                OfferEnemiesWithCoins(nearest);
                break;
            case SearchMethod::EnemyOnly: OfferEnemiesWithCoins(nearest); break;
            default: OfferCoins(nearest); break;
        }
        PursueOrFail(nearest.Found(), NavigationType::GoldCoin);
    }

    void OfferCoins(Nearest& nearest) const {
        for (GameEntity& item : ItemsOfBattle().GetEntities()) {
            const bool isCoin = IsOther(item) && AIUtilities::IsOfRow(item, _goldCoinActorId);
            if (isCoin && !AIUtilities::IsAppearing(item) && Sees(item)) nearest.Offer(item);
        }
    }

    void OfferEnemiesWithCoins(Nearest& nearest) const {
        for (GameEntity& other : PlayersOfBattle().GetEntities()) {
            if (!IsLivingEnemy(other)) continue;
            // In the coin modes, the score is the number of coins that a player carries.
            const bool isCarrier = other.actorDataComponent()->score > _coinNum;
            if (isCarrier && Sees(other)) nearest.Offer(other);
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
