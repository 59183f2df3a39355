#include "engine/scenery/LightningPath.h"

#include "engine/render/LineRenderer.h"
#include "engine/scene/ComponentClass.h"
#include "engine/time/Time.h"

namespace Quillory {

void LightningPath::Trigger(float seconds) {
    mSecondsLeft = seconds;
    if (IsShowing() && IsActiveAndEnabled()) Shape();
    else Stop();
}

void LightningPath::Stop() {
    mSecondsLeft = 0;
    if (auto* line = GetComponent<LineRenderer>()) line->SetEnabled(false);
}

void LightningPath::LateUpdate() {
    if (IsShowing()) Trigger(mSecondsLeft - Time::DeltaTime());
}

/// Creates the points of the line: a bolt from each object to the next one.
void LightningPath::Shape() {
    auto& line = Object().GetOrAddComponent<LineRenderer>();
    line.useWorldSpace = true;
    line.positions.clear();
    // Use a separate random sequence, so that the game's own isn't affected. Its seed changes once per
    // `flickerInterval`, and the bolt keeps its shape in between.
    RandomSequence random(ToLong(Time::Now() / std::max(flickerInterval, 1e-3f)));
    for (const Ref<SceneObject>& object : pathObjects) {
        if (object && object->ActiveInHierarchy())
            AddBolt(line.positions, object->GetTransform().Position() + offset, random);
    }
    line.SetEnabled(line.positions.size() > 1);
}

void LightningPath::AddBolt(std::vector<Vector3>& points, const Vector3& to, RandomSequence& random) const {
    constexpr int kMaxSegments = 64;
    const Vector3 from = points.empty() ? to : points.back();
    const int segments = std::clamp(ToInt(Distance(from, to) / std::max(segmentLength, 0.01f)), 1, kMaxSegments);
    for (int i = 1; i < segments; ++i) {
        const Vector3 aside = ProjectOnPlane(random.InsideUnitSphere(), to - from) * jitter;
        points.push_back(Lerp(from, to, float(i) / segments) + aside);
    }
    points.push_back(to);
}

REGISTER_COMPONENT(LightningPath)

}  // namespace Quillory
