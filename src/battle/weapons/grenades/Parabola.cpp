/*
 * Simulates a throw in fixed time steps, with gravity and bounces, and can show the part before
 * the first bounce as a line. Each point holds its position and, in `w`, the seconds since the
 * start. Both public path methods refill the same `path` and return a reference to it, so the next
 * call overwrites an earlier result, and `ReleaseMemory` empties it.
 */
#include "battle/weapons/grenades/Parabola.h"

#include "battle/queries/SphereRayQuery.h"
#include "core/profiling/ProfilerFactory.h"
#include "engine/base/Runtime.h"
#include "engine/physics/Physics.h"
#include "engine/render/LineRenderer.h"
#include "engine/render/materials/Material.h"
#include "engine/scene/ComponentClass.h"
#include "engine/scene/SceneObject.h"
#include "engine/time/Time.h"

namespace Quillory {

Parabola* Parabola::Instance() {
    struct ParabolaCache {
        Ref<Parabola> instance;
    };
    Ref<Parabola>& instance = Runtime::State<ParabolaCache>().instance;
    // Search again if the last one was destroyed, for example with its scene.
    if (!instance) {
        if (const SceneObject* node = SceneObject::Find("ParabolaNode")) instance = node->GetComponent<Parabola>();
    }
    return instance.Get();
}

const std::vector<Vector4>& Parabola::DrawParabolaLine(float& totalTime, bool isDrawLine, const Vector3& startPos,
                                                       const Vector3& direction, float velocityValue, float radius,
                                                       float gravity, float bounciness) {
    const auto profiler = ProfilerFactory::GetAndStartProfiler("DrawParabolaLine");
    CalculatePath(startPos, direction * velocityValue, radius, gravity, bounciness);
    if (isDrawLine) DrawLine();
    // `path` holds at least the start point, so this is 0 if the throw is too slow for a single
    // step.
    totalTime = path.back().w;
    return path;
}

const std::vector<Vector4>& Parabola::DrawPhysicsParabolaLine(const Transform& start, const Vector3& velocity) {
    CalculatePath(start.Position(), velocity, 0, Physics::Gravity().y, 0.4f);
    return path;
}

void Parabola::CalculatePath(Vector3 position, Vector3 velocity, float radius, float gravity, float bounciness) {
    // The step must not be the frame time: at a high frame rate, the limit on the number of steps would end the path in
    // mid-air.
    const float frame = Time::FixedDeltaTime();
    path.assign({{position.x, position.y, position.z, 0}});
    index = 1;
    bool bounced = false;
    SphereRayQuery ray;
    // Each bounce scales the speed by `bounciness`: with 0.4, 10 becomes 4. The size check also
    // bounds paths that never slow down, at `renderPathLength` steps plus the start point.
    while (velocity.Length() > minVelocityValue && path.size() <= renderPathLength) {
        velocity.y -= frame * gravity;
        const Vector3 step = velocity * frame, direction = velocity.Normalized();
        // `position` is the centre of the object, so the ray reaches `radius` beyond the step to
        // find surfaces that its front would touch.
        ray.RegisterQuery(position, direction, step.Length() + radius);
        ray.HandleRequest();
        position += step;
        if (const auto hit = ray.GetResult(); hit.isHit) {
            // Keeps the centre `radius` away from the surface, so that the next ray doesn't start
            // on it.
            position = hit.hitPoint + hit.hitNormal * radius;
            velocity = Reflect(direction, hit.hitNormal) * velocity.Length() * bounciness;
            bounced = true;
        }
        path.push_back({position.x, position.y, position.z, path.back().w + frame});
        // `DrawLine` only draws the points before the first bounce, whose number is `index`.
        if (!bounced && index < renderPathLength) ++index;
    }
}

void Parabola::DrawLine() {
    if (!lineRender) {
        lineRender = &SceneObject::Create("ParabolaLine").AddComponent<LineRenderer>();
        lineRender->width = 0.2f;
        lineRender->SetSharedMaterial(ParabolaMaterial);
    }
    // If the third step hits something, `path` has at least 4 points but `index` stays 3: the
    // start and two steps.
    lineRender->positions.resize(index);
    for (size_t i = 0; i < index; ++i) lineRender->positions[i] = path[i].Xyz();
    lineRender->SetEnabled(true);
}

void Parabola::ClearLine() {
    if (lineRender) lineRender->SetEnabled(false);
}

void Parabola::ReleaseMemory() {
    if (lineRender) lineRender->Object().Destroy();
    // Makes the next `DrawLine` create a new line object.
    lineRender = nullptr;
    path.clear();
}

REGISTER_COMPONENT(Parabola)

}  // namespace Quillory
