#pragma once

#include <string_view>

#include "actions/runner/ActionCommandV2.h"
#include "engine/base/Ref.h"
#include "protocol/messages/Forward.h"

namespace Quillory {

class ActionBehaviourTree;
class GameEntity;
class SceneObject;
struct ActionConfigData;
struct ActionDataConfig;

/// The data of one running action, through which its nodes talk to each other. References to it end when the action is
/// released; a restart keeps it.
class ActionV2Context final : public Tracked {
public:
    ActionBehaviourTree* curBehaviourTree = nullptr;
    int32_t actionID = 0;
    /// Whether this is a plain action; false for a skill.
    bool isAction = false;
    bool needSimulate = false;
    bool isRepeat = false;
    /// Why the action stops; none for a normal end.
    PbProtocol::EInterruptType interruptType{};

    Vector3 actionDirection;
    Vector3 actionPosition;
    ActionList<Quillory::TargetData> targetDatas;
    ActionList<Vector4> motionPath;
    float motionTime = 0;
    bool isManualParabola = false;
    float DamageRatio = 1;
    int32_t Score = -1;

    int32_t srcIndex = 0, ownIndex = 0;
    int32_t buffId = 0, buffLayer = 0, buffLevel = 0;
    /// How long the action lasts, in milliseconds.
    int32_t durationTime = 0;
    /// Milliseconds and a text, both by the level of the actor's weapon. The configuration owns the text.
    int32_t skillDurationTime = 0;
    std::string_view skillParam;

    /// What the nodes that paint leave for each other.
    int32_t splatIndex = 0;
    float groundHeight = 0;
    Ref<SceneObject> splatGO;

    void Init(const ActionCommandV2& command, const GameEntity& entity, const ActionDataConfig& config,
              ActionBehaviourTree& tree);
    /// Takes over the request. Targets and path stay unless its mask names them.
    void UpdateData(const ActionRequestData& request, bool repeat);
    void InitActionConfigData(const GameEntity& entity, const ActionConfigData& config);
    void SetInterruptType(PbProtocol::EInterruptType type) { interruptType = type; }
    /// The entity that caused the action; none when there was none, or it is gone.
    GameEntity* Source() const;
    /// Makes the context as new.
    void Clear();
};

/// What the runner puts on the blackboard of an action.
namespace ActionStringConstant {
inline constexpr std::string_view BBNAME_ENTITY = "Entity";
inline constexpr std::string_view BBNAME_ACTIONCONTEXT = "ActionContext";
inline constexpr std::string_view BBNAME_ENTITY_CAMP = "EntityCamp";
}  // namespace ActionStringConstant

/// The seconds that a visit stands for in the tick that is under way: the logic frame, or 0.5 for an actor of a crowd.
/// 0 outside the step of the action system.
float ActionDeltaTime();

}  // namespace Quillory
