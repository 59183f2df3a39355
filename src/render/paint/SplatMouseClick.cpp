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
    Application::Current().targetFrameRate = 60;
}

void SplatMouseClick::Update() {
    SplatManager* ink = SplatManager::Instance();
    if (!ink) return;
    for (const KeyCode key : {KeyCode::One, KeyCode::Two, KeyCode::Three}) {
        if (Keyboard::IsDown(key)) brush.splatChannel = int32_t(key) - int32_t(KeyCode::One);
    }
    if (RandomChannel) brush.splatChannel = EffectRandom().Range(0, 2);
    const bool held = std::exchange(HoldingButtonDown, Mouse::IsDown(MouseButton::Left));
    if (!HoldingButtonDown) return;
    if (LogicTest) return ink->PaintLogicCellCursor(brush);
    if (SingleShotClick && held) return;
    ink->PaintCursor(brush);
    if (IndexBrush) brush.splatIndex = (brush.splatIndex + 1) % brush.TileCount();
}

void SplatMouseClick::OnOverlay(Gui& gui) {
    ShowMenu = gui.Toggle({8, 8, 24, 24}, ShowMenu, "");
    if (!ShowMenu) return;
    gui.Box({8, 36, 460, 152});
    const auto at = [](int row, int column, int span = 1) {
        return Rect{16.0f + float(column) * 150, 44.0f + float(row) * 36, float(span) * 150 - 6, 28};
    };
    if (gui.Button(at(0, 0), "Channel 0")) brush.splatChannel = 0;
    if (gui.Button(at(0, 1), "Channel 1")) brush.splatChannel = 1;
    if (gui.Button(at(0, 2), "Erase")) {
        brush.splatChannel = 4;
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
    using enum KeyCode;
    Transform& transform = GetTransform();
    const Vector2 mouse = Mouse::Delta() * (kAxisUnit * Time::DeltaTime());
    transform.Translate({0, 0, Mouse::Wheel() * kAxisUnit * 5});
    if (Mouse::IsDown(MouseButton::Middle)) transform.Translate(Vector3{mouse.x, mouse.y, 0} * -translateSpeed);
    if (!Mouse::IsDown(MouseButton::Right)) return;

    rotationX += mouse.x * cameraSensitivity;
    rotationY = std::clamp(rotationY + mouse.y * cameraSensitivity, -90.0f, 90.0f);
    transform.SetLocalEulerAngles({-rotationY, rotationX, 0});
    const bool slow = Keyboard::IsDown(LeftControl) || Keyboard::IsDown(RightControl),
               fast = Keyboard::IsDown(LeftShift) || Keyboard::IsDown(RightShift);
    const float speed = normalMoveSpeed * (slow ? slowMoveFactor : fast ? fastMoveFactor : 1);
    const auto axis = [](float letters, float arrows) { return std::clamp(letters + arrows, -1.0f, 1.0f); };
    transform.Translate(Vector3{axis(KeyAxis(D, A), KeyAxis(Right, Left)) * speed, KeyAxis(Q, E) * climbSpeed,
                                axis(KeyAxis(W, S), KeyAxis(Up, Down)) * speed} *
                        Time::DeltaTime());
}

REGISTER_COMPONENT(SplatMouseClick)

}  // namespace Quillory
