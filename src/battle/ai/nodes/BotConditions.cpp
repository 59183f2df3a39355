#include "battle/AISwitchComponent.h"
#include "battle/ActorHelpers.h"
#include "battle/BattleWorld.h"
#include "battle/actors/state/ActorDataComponent.h"
#include "battle/ai/AIUtilities.h"
#include "battle/ai/nodes/BotTask.h"
#include "battle/match/TagSceneItemTypeComponent.h"
#include "battle/match/royale/PoisonCircleComponent.h"
#include "battle/movement/TransformComponent.h"
#include "battle/movement/facing/ForwardComponent.h"
#include "battle/queries/RayQueries.h"
#include "battle/weapons/InitialWeaponComponent.h"
#include "protocol/messages/Enums.h"

namespace Quillory {
namespace {
using namespace StringConstant;

/// Compares the bot's health with that of its target. Succeeds if the difference, in percent of the bot's maximum
/// health, is between `_rangeMin` and `_rangeMax`. If `_isOnlyCheckEnemy` is 1, checks the target's health percentage
/// instead.
class CheckHpWithEnemyV2 final : public DefaultConditionV2 {
public:
    FIELDS_AND_BASE(CheckHpWithEnemyV2, ConditionTask, _isOnlyCheckEnemy, _rangeMin, _rangeMax)

    CheckHpWithEnemyV2() : DefaultConditionV2("BTree2:CheckHpWithEnemy") {}

private:
    bool Check() override {
        const ActorDataComponent* enemy = targetBB.Get() ? targetBB.Get()->actorDataComponent() : nullptr;
        if (!enemy) return false;
        const int64_t value = Percentage(Actor(), *enemy);
        return _rangeMin <= value && value <= _rangeMax;
    }

    /// Returns the value that must be between `_rangeMin` and `_rangeMax`, in percent.
    int64_t Percentage(const ActorDataComponent& own, const ActorDataComponent& enemy) const {
        if (own.maxHp == 0) {
            Debug::LogError("AI最大血量为0，请程序或策划检查下。");
            return 0;
        }
        if (_isOnlyCheckEnemy != 1) return (int64_t{own.curHp} - enemy.curHp) * 100 / own.maxHp;
        return enemy.maxHp == 0 ? 0 : int64_t{enemy.curHp} * 100 / enemy.maxHp;
    }

    int32_t _isOnlyCheckEnemy = 0, _rangeMin = 0, _rangeMax = 0;
    ActorParameter targetBB{this, BBNAME_TARGET};
};

/// Checks whether the bot's health is at most `_limit` percent.
class CheckHpWithSelfV2 final : public DefaultConditionV2 {
public:
    FIELDS_AND_BASE(CheckHpWithSelfV2, ConditionTask, _limit)

private:
    bool Check() override {
        const ActorDataComponent& own = Actor();
        return own.maxHp != 0 && static_cast<float>(own.curHp) * 100 / static_cast<float>(own.maxHp) <= _limit;
    }

    float _limit = 30;
};

/// Checks whether the weapon that the bot has found is at least as good as its own.
class CheckWeaponLv final : public DefaultConditionV2 {
public:
    std::string Info() const override {
        return targetWeapon ? Format("目标武器等级{0}，自己武器等级{1}", iTargetWeaponLv, iMyWeaponlv) : "未找到武器";
    }

private:
    bool Check() override {
        targetWeapon = GetBlackboard().Get<GameEntity>(BBNAME_TARGET_WEAPON);
        if (const auto* item = targetWeapon ? targetWeapon->tagSceneItemTypeComponent() : nullptr)
            iTargetWeaponLv = item->SceneItemLv();
        if (const auto* weapon = Bot().initialWeaponComponent()) iMyWeaponlv = weapon->GetLevel();
        return iTargetWeaponLv >= iMyWeaponlv;
    }

    EntityRef targetWeapon;
    int32_t iTargetWeaponLv = 0, iMyWeaponlv = 0;
};

/// Checks whether the bot is near the centre of the poison circle.
class CheckIfNearPoison final : public DefaultConditionV2 {
public:
    FIELDS_AND_BASE(CheckIfNearPoison, ConditionTask, _limit)

    std::string Info() const override { return poisonCircle ? Format("距离毒圈距离[{0}]", dis) : "CheckIfNearPerison"; }

private:
    void Init() override { poisonCircle = GetSceneComponent<PoisonCircleComponent>(); }

    bool Check() override {
        if (!poisonCircle) return false;
        dis = std::sqrt(AIUtilities::DistanceInXZPlaneSquare(Position(), poisonCircle->curRedCircleCenter));
        return dis < _limit;
    }

    float _limit = 3;
    Ref<PoisonCircleComponent> poisonCircle;
    float dis = 10;
};

/// Checks whether the bot carries at least `Limit` energy blocks.
class CheckEnergyNum final : public DefaultConditionV2 {
public:
    FIELDS_AND_BASE(CheckEnergyNum, ConditionTask, Limit)

    std::string Info() const override { return Format("自己身上能量块的数量大于等于{0}", Limit); }

private:
    bool Check() override { return Actor().GetNowInteger(PbProtocol::PROPERTY_DATA_TYPE_ENERGYCELL) >= Limit; }

    int32_t Limit = 10;
};

class CheckScoreSelfV2 final : public DefaultConditionV2 {
public:
    FIELDS_AND_BASE(CheckScoreSelfV2, ConditionTask, _score)

private:
    bool Check() override { return Actor().score >= _score; }

    int32_t _score = 3;
};

class IsAgentCanMove final : public DefaultConditionV2 {
public:
    IsAgentCanMove() : DefaultConditionV2("BTree2:IsAgentCanMove") {}

private:
    bool Check() override {
        const AIContextComponent& context = Context();
        const bool standsToFire =
            context.CheckActionState(AIActionState::Fire) && !context.CheckActionState(AIActionState::RunAndHit);
        return !standsToFire && !context.CheckActionState(AIActionState::Idle) && !AISwitches().StopMove;
    }
};

/// Checks whether any enemy is in the line of fire, within the bot's firing range.
class IsTargetInAimScope final : public DefaultConditionV2 {
public:
    FIELDS_AND_BASE(IsTargetInAimScope, ConditionTask, ShootDistance_)

    IsTargetInAimScope() : DefaultConditionV2("BTree2:IsTargetInAimScope") {}

private:
    void Init() override {
        if (Row()) ShootDistance_ = ShootDistance();
    }

    /// Returns whether the bot would hit an enemy if it fired now. Always returns false until a search has found one.
    bool Check() override {
        const bool hasSearchFoundEnemy = targetBB.Get() != nullptr;
        if (!hasSearchFoundEnemy) return false;

        // Aim at the enemy that the bot is already fighting, even if the search has found another one. If the bot isn't
        // fighting, aim straight ahead.
        Vector3 direction;
        if (const GameEntity* target = Context().target.Get()) {
            if (!target->transformComponent()) return false;
            direction = (PositionOf(*target) - Position()).Normalized();
        } else {
            if (!Bot().forwardComponent()) return false;
            direction = FacingOf(Bot());
        }

        GameEntity* hit = nullptr;
        InAimingScope(MiddleOf(Bot()), direction, ShootDistance_, Actor().Camp, &Bot(), hit);
        return hit != nullptr;
    }

    float ShootDistance_ = 0;
    ActorParameter targetBB{this, BBNAME_TARGET};
};

class IsTargetInDistance final : public DefaultConditionV2 {
public:
    enum class TargetType { Enemy = 1, FootBall = 2 };

    FIELDS_AND_BASE(IsTargetInDistance, ConditionTask, eType, _distance)

    IsTargetInDistance() : DefaultConditionV2("BTree2:IsTargetInDistance") {}

    std::string Info() const override {
        const GameEntity* target = entity ? targetBB.Get() : nullptr;
        if (!target || !target->actorDataComponent()) return "IsTargetInDistance";
        return Format("Distance From [{0}] is [{1}]", NameOf(target), _currentDistance);
    }

private:
    void Init() override {
        if (eType != TargetType::Enemy) targetBB.name = BBNAME_FOOTBALL;
    }

    bool Check() override {
        const GameEntity* target = targetBB.Get();
        if (!target || !target->transformComponent()) return false;
        _currentDistance = Distance(MiddleOf(Bot()), MiddleOf(*target));
        return _currentDistance < _distance;
    }

    TargetType eType = TargetType::Enemy;
    float _distance = 0.5f;

    ActorParameter targetBB{this, BBNAME_TARGET};
    float _currentDistance = 0;
};

}  // namespace

REGISTER_NODE(CheckHpWithEnemyV2)
REGISTER_NODE(CheckHpWithSelfV2)
REGISTER_NODE(CheckWeaponLv)
REGISTER_NODE(CheckIfNearPoison)
REGISTER_NODE(CheckEnergyNum)
REGISTER_NODE(CheckScoreSelfV2)
REGISTER_NODE(IsAgentCanMove)
REGISTER_NODE(IsTargetInAimScope)
REGISTER_NODE(IsTargetInDistance)

}  // namespace Quillory
