#pragma once

#include "battle/movement/testing/MoveTest.h"

namespace Quillory {

class Camera;
class CameraHelper;

/// Base class for tests of action nodes that move an actor, or change what the player sees or hears. Provides pooled
/// models on a floor, a camera, an effect, and a one-minute sound with the ID 1. `Observe` also returns the values that
/// such nodes change, for example those of the camera.
class VisualNodeTest : public MoveTest {
protected:
    /// Asset path of the effect.
    static constexpr const char* kEffect = "Test/Spark";
    /// Asset path of a model whose animator has a different controller than the actors' models.
    static constexpr const char* kVariantModel = "Test/Variant";

    /// A node, and the changes that `ExpectChangesUntilEnd` expects from it.
    struct Case {
        std::string node, record;
        ActorKind who;
        ActorState changes, lasting = {};
    };

    VisualNodeTest();

    /// Defines an action that consists of one node. Returns the action's ID.
    int32_t DefineNode(const std::string& node, const std::string& record = {}, int32_t milliseconds = 0);
    void StartBattle(Sync sync = NewSync, int32_t mode = PbProtocol::EGameModeType_KillEvent);
    using NodeTest::ExpectChangesUntilEnd;
    /// Does the same for actions that each run one node for 0.3 s. A new actor that then reuses the pooled model must
    /// look as if the node had never run.
    void ExpectChangesUntilEnd(const std::vector<Case>& cases, Sync sync = NewSync);
    /// Adds an actor. A new local player also replaces `player`.
    GameEntity& NewActor(int32_t index, ActorKind who) override;

    static void Stop(const GameEntity& actor, int32_t action,
                     PbProtocol::EInterruptType reason = PbProtocol::EInterruptType_Force) {
        actor.actionV2Component()->RemoveAction(action, reason);
    }
    /// Returns the context of a running action.
    static ActionV2Context& ContextOf(const GameEntity& actor, int32_t actionId);
    static size_t LiveEffects();
    /// Returns all effects in use, regardless of what they are attached to.
    static std::vector<Transform*> ActiveEffects();

    Camera* camera = nullptr;
    CameraHelper* cameraHelper = nullptr;

private:
    void ObserveActor();
    void ObserveScene();
};

}  // namespace Quillory
