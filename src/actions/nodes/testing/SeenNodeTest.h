#pragma once

#include "battle/movement/testing/MoveTest.h"

namespace Quillory {

class Camera;
class CameraHelper;

/// Base of the tests of nodes that move or show an actor: pooled models on a floor, a camera, one effect and one sound.
/// Beyond the usual, `Note` looks at all that such nodes change.
class SeenNodeTest : public MoveTest {
protected:
    /// An effect; a model with an animator, whose controller is not the body's; the sound 1 lasts a minute.
    static constexpr const char* kSpark = "Test/Spark";
    static constexpr const char* kVariant = "Test/Variant";

    /// One node, and what `ExpectRuns` expects of it.
    struct Case {
        std::string node, record;
        Who who;
        ActorState changes, lasting = {};
    };

    SeenNodeTest();

    /// An action of one node.
    int32_t DefineNode(const std::string& node, const std::string& record = {}, int32_t milliseconds = 0);
    void Stage(Sync sync = NewSync, int32_t mode = PbProtocol::EGameModeType_KillEvent);
    /// Each lasts 0.3 s. Afterwards the next actor, who gets the same models, has to be like the first.
    void ExpectCases(const std::vector<Case>& cases, Sync sync = NewSync);
    /// The local one takes the place of `player`.
    GameEntity& NewActor(int32_t index, Who who) override;

    /// Of a running action.
    static ActionV2Context& ContextOf(const GameEntity& actor, int32_t actionId);
    static size_t LiveEffects();
    /// Those that are lent, wherever they hang.
    static std::vector<Transform*> Sparks();

    Camera* camera = nullptr;
    CameraHelper* rig = nullptr;

private:
    void NoteTheActor();
    void NoteTheScene();
};

}  // namespace Quillory
