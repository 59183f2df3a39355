#pragma once

#include "engine/content/FieldList.h"
#include "engine/scene/Component.h"

namespace Quillory {

class Camera;

/// Base of boards that face the battle's camera, from `Init` to `Uinit`.
class FacingBoard : public Component {
public:
    /// The last scale applied.
    float finalScale = 0;

    void Init();
    void Uinit() { mainCamera = nullptr; }

protected:
    /// The way from the camera to the board; only while there is a camera.
    Vector3 Way() const;
    void Face(float scale);

    Ref<Camera> mainCamera;
};

/// A board that grows with its distance, so that it stays readable. Its owner tells it when.
class PVEPlayerInfoRotation : public FacingBoard {
public:
    float baseScale = 1;
    /// How much the scale grows for each metre.
    float scaleRate = 0;
    float minScale = 0.5f, maxScale = 2;

    FIELDS(PVEPlayerInfoRotation, baseScale, scaleRate, minScale, maxScale)

    void UpdateRotation();
};

/// A board that grows with its distance by itself, in every frame once the camera has moved.
class PlayerInfoRotation final : public PVEPlayerInfoRotation {
public:
    FIELDS_AND_BASE(PlayerInfoRotation, PVEPlayerInfoRotation)

protected:
    void OnEnable() override;

private:
    void Step() { UpdateRotation(); }
};

/// A board that shrinks by a step for each `baseDistance`, which is in metres.
class EmojiInfoRotation final : public FacingBoard {
public:
    float baseDistance = 20;
    float scaleRate = 0.1f;
    float minScale = 0.4f;

    FIELDS(EmojiInfoRotation, baseDistance, scaleRate, minScale)

    void SimulateUpdate();
};

}  // namespace Quillory
