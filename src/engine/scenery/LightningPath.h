#pragma once

#include "engine/content/FieldList.h"
#include "engine/math/Random.h"

namespace Quillory {

/// A flickering bolt from object to object, which follows them. The line renderer on its object shows it.
class LightningPath final : public Component {
public:
    /// Those that are gone or switched off are left out.
    std::vector<Ref<SceneObject>> pathObjects;
    /// Added to each object's place.
    Vector3 offset;
    /// Metres between two bends, and how far one strays at most.
    float segmentLength = 0.4f;
    float jitter = 0.25f;
    /// Seconds for which the bolt keeps one shape.
    float flickerInterval = 0.05f;

    FIELDS(LightningPath, pathObjects, offset, segmentLength, jitter, flickerInterval)

    /// Shows it from now on for so many scaled seconds.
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
