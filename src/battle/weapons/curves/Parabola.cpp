#include "battle/weapons/curves/Parabola.h"

#include "battle/queries/QueryBuffers.h"
#include "battle/queries/RayQueries.h"
#include "core/base/ProfilerFactory.h"
#include "engine/physics/Physics.h"
#include "engine/render/LineRenderer.h"
#include "engine/render/Material.h"
#include "engine/scene/ComponentClass.h"
#include "engine/scene/SceneObject.h"
#include "engine/time/Time.h"

namespace Quillory {

Parabola* Parabola::Instance() {
    struct FoundParabola {
        Ref<Parabola> instance;
    };
    Ref<Parabola>& instance = Runtime::State<FoundParabola>().instance;
    if (!instance) {
        if (const SceneObject* node = SceneObject::Find("ParabolaNode")) instance = node->GetComponent<Parabola>();
    }
    return instance.Get();
}

const std::vector<Vector4>& Parabola::DrawParabolaLine(float& totalTime, bool isDrawLine, const Vector3& startPos, const Vector3& direction, float velocityValue, float radius, float gravity, float bounciness) {
    const auto profiler = ProfilerFactory::GetAndStartProfiler("DrawParabolaLine");
    CalculatePath(startPos, direction * velocityValue, radius, gravity, bounciness);
    if (isDrawLine) DrawLine();
    totalTime = path.back().w;
    return path;
}

const std::vector<Vector4>& Parabola::DrawPhysicsParabolaLine(const Transform& start, const Vector3& velocity) {
    CalculatePath(start.Position(), velocity, 0, Physics::Gravity().y, 0.4f);
    return path;
}

void Parabola::CalculatePath(Vector3 position, Vector3 velocity, float radius, float gravity, float bounciness) {
    const float frame = Time::DeltaTime();
    path.assign({{position.x, position.y, position.z, 0}});
    index = 1;
    bool bounced = false;
    while (velocity.Length() > minVelocityValue && path.size() <= renderPathLength) {
        velocity.y -= frame * gravity;
        const Vector3 step = velocity * frame, way = velocity.Normalized();
        int32_t ground = -1;
        GameCoreUtil::IsRaycastGround(position, way, step.Length() + radius, ground, true);
        position += step;
        if (ground >= 0) {
            const RaycastHit& hit = GameCoreUtil::Found().raycastHits[ground];
            position = hit.point + hit.normal * radius;
            velocity = Reflect(way, hit.normal) * velocity.Length() * bounciness;
            bounced = true;
        }
        path.push_back({position.x, position.y, position.z, path.back().w + frame});
        if (!bounced && index < renderPathLength) ++index;
    }
}

void Parabola::DrawLine() {
    if (!lineRender) {
        lineRender = &SceneObject::Create("ParabolaLine").AddComponent<LineRenderer>();
        lineRender->width = 0.2f;
        lineRender->SetSharedMaterial(ParabolaMaterial);
    }
    lineRender->positions.resize(index);
    for (size_t i = 0; i < index; ++i) lineRender->positions[i] = path[i].Xyz();
    lineRender->SetEnabled(true);
}

void Parabola::ClearLine() {
    if (lineRender) lineRender->SetEnabled(false);
}

void Parabola::ReleaseMemory() {
    if (lineRender) lineRender->Object().Destroy();
    lineRender = nullptr;
    path.clear();
}

REGISTER_COMPONENT(Parabola)

}  // namespace Quillory
