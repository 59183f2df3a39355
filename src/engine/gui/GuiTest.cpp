#include "engine/gui/Overlay.h"
#include "engine/input/Touches.h"
#include "engine/ui/VertexStream.h"
#include "engine/ui/testing/UITest.h"
#include "engine/ui/widgets/Button.h"

namespace Quillory {

class GuiTest : public UITest {
protected:
    struct Panel : Component, Overlay {
        Panel() : Overlay(this) {}

        void OnOverlay(Gui& gui) override {
            constexpr std::string_view kChoices[] = {"清除阻碍", "阻碍", "起始点"};
            gui.Label({0, 0, 300, 60}, "FPS 30", {.fontSize = 40});
            clicks += gui.Button({910, 515, 100, 50}, "关闭AI");
            on = gui.Toggle({0, 100, 200, 40}, on, "Single Click");
            size = gui.Slider({0, 200, 420, 40}, size, 1, 5);
            chosen = gui.ChoiceGrid({0, 300, 200, 200}, chosen, kChoices, 2);
            if (gui.Button({0, 600, 100, 50}, "Fail")) throw Error("failed");
            if (gui.Button({0, 700, 100, 50}, "Hide")) Object().DestroyImmediate();
        }

        int clicks = 0, chosen = 0;
        bool on = false;
        float size = 1;
    };

    Panel& AddPanel() {
        Panel& panel = SceneObject::Create("Panel").AddComponent<Panel>();
        RunFrames(1);
        return panel;
    }
};

// The panel contains a button, a toggle, a slider from 1 to 5, and a grid with two columns for three choices.

TEST_F(GuiTest, TapsChangeControls) {
    const Panel& panel = AddPanel();
    constexpr const char *kButton = "关闭AI", *kToggle = "Single Click", *kThirdChoice = "起始点";
    // Another finger that touches the game must not matter.
    ui.PressAt({1500, 200}, /*finger=*/3);
    EXPECT_TRUE(ui.TapControl(kButton));
    EXPECT_EQ(panel.clicks, 1);
    EXPECT_TRUE(ui.TapControl(kToggle));
    EXPECT_TRUE(panel.on);
    EXPECT_TRUE(ui.TapControl(kThirdChoice));
    EXPECT_EQ(panel.chosen, 2);
    const auto thirdChoice = std::ranges::find(Gui::Controls(), kThirdChoice, &GuiControl::text);
    // The grid is at y = 300, and its cells are 100 pixels high.
    EXPECT_EQ(thirdChoice->rect, (Rect{0, 300 + 100, 100, 100})) << "should start the second row";
}

TEST_F(GuiTest, SliderFollowsHorizontalMovement) {
    const Panel& panel = AddPanel();
    // Drag the slider, which is 420 pixels wide, from its left end to its middle. Its centre is 220 pixels below the
    // top of the screen, and fingers are measured from the bottom.
    ui.PressAt({20, 1080 - 220});
    ui.Move({420 / 2 - 20, 300}, /*frames=*/3);
    ui.Release();
    EXPECT_NEAR(panel.size, 3, 0.1f);
}

TEST_F(GuiTest, TouchThatLeavesButtonOrIsCancelledIsNoClick) {
    const Panel& panel = AddPanel();
    // The button is in the centre of the screen.
    ui.PressAt(kScreenCentre);
    ui.Move({300, 0});
    ui.Release();
    ui.PressAt(kScreenCentre);
    Touches::Cancel(0);
    RunFrames(2);
    EXPECT_EQ(panel.clicks, 0);
}

TEST_F(GuiTest, ReceivesPointerBeforeCanvases) {
    // A button on a canvas covers the whole screen.
    int clicksOnCanvas = 0;
    Make(R"({"name": "Wide", "rect": {"size": [1920, 1080]}, "Image": {}, "Button": {}})");
    At<Button>("Wide").onClick.AddListener({this, [&] { ++clicksOnCanvas; }});
    RunFrames(1);
    EXPECT_FALSE(Gui::GetMesh());

    // The panel has a button in the middle of the screen, and a label at the top left.
    constexpr Vector2 kOnLabel{50, 1050};
    Panel& panel = AddPanel();
    EXPECT_FALSE(Gui::GetMesh()->Empty());
    ui.TapAt(kScreenCentre);
    EXPECT_EQ(panel.clicks, 1);
    EXPECT_EQ(clicksOnCanvas, 0);
    ui.TapAt(kOnLabel);
    EXPECT_EQ(clicksOnCanvas, 1) << "labels must let touches through";

    // Without the panel, the canvas receives all touches again.
    panel.SetEnabled(false);
    RunFrames(1);
    ui.TapAt(kScreenCentre);
    EXPECT_EQ(panel.clicks, 1);
    EXPECT_EQ(clicksOnCanvas, 2);
}

TEST_F(GuiTest, SurvivesOverlayThatFailsOrIsDestroyed) {
    // The button "Fail" throws an error, and "Hide" destroys the panel.
    AddPanel();
    EXPECT_TRUE(ui.TapControl("Fail"));
    EXPECT_EQ(TakeErrors().size(), 1u);
    RunFrames(1);
    EXPECT_TRUE(ui.TapControl("Hide"));
    RunFrames(1);
    EXPECT_FALSE(ui.TapControl("Hide"));
    EXPECT_FALSE(Gui::GetMesh());
}

}  // namespace Quillory
