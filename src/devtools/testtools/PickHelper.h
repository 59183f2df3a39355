#pragma once

#include "engine/input/Mouse.h"
#include "engine/scene/SceneObject.h"

namespace Quillory::TestTools {

/// What one button does to the objects of the scene. Each callback gets the point that was hit, and the object.
struct PickData {
    using Callback = OwnedDelegate<void(const Vector3&, SceneObject&)>;
    Callback onDoublePick, onPick, onPickDown, onPickUp, onLongPick;

    /// Of the last press, and of the click before. Times are ticks of 100 ns.
    Vector3 nowPickDownPos;
    int64_t nowPickDownTime = 0;
    Ref<SceneObject> nowPickDownGO;
    Ref<SceneObject> PervPickGO;
    int64_t PervPickTime = 0;
};

/// Turns the mouse, and a single finger as its left button, into presses and clicks on objects.
class PickHelper final : public Tracked {
public:
    /// Each true adds one look a frame, each false takes one away.
    void SetActive(bool active);
    PickData& Of(MouseButton button) { return pickDatas[static_cast<size_t>(button)]; }
    /// Tells a pinch of two fingers as a turn of the wheel. For whoever wants that to call each frame.
    void TwoFingerStep();

    int64_t DoublePickIntervalTime = 5'000'000;
    int64_t LongPickIntervalTime = 10'000'000;
    /// Metres between press and release.
    float DownUpDistance = 0.3f;
    OwnedDelegate<void(float)> onMouseWheel;

private:
    using Step = void (PickHelper::*)(PickData&, const Vector3&, SceneObject&);

    void Update(float);
    void Pick(Vector2 pixel, MouseButton button, Step step);
    void MobilePick();
    void CheckMousePick(MouseButton button);
    void OnPickDown(PickData& data, const Vector3& point, SceneObject& object);
    void OnPickUp(PickData& data, const Vector3& point, SceneObject& object);
    void OnPick(PickData& data, const Vector3& point, SceneObject& object);

    std::array<PickData, 3> pickDatas;
    float preDestance = 0;
};

}  // namespace Quillory::TestTools
