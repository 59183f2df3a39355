#include "actions/nodes/testing/VisualNodeTest.h"
#include "actions/runner/ActionV2Context.h"
#include "battle/BattleHelpers.h"
#include "battle/actors/model/RenderTransformComponent.h"
#include "engine/render/Camera.h"
#include "protocol/messages/Enums.h"
#include "render/paint/SplatManager.h"

namespace Quillory {

class InkNodesTest : public VisualNodeTest {
protected:
    enum SplatMode { RemoveInk, PaintInk };
    static std::string Splat(int32_t radius, SplatMode mode) {
        return Format(R"({{"class": "SplatInkActionNode", "durationTime": 200, "attribute":
                          {{"radius": {0}, "bAdd": {1}, "splatParticleResPath": "{2}"}}}})",
                      radius, mode == PaintInk ? "true" : "false", kEffect);
    }

    /// Creates an ink grid with cells of 1 m, starting at the origin.
    static void AddInkGrid() {
        auto ink = Component::Make<SplatManager>();
        static_cast<SplatManager&>(*ink).logicGridMap = std::make_shared<LogicInkGrid>(
            LogicInkGrid{.CELL_SIZE = 1, .SceneXZBound = {20, 20}, .floors = {{.area = {-1, -1, 22, 22}}}});
        SceneObject::Create("Ink").AddComponent(std::move(ink));
    }

    static int CountCells(PbProtocol::EInkCellState state) {
        int cells = 0;
        for (int i = 0; i < 400; ++i)
            cells += SplatManager::Instance()->QueryInkCellStatus(Vector3(i % 20, 0, i / 20)) == state;
        return cells;
    }

    /// Starts the action at a position 3 m above the cell (10, 7).
    static constexpr Vector3 kAboveCell{10, 3, 7}, kCellOnGround{10, 0, 7};
    void StartAboveCell(GameEntity& actor, int32_t action) {
        Start(actor, action, [&](ActionRequestData& request) {
            request.srcCamp = GetPlayerCamp() + (actor.isLocalPlayer() ? 0 : 1);
            request.dataMask = ActionMask::Position;
            request.actionData.position = kAboveCell;
        });
    }

    /// Defines an action that paints ink, checks that it has the expected channel, and removes it twice. Each step
    /// takes 0.2 s.
    int32_t DefinePaintAndClear(int32_t radius, PbProtocol::EInkCellState expected) {
        const std::string finds =
            Format(R"({{"class": "StandOnInkConditionNode", "attribute": {{"nChannel": {0}}}}})", expected);
        return Define(R"({"class": "Sequence", "children": [)" + Splat(radius, PaintInk) + "," + finds + "," +
                      Splat(radius, RemoveInk) + "," + Splat(radius, RemoveInk) + "]}");
    }

    /// Runs the action, which is defined by `DefinePaintAndClear`. Expects ink in this number of cells.
    void ExpectInkUntilCleared(GameEntity& actor, int32_t action, PbProtocol::EInkCellState ink, int cells) {
        StartAboveCell(actor, action);
        EXPECT_EQ(CountCells(ink), cells);
        EXPECT_EQ(SplatManager::Instance()->QueryInkCellStatus(kCellOnGround + Vector3::Forward()), ink)
            << "the next cell should also be painted";
        ASSERT_EQ(ActiveEffects().size(), 1u);
        EXPECT_LT(Distance(ActiveEffects()[0]->Position(), kCellOnGround), 0.01f);
        Step(5);
        EXPECT_EQ(CountCells(ink), 0) << "the condition should hold, so that the ink is removed";
        EXPECT_EQ(LiveEffects(), 0u);
        EXPECT_FALSE(ContextOf(actor, action).splatGO)
            << "the second removal should not touch the effect, which may be in use again";
    }

    /// Runs the action, and expects an effect of normal size at this position until its end.
    void ExpectEffectUntilEnd(GameEntity& actor, int32_t action, const Vector3& position) {
        StartAboveCell(actor, action);
        Step();
        ASSERT_EQ(ActiveEffects().size(), 1u);
        EXPECT_LT(Distance(ActiveEffects()[0]->Position(), position), 0.1f);
        EXPECT_EQ(ActiveEffects()[0]->LocalScale(), Vector3::One());
        Step(5);
        EXPECT_EQ(LiveEffects(), 0u);
    }
};

TEST_F(InkNodesTest, InkBelongsToCampUntilCleared) {
    using namespace PbProtocol;
    const int32_t own = DefinePaintAndClear(2, Ink_Channel_1), foreign = DefinePaintAndClear(3, Ink_Channel_2);
    StartBattle();
    AddInkGrid();
    GameEntity& local = NewActor(800, ActorKind::Local);
    GameEntity& enemy = NewActor(801, ActorKind::Remote);
    // The radius includes the centre cell. So a radius of 2 covers this cell and its 4 neighbours, and a radius of 3 a
    // square of 5 * 5 cells without its corners.
    ExpectInkUntilCleared(local, own, Ink_Channel_1, 1 + 4);
    Step(10);
    ExpectInkUntilCleared(enemy, foreign, Ink_Channel_2, 5 * 5 - 4);
}

TEST_F(InkNodesTest, InkEffectAppearsAtConfiguredPosition) {
    // A scale of 0 stands for the normal size.
    const auto effect = [this](const std::string& more) {
        return DefineNode("SplatInklEffectsNode",
                          Format(R"("SpecilPath": "{0}", "scale": [0, 0, 0]{1})", kEffect, more), 200);
    };
    const int32_t atActionPosition = effect(R"(, "bOther": true)");
    const int32_t onGround = effect(R"(, "bOther": true, "bGetGroundPos": true)");
    const int32_t atActor = effect("");
    const int32_t atCamera = effect(R"(, "bCameraPos": true)");
    StartBattle();
    GameEntity& actor = NewActor(800, ActorKind::Local);
    const Transform& eye = camera->GetTransform();
    ExpectEffectUntilEnd(actor, atActionPosition, kAboveCell);
    ExpectEffectUntilEnd(actor, onGround, kCellOnGround);
    ExpectEffectUntilEnd(actor, atActor, actor.renderTransformComponent()->GetPosition());
    ExpectEffectUntilEnd(actor, atCamera, eye.Position() + eye.Forward() * 2);
}

TEST_F(InkNodesTest, InkEffectLiesFlatOnSlope) {
    const int32_t puddle = DefineNode(
        "SplatInklEffectsNode", Format(R"("SpecilPath": "{0}", "bOther": true, "bGetGroundPos": true)", kEffect), 200);
    StartBattle();
    GameEntity& actor = NewActor(800, ActorKind::Local);
    Transform& slope = AddBlock({-20, -1, -20}, {20, 0, 20}).GetTransform();
    slope.SetRotation(Quaternion::Euler(-15, 0, 0));
    StartAboveCell(actor, puddle);
    EXPECT_LT(Angle(ActiveEffects().at(0)->Up(), slope.Up()), 0.1f);

    // A later node of the action moves the puddle to level ground.
    ContextOf(actor, puddle).actionPosition = {40, 3, 7};
    Step();
    EXPECT_LT(Angle(ActiveEffects().at(0)->Up(), Vector3::Up()), 0.1f);
    Step(5);

    // The next puddle reuses the effect.
    slope.Object().DestroyImmediate();
    StartAboveCell(actor, puddle);
    EXPECT_LT(Angle(ActiveEffects().at(0)->Up(), Vector3::Up()), 0.1f);
}

TEST_F(InkNodesTest, MissingInkEffectEndsNode) {
    const int32_t missing = DefineNode("SplatInklEffectsNode", R"("SpecilPath": "None")");
    StartBattle();
    GameEntity& actor = NewActor(800, ActorKind::Local);
    Start(actor, missing);
    Step();
    EXPECT_EQ(Running(actor, missing), 0);
}

}  // namespace Quillory
