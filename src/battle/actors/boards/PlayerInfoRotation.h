#pragma once

#include "engine/content/FieldList.h"
#include "engine/scene/Component.h"

namespace Quillory {

class Camera;

/// Base class of billboards that face the battle's camera between `Init` and `Uinit`.
class CameraFacingBoard : public Component {
public:
    /// The current scale, as last passed to `Face`.
    float finalScale = 0;

    void Init();
    void Uinit() { mainCamera = nullptr; }

protected:
    /// Returns the vector from the camera to the board. Requires a camera.
    Vector3 VectorFromCamera() const;
    void Face(float scale);

    Ref<Camera> mainCamera;
};

/// A billboard that grows with its distance from the camera, so that it stays readable. The owner must call
/// `UpdateRotation` in every frame.
class PVEPlayerInfoRotation : public CameraFacingBoard {
public:
    float baseScale = 1;
    /// Scale added per metre of distance from the camera.
    float scaleRate = 0;
    float minScale = 0.5f, maxScale = 2;

    FIELDS(PVEPlayerInfoRotation, baseScale, scaleRate, minScale, maxScale)

    void UpdateRotation();
};

/// A `PVEPlayerInfoRotation` that updates itself in every frame.
class PlayerInfoRotation final : public PVEPlayerInfoRotation {
public:
    FIELDS_AND_BASE(PlayerInfoRotation, PVEPlayerInfoRotation)

protected:
    void OnEnable() override;

private:
    void Step() { UpdateRotation(); }
};

/// A billboard that shrinks with its distance from the camera: by `scaleRate` per metre, in steps of `baseDistance`
/// metres.
class EmojiInfoRotation final : public CameraFacingBoard {
public:
    float baseDistance = 20;
    float scaleRate = 0.1f;
    float minScale = 0.4f;

    FIELDS(EmojiInfoRotation, baseDistance, scaleRate, minScale)

    void SimulateUpdate();
};

}  // namespace Quillory
