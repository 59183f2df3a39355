#pragma once

#include <vector>

#include "engine/content/AssetRef.h"
#include "engine/content/FieldList.h"
#include "engine/math/Vector.h"
#include "engine/render/materials/Material.h"
#include "engine/scene/Component.h"

namespace Quillory {

class LineRenderer;

/// Works out the path of a throw that bounces off the ground, and draws it; on the scene's object "ParabolaNode".
///
/// A path is places, each with its seconds in w. It lasts until the next one is worked out. Its steps are as long as
/// the fixed ones.
class Parabola final : public Component {
public:
    /// The most steps of a path, and the most points of its line.
    static constexpr size_t renderPathLength = 100;
    /// The speed in metres a second at which the thrown thing comes to rest.
    static constexpr float minVelocityValue = 0.5f;

    AssetRef<Material> ParabolaMaterial;
    FIELDS(Parabola, ParabolaMaterial)

    /// The scene's component; none in a scene without it.
    static Parabola* Instance();

    /// Works out a path. The line ends ahead of the first bounce, the path goes on. Gravity pulls down.
    const std::vector<Vector4>& DrawParabolaLine(float& totalTime, bool isDrawLine, const Vector3& startPos,
                                                 const Vector3& direction, float velocityValue, float radius,
                                                 float gravity, float bounciness);
    /// Works out a path without a line. It takes the y of the world's gravity with its sign.
    const std::vector<Vector4>& DrawPhysicsParabolaLine(const Transform& start, const Vector3& velocity);
    void ClearLine();
    /// Drops path and line at the end of a battle.
    void ReleaseMemory();

protected:
    void OnDestroy() override { ReleaseMemory(); }

private:
    void CalculatePath(Vector3 position, Vector3 velocity, float radius, float gravity, float bounciness);
    void DrawLine();

    std::vector<Vector4> path;
    /// How many points of the path lie ahead of the first bounce.
    size_t index = 0;
    Ref<LineRenderer> lineRender;
};

}  // namespace Quillory
