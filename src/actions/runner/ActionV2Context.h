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

/// Data shared by the nodes of a running action. A `Ref` to the context becomes null when the action is released, but
/// not when it is restarted.
class ActionV2Context final : public Tracked {
public:
    ActionBehaviourTree* curBehaviourTree = nullptr;
    int32_t actionID = 0;
    /// Whether this is an ordinary action. If false, it is a skill.
    bool isAction = false;
    bool needSimulate = false;
    bool isRepeat = false;
    /// Why the action was interrupted. `EInterruptType_None` if it ended normally.
    PbProtocol::EInterruptType interruptType{};

    /// Direction from the action's request; zero if the request has none. Nodes may change it.
    Vector3 actionDirection;
    /// Position from the action's request; zero if the request has none. Nodes may change it.
    Vector3 actionPosition;
    ActionList<Quillory::TargetData> targetDatas;
    ActionList<Vector4> motionPath;
    float motionTime = 0;
    bool isManualParabola = false;
    float DamageRatio = 1;
    /// The actor's score when a `ScoreChangeConditionNode` last checked it; -1 before.
    int32_t Score = -1;

    int32_t srcIndex = 0, ownIndex = 0;
    int32_t buffId = 0, buffLayer = 0, buffLevel = 0;
    /// Duration of the action in milliseconds.
    int32_t durationTime = 0;
    /// Duration of the skill in milliseconds, based on the level of the actor's weapon.
    int32_t skillDurationTime = 0;
    /// Parameters of the skill, based on the level of the actor's weapon. Owned by the action's configuration.
    std::string_view skillParam;

    /// Not used.
    int32_t splatIndex = 0;
    /// Height of the ground below `actionPosition`. Only set by nodes that paint with ink.
    float groundHeight = 0;
    /// Effect that a `SplatInkActionNode` shows where it has painted the ground with ink.
    Ref<SceneObject> splatGO;

    void Init(const ActionCommandV2& command, const GameEntity& entity, const ActionDataConfig& config,
              ActionBehaviourTree& tree);
    /// Copies the request's data. If the request's mask doesn't include targets or a path, the old ones are kept.
    void UpdateData(const ActionRequestData& request, bool repeat);
    void InitActionConfigData(const GameEntity& entity, const ActionConfigData& config);
    void SetInterruptType(PbProtocol::EInterruptType type) { interruptType = type; }
    /// Returns the entity that caused the action. Null if there was none, or it has been destroyed.
    GameEntity* Source() const;
    /// Resets the context to its initial values.
    void Clear();
};

/// Names of the blackboard variables that are set when an action starts.
namespace ActionStringConstant {
inline constexpr std::string_view BBNAME_ENTITY = "Entity";
inline constexpr std::string_view BBNAME_ACTIONCONTEXT = "ActionContext";
inline constexpr std::string_view BBNAME_ENTITY_CAMP = "EntityCamp";
}  // namespace ActionStringConstant

/// Returns the duration of the current tick in seconds: one logic frame, or 0.5 for monsters that move as a crowd.
/// Returns 0 outside the action system's step.
float ActionDeltaTime();

}  // namespace Quillory
