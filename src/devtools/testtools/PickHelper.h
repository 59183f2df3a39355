#pragma once

#include "engine/input/Mouse.h"
#include "engine/scene/SceneObject.h"

namespace Quillory::TestTools {

/// Callbacks for clicks on scene objects with one mouse button. Each receives the point that was hit and the object.
struct PickData {
    using Callback = OwnedDelegate<void(const Vector3&, SceneObject&)>;
    Callback onDoublePick, onPick, onPickDown, onPickUp, onLongPick;

    /// Position, time and object of the last press of this button. Times are in ticks of 100 ns.
    Vector3 nowPickDownPos;
    int64_t nowPickDownTime = 0;
    Ref<SceneObject> nowPickDownGO;
    /// Object and time of the previous click, to detect double clicks.
    Ref<SceneObject> PervPickGO;
    int64_t PervPickTime = 0;
};

/// Detects clicks on scene objects. A single finger is treated as the left mouse button.
class PickHelper final : public Tracked {
public:
    /// Starts or stops checking the input in every frame. For each call with `true`, call this once with `false`.
    void SetActive(bool active);
    PickData& Of(MouseButton button) { return pickDatas[static_cast<size_t>(button)]; }
    /// Reports a two-finger pinch as a turn of the mouse wheel. Not called automatically: call it every frame if
    /// needed.
    void TwoFingerStep();

    int64_t DoublePickIntervalTime = 5'000'000;
    int64_t LongPickIntervalTime = 10'000'000;
    /// Maximum distance between press and release for a click, in metres.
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
