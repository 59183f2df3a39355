#include "actions/nodes/base/ConditionNode.h"
#include "battle/actors/state/ActorDataComponent.h"
#include "battle/actors/state/StateComponent.h"
#include "battle/movement/RigibodyComponent.h"
#include "protocol/messages/TablesAToF.h"

namespace Quillory {

namespace {

using namespace PbProtocol;

class LocalControllerConditionNode final : public ConditionNode<EActionNodeType_LocalControllerConditionNode> {
    bool Holds(GameEntity& actor) override { return IsControlledHere(actor); }
};

class OnGroundConditionNode final : public ConditionNode<EActionNodeType_OnGroundConditionNode> {
    bool Holds(GameEntity& actor) override { return !actor.stateComponent() || HasState(actor, State::OnGrounded); }
};

struct ActorStateConditionNodeAttribute : ConditionNodeAttribute {
    State states{};
    bool isUseStates2 = false;
    State state2{};

    FIELDS(ActorStateConditionNodeAttribute, states, isUseStates2, state2)
};

class ActorStateConditionNode final
    : public ConditionNode<EActionNodeType_ActorStateConditionNode, ActorStateConditionNodeAttribute> {
    bool Holds(GameEntity& actor) override {
        return HasState(actor, attribute().states) || (attribute().isUseStates2 && HasState(actor, attribute().state2));
    }
};

struct SkillActionIdConditionNodeAttribute : ConditionNodeAttribute {
    /// Type of the skill movement, an `ESkillActionType`.
    int32_t checkSkillActionId = 1;

    FIELDS(SkillActionIdConditionNodeAttribute, checkSkillActionId)
};

/// Checks whether the actor is the local player and is performing a skill movement of the given type. This is never the
/// case in the old sync mode.
class SkillActionIdConditionNode final
    : public ConditionNode<EActionNodeType_ActorStateConditionNode, SkillActionIdConditionNodeAttribute> {
    bool Holds(GameEntity& actor) override {
        const auto* body = actor.rigibodyComponent();
        return body && IsLocalPlayerSimulatedByServer(actor) && body->ActiveActionId == attribute().checkSkillActionId;
    }
};

struct BuffLayerConditionNodeAttribute : ConditionNodeAttribute {
    int32_t buffLayer = 0;

    FIELDS(BuffLayerConditionNodeAttribute, buffLayer)
};

class BuffLayerConditionNode final
    : public ConditionNode<EActionNodeType_BuffLayerConditionNode, BuffLayerConditionNodeAttribute> {
    bool Holds(GameEntity&) override { return actionContext->buffLayer == attribute().buffLayer; }
};

struct ContainBuffIdConditionNodeAttribute : ActionNodeAttribute {
    int32_t iCheckBuffId = 0;

    FIELDS(ContainBuffIdConditionNodeAttribute, iCheckBuffId)
};

/// Only the server checks for the buff. On the client, the condition is always true.
class ContainBuffIdConditionNode final
    : public ConditionNode<EActionNodeType_ContainBuffIdNode, ContainBuffIdConditionNodeAttribute> {
    bool Holds(GameEntity&) override { return true; }
};

struct ScoreChangeConditionNodeAttribute : ConditionNodeAttribute {
    /// The condition holds if the score is at least `greater` and below `less`.
    int32_t greater = 0, less = 0;
    bool updataScore = false;

    FIELDS(ScoreChangeConditionNodeAttribute, greater, less, updataScore)
};

/// Checks the actor's score, and stores it in the action's context.
class ScoreChangeConditionNode final
    : public ConditionNode<EActionNodeType_ScoreChangeConditionNode, ScoreChangeConditionNodeAttribute> {
    bool Holds(GameEntity& actor) override {
        const auto* data = actor.actorDataComponent();
        if (!data) return false;
        actionContext->Score = data->score;
        return attribute().greater <= data->score && data->score < attribute().less;
    }
};

struct PlayerAvatarIdJudgeConditionNodeAttribute : ConditionNodeAttribute {
    std::string type;

    FIELDS(PlayerAvatarIdJudgeConditionNodeAttribute, type)
};

class PlayerAvatarIdJudgeConditionNode final : public ConditionNode<EActionNodeType_PlayerAvatarIdJudgeConditionNode,
                                                                    PlayerAvatarIdJudgeConditionNodeAttribute> {
    bool Holds(GameEntity& actor) override {
        const auto* data = actor.actorDataComponent();
        return data && data->profileData && data->profileData->avatarId == attribute().type;
    }
};

struct PersonalTypeConditionNodeAttribute : ConditionNodeAttribute {
    int32_t personalId = 0;
    /// Slot of the cosmetic item. The default, 12, is the slot for the object that a player leaves behind on death.
    EPersonalityType personalType{12};
    /// Whether to check the entity that caused the action instead of the actor.
    bool isKiller = false;

    FIELDS(PersonalTypeConditionNodeAttribute, personalId, personalType, isKiller)
};

/// Checks whether the actor is wearing a certain cosmetic item.
class PersonalTypeConditionNode final
    : public ConditionNode<EActionNodeType_PersonalTypeConditionNode, PersonalTypeConditionNodeAttribute> {
    bool Holds(GameEntity& actor) override {
        const GameEntity* subject = attribute().isKiller ? actionContext->Source() : &actor;
        const auto* data = subject ? subject->actorDataComponent() : nullptr;
        return data && data->GetActorPersonalityIdByType(attribute().personalType) == attribute().personalId;
    }
};

/// Which entity must be in which camp. `Self` and `Enemy` are from the local player's point of view.
enum class CampType {
    /// The actor is in the local player's camp, or is the player.
    Self = 1,
    /// The actor isn't in the local player's camp.
    Enemy,
    /// The actor is a teammate of the local player, but not the player.
    SelfExceptMe,
    /// The actor or the entity that caused the action is in the local player's camp. Despite the name, one is enough.
    SrcCampAndSelf,
    /// The entity that caused the action is in the local player's camp. The actor may be in any camp.
    SrcCamp
};

struct CampJudgeConditionNodeAttribute : ConditionNodeAttribute {
    CampType type{};

    FIELDS(CampJudgeConditionNodeAttribute, type)
};

/// Checks the camp of the actor, or of the entity that caused the action.
class CampJudgeConditionNode final
    : public ConditionNode<EActionNodeType_CampJudgeConditionNode, CampJudgeConditionNodeAttribute> {
    bool Holds(GameEntity& actor) override {
        if (!actor.actorDataComponent()) return false;
        switch (attribute().type) {
            case CampType::Self: return IsInPlayersCamp(&actor);
            case CampType::Enemy: return !IsInPlayersCamp(&actor);
            case CampType::SelfExceptMe: return IsInPlayersCamp(&actor) && !actor.isLocalPlayer();
            case CampType::SrcCampAndSelf: return IsInPlayersCamp(&actor) || IsInPlayersCamp(actionContext->Source());
            case CampType::SrcCamp: return IsInPlayersCamp(actionContext->Source());
        }
        return false;
    }

    /// Returns whether the entity is in the local player's camp. False if `entity` is null.
    static bool IsInPlayersCamp(const GameEntity* entity) {
        return entity && entity->actorDataComponent() && !entity->actorDataComponent()->IsEnemy;
    }
};

}  // namespace

REGISTER_NODE(LocalControllerConditionNode)
REGISTER_NODE(OnGroundConditionNode)
REGISTER_NODE(ActorStateConditionNode)
REGISTER_NODE(SkillActionIdConditionNode)
REGISTER_NODE(BuffLayerConditionNode)
REGISTER_NODE(ContainBuffIdConditionNode)
REGISTER_NODE(ScoreChangeConditionNode)
REGISTER_NODE(PlayerAvatarIdJudgeConditionNode)
REGISTER_NODE(PersonalTypeConditionNode)
REGISTER_NODE(CampJudgeConditionNode)

}  // namespace Quillory
