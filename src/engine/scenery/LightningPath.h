#pragma once

#include "engine/content/FieldList.h"
#include "engine/math/Random.h"

namespace Quillory {

/// A flickering bolt of lightning that connects several objects and follows them. Drawn by the `LineRenderer` on its
/// own object.
class LightningPath final : public Component {
public:
    /// The objects to connect, in this order. Inactive and destroyed objects are skipped.
    std::vector<Ref<SceneObject>> pathObjects;
    /// Offset from the position of each object to the point through which the bolt passes.
    Vector3 offset;
    /// Distance between the bends of the bolt, in metres.
    float segmentLength = 0.4f;
    /// How far the bolt can deviate from a straight line, in metres.
    float jitter = 0.25f;
    /// Seconds for which the bolt keeps its shape.
    float flickerInterval = 0.05f;

    FIELDS(LightningPath, pathObjects, offset, segmentLength, jitter, flickerInterval)

    /// Shows the bolt for the given time, in scaled seconds.
    void Trigger(float seconds);
    void Stop();
    bool IsShowing() const { return mSecondsLeft > 0; }

protected:
    void Awake() override { Stop(); }
    void LateUpdate() override;
    void OnDisable() override { Stop(); }

private:
    void Shape();
    void AddBolt(std::vector<Vector3>& points, const Vector3& to, RandomSequence& random) const;

    float mSecondsLeft = 0;
};

}  // namespace Quillory
