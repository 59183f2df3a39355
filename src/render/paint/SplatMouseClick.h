#pragma once

#include "engine/gui/Overlay.h"
#include "render/paint/Brush.h"

namespace Quillory {

/// Debugging tool that paints with the mouse, and shows a menu for the brush.
class SplatMouseClick final : public Component, Overlay {
public:
    Brush brush;
    bool RandomChannel = false, SingleShotClick = false, ClearOnClick = false, IndexBrush = false;
    /// Whether the mouse also paints on the ink grid.
    bool LogicTest = false;
    bool ShowMenu = true;
    float cameraSensitivity = 360, translateSpeed = 50, climbSpeed = 4;
    float normalMoveSpeed = 10, slowMoveFactor = 0.25f, fastMoveFactor = 3;

    FIELDS(SplatMouseClick, brush, RandomChannel, SingleShotClick, ClearOnClick, IndexBrush, LogicTest, ShowMenu,
           cameraSensitivity, translateSpeed, climbSpeed, normalMoveSpeed, slowMoveFactor, fastMoveFactor)

    SplatMouseClick() : Overlay(this) {}

    /// Moves and rotates the object according to this frame's mouse and keyboard input.
    void CameraControl();
    void OnOverlay(Gui& gui) override;

protected:
    void Start() override;
    void Update() override;

private:
    /// Moves the object while the player holds letters or arrow keys.
    void MoveByKeys();

    float rotationX = 0, rotationY = 0;
    bool HoldingButtonDown = false;
};

}  // namespace Quillory
