#pragma once

#include "battle/ActorHelpers.h"
#include "battle/BattleHelpers.h"
#include "battle/actors/state/StateComponent.h"
#include "battle/actors/testing/ActorTest.h"
#include "battle/movement/RigibodyComponent.h"
#include "battle/movement/TransformComponent.h"
#include "battle/movement/VelocityComponent.h"
#include "battle/movement/facing/ForwardComponent.h"
#include "battle/movement/input/InputComponent.h"
#include "battle/movement/testing/TestJoystick.h"
#include "engine/content/ObjectTemplate.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "engine/scene/Layers.h"
#include "engine/time/Time.h"

namespace Quillory {

MATCHER_P2(IsWithin, metres, place, Format("lies within {0} of {1} {2} {3}", metres, place.x, place.y, place.z)) {
    *result_listener << Format("at {0} {1} {2}", arg.x, arg.y, arg.z);
    return Distance(arg, place) <= metres;
}

/// Base class for movement tests: a wide floor at height 0, two frames per step, and a player who faces along z and has
/// a speed of 5.
class MoveTest : public ActorTest {
protected:
    enum Sync { OldSync, NewSync };
    static constexpr Vector3 kStart{1, 0, 1};
    /// Distance in metres that the player walks in one step.
    static constexpr float kStride = 0.35f;

    MoveTest() {
        Screen::SetSize(1920, 1080);
        PbProtocol::SceneInfos scenes;
        for (int32_t mode = 1; mode <= 11; ++mode) {
            scenes.infos.Add() = {.tblId = mode, .scene_path = "Harbour", .game_mode_id = mode};
            scenes.infos[size_t(mode - 1)].Max_heigth = 180;
        }
        AddTable(scenes);
        for (PbProtocol::ActorInfosData& row : actorRows.infos) {
            row.lock_x_axis = true;
            row.templateId = 0;
        }
    }

    /// Starts a new battle. Ends the current one, if any.
    void Open(Sync sync, int32_t mode = PbProtocol::EGameModeType_KillEvent) {
        const bool isFirst = !battle;
        Enter(mode);
        if (isFirst) {
            AddBlock({-150, -2, -150}, {150, 0, 150});
            PutStickIntoItsWindow();
            PbProtocolPool::InitPbProtocolPool();
        }
        SetNewSyncMode(sync == NewSync);
        Physics::SetAutoSimulation(true);
        battle->UnlockMove = true;
        player = &AddRole(1, kStart, kPlayerId);
        player->velocityComponent()->SetMultiply_velocity({5, 5, 5});
        Play(0.4f);
    }

    GameEntity& AddRole(int32_t index, const Vector3& position, int64_t playerId = 0) {
        PbProtocol::ActorInfo record = Record(index, kHero, 2, playerId);
        record.posData = PositionData(position);
        Send({record});
        Step();
        return need(Find(index), "role");
    }

    void Place(int32_t index, const Vector3& position) {
        PbProtocol::ActorInfo record{.index = index, .parseType = PbProtocol::EActorInfoParseType_Position};
        record.posData = PositionData(position);
        Send({record});
    }

    static BoxCollider& AddBlock(const Vector3& low, const Vector3& high, const char* layer = "Ground") {
        SceneObject& block = SceneObject::Create("Block");
        block.SetLayer(Layers::NameToLayer(layer));
        block.GetTransform().SetPosition((low + high) / 2);
        auto& box = block.AddComponent<BoxCollider>();
        box.SetBox({}, high - low);
        return box;
    }
    /// Adds a ramp that starts at `z` and rises by 1.5 m over 6 m.
    static void AddRamp(float z) {
        Transform& ramp = AddBlock({-5, -1, 0}, {5, 0, std::hypot(6.0f, 1.5f)}).GetTransform();
        const Quaternion tilt = Quaternion::LookRotation({0, 1.5f, 6});
        ramp.SetPositionAndRotation(Vector3{0, 0.75f, z + 3} + tilt * Vector3{0, -0.5f, 0}, tilt);
    }

    void Play(float seconds) { RunFrames(static_cast<int>(std::lround(seconds * 30))); }
    /// Runs the game until `test` returns true. Gives up after 20 seconds, and returns false.
    template <class Test>
    [[nodiscard]] bool PlayUntil(Test&& test) {
        for (int frame = 0; frame < 600 && !test(); ++frame) RunFrames(1);
        return test();
    }
    /// Runs the game for the given time, and returns the actor's maximum height.
    float MaxHeightIn(float seconds, const GameEntity& actor) {
        float highest = PositionOf(actor).y;
        for (long frame = std::lround(seconds * 30); frame > 0; --frame) {
            RunFrames(1);
            highest = std::max(highest, PositionOf(actor).y);
        }
        return highest;
    }

    static Vector3 PositionOf(const GameEntity& actor) { return actor.transformComponent()->GetPosition(); }
    Vector3 PlayerPosition() const { return PositionOf(*player); }

    GameEntity* player = nullptr;
    TestJoystick joystick{[this] { RunFrames(1); }};

private:
    static decltype(PbProtocol::ActorInfo::posData) PositionData(const Vector3& position) {
        decltype(PbProtocol::ActorInfo::posData) placement;
        placement.Make().pos.Make() = {RoundToInt(position.x * 100), RoundToInt(position.y * 100),
                                       RoundToInt(position.z * 100)};
        return placement;
    }

    static void PutStickIntoItsWindow() {
        const auto stick = ObjectTemplate::Parse(R"({"Canvas": {}, "GraphicRaycaster": {}, "children": [
            {"name": "Joystick", "rect": {"anchor": "bottom-left", "pivot": [0.5, 0.5], "at": [270, 250], "size": [280, 280]},
             "Image": {}, "MyJoystick": {}}]})",
                                                 "stick");
        const PooledObject window(InputComponent::_prefabTPCRelativePath);
        stick->Instantiate(&window->GetTransform());
    }
};

}  // namespace Quillory
