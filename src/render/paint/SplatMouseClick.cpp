#include "render/paint/SplatMouseClick.h"

#include "engine/application/Application.h"
#include "engine/input/Keyboard.h"
#include "engine/input/Mouse.h"
#include "engine/scene/ComponentClass.h"
#include "engine/time/Time.h"
#include "render/effects/EffectRandom.h"
#include "render/paint/SplatManager.h"

namespace Quillory {

namespace {

/// Axis value per pixel of mouse movement, and per notch of the wheel.
constexpr float kAxisUnit = 0.1f;
/// A `Brush::splatChannel` that is none of the colour channels, and therefore removes ink from the ink grid.
constexpr int32_t kEraser = 4;

float KeyAxis(KeyCode more, KeyCode less) {
    return float(Keyboard::IsDown(more)) - float(Keyboard::IsDown(less));
}

}  // namespace

void SplatMouseClick::Start() {
    const Vector3 angles = GetTransform().EulerAngles();
    rotationX = angles.y;
    rotationY = -DeltaAngle(0, angles.x);
    if (!brush.splatTexture.IsSet()) {
        brush.splatTexture = AssetRef<Texture>(std::string("Picture/splats"));
        brush.splatsX = brush.splatsY = 4;
    }
    // This affects the whole application, not only this tool.
    Application::Current().targetFrameRate = 60;
}

/// Paints at the mouse cursor while the left button is held. The keys 1 to 3 select the ink's colour channel.
void SplatMouseClick::Update() {
    SplatManager* ink = SplatManager::Instance();
    if (!ink) return;

    if (Keyboard::IsDown(KeyCode::One)) brush.splatChannel = 0;
    if (Keyboard::IsDown(KeyCode::Two)) brush.splatChannel = 1;
    if (Keyboard::IsDown(KeyCode::Three)) brush.splatChannel = 2;
    if (RandomChannel) {
        // Choose 0 or 1: only these channels have an ink colour. The upper limit of `Range` is excluded.
        constexpr int32_t kInkColors = 2;
        brush.splatChannel = EffectRandom().Range(0, kInkColors);
    }

    const bool wasHeld = HoldingButtonDown;
    HoldingButtonDown = Mouse::IsDown(MouseButton::Left);
    if (!HoldingButtonDown) return;

    if (LogicTest) {
        // Also paints on the ink grid, which gameplay uses. The other options don't apply to this test.
        ink->PaintLogicCellCursor(brush);
        return;
    }
    if (SingleShotClick && wasHeld) return;
    ink->PaintCursor(brush);
    // Use the next tile of the brush's texture for the next splat.
    if (IndexBrush) brush.splatIndex = (brush.splatIndex + 1) % brush.TileCount();
}

// Shows the menu of this developer tool, with the options for painting.
void SplatMouseClick::OnOverlay(Gui& gui) {
    ShowMenu = gui.Toggle({8, 8, 24, 24}, ShowMenu, "");
    if (!ShowMenu) return;
    gui.Box({8, 36, 460, 152});
    // Returns the area of a control in a grid with three columns. `span` is the number of columns that it covers.
    const auto at = [](int row, int column, int span = 1) {
        return Rect{16.0f + float(column) * 150, 44.0f + float(row) * 36, float(span) * 150 - 6, 28};
    };
    if (gui.Button(at(0, 0), "Channel 0")) brush.splatChannel = 0;
    if (gui.Button(at(0, 1), "Channel 1")) brush.splatChannel = 1;
    if (gui.Button(at(0, 2), "Erase")) {
        brush.splatChannel = kEraser;
        // `RandomChannel` would replace the eraser with a colour.
        RandomChannel = ClearOnClick = false;
    }
    SingleShotClick = gui.Toggle(at(1, 0), SingleShotClick, "Single Click");
    ClearOnClick = gui.Toggle(at(1, 1), ClearOnClick, "Clear on Click");
    LogicTest = gui.Toggle(at(1, 2), LogicTest, "Logic Test");
    gui.Label(at(2, 0), "Paint Size");
    brush.splatScale = gui.Slider(at(2, 1, 2), brush.splatScale, 0.1f, 5);
    SplatManager* ink = SplatManager::Instance();
    if (gui.Button(at(3, 0), "Clear ALL") && ink) ink->ClearAllPaint();
    if (gui.Button(at(3, 1), "Paint ALL") && ink) ink->PaintAll();
}

void SplatMouseClick::CameraControl() {
    Transform& transform = GetTransform();
    // The movement since the last frame is also multiplied by the frame time, so the tool reacts more slowly at a
    // higher frame rate.
    const Vector2 mouse = Mouse::Delta() * (kAxisUnit * Time::DeltaTime());
    constexpr float kZoomSpeed = 5;
    transform.Translate({0, 0, Mouse::Wheel() * kAxisUnit * kZoomSpeed});
    if (Mouse::IsDown(MouseButton::Middle)) transform.Translate(Vector3{mouse.x, mouse.y, 0} * -translateSpeed);
    if (!Mouse::IsDown(MouseButton::Right)) return;

    rotationX += mouse.x * cameraSensitivity;
    rotationY = std::clamp(rotationY + mouse.y * cameraSensitivity, -90.0f, 90.0f);
    transform.SetLocalEulerAngles({-rotationY, rotationX, 0});
    MoveByKeys();
}

void SplatMouseClick::MoveByKeys() {
    using enum KeyCode;
    // Control slows the movement down, and Shift speeds it up.
    float speedFactor = 1;
    if (Keyboard::IsDown(LeftShift) || Keyboard::IsDown(RightShift)) speedFactor = fastMoveFactor;
    if (Keyboard::IsDown(LeftControl) || Keyboard::IsDown(RightControl)) speedFactor = slowMoveFactor;
    const float speed = normalMoveSpeed * speedFactor;

    // Both the letters and the arrow keys move the object.
    const float right = std::clamp(KeyAxis(D, A) + KeyAxis(Right, Left), -1.0f, 1.0f);
    const float forward = std::clamp(KeyAxis(W, S) + KeyAxis(Up, Down), -1.0f, 1.0f);
    const Vector3 velocity{right * speed, KeyAxis(Q, E) * climbSpeed, forward * speed};
    GetTransform().Translate(velocity * Time::DeltaTime());
}

REGISTER_COMPONENT(SplatMouseClick)

}  // namespace Quillory
