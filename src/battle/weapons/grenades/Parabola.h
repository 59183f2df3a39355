#pragma once

#include <vector>

#include "engine/content/AssetRef.h"
#include "engine/content/FieldList.h"
#include "engine/math/Vector.h"
#include "engine/render/materials/Material.h"
#include "engine/scene/Component.h"

namespace Quillory {

class LineRenderer;

/// Calculates and draws the path of a throw that bounces off the ground. Attached to the scene's object "ParabolaNode".
///
/// A path is a list of positions, one per fixed step. The w component of each position is its time in seconds. A path
/// is valid until the next one is calculated.
class Parabola final : public Component {
public:
    /// Maximum number of steps in a path, and of points in the drawn line.
    static constexpr size_t renderPathLength = 100;
    /// The path ends where the thrown object becomes slower than this, in metres per second.
    static constexpr float minVelocityValue = 0.5f;

    AssetRef<Material> ParabolaMaterial;
    FIELDS(Parabola, ParabolaMaterial)

    /// Returns the scene's `Parabola`. Null if there is none.
    static Parabola* Instance();

    /// Calculates a path, and draws it up to the first bounce if `isDrawLine` is set. Positive `gravity` pulls down.
    const std::vector<Vector4>& DrawParabolaLine(float& totalTime, bool isDrawLine, const Vector3& startPos,
                                                 const Vector3& direction, float velocityValue, float radius,
                                                 float gravity, float bounciness);
    /// Calculates a path without drawing it. The path bends upwards, because the function uses the physics engine's
    /// gravity, which is negative.
    const std::vector<Vector4>& DrawPhysicsParabolaLine(const Transform& start, const Vector3& velocity);
    void ClearLine();
    /// Deletes the last path and the drawn line. Called at the end of a battle.
    void ReleaseMemory();

protected:
    void OnDestroy() override { ReleaseMemory(); }

private:
    /// Replaces `path` with that of a sphere that starts with this position and velocity. Used for the flight itself as
    /// well as for the line that shows it in advance.
    void CalculatePath(Vector3 position, Vector3 velocity, float radius, float gravity, float bounciness);
    void DrawLine();

    std::vector<Vector4> path;
    /// Number of points before the first bounce.
    size_t index = 0;
    Ref<LineRenderer> lineRender;
};

}  // namespace Quillory
