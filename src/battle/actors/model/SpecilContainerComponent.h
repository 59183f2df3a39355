#pragma once

#include <deque>
#include <map>

#include "ecs/world/GameEntity.h"
#include "engine/scene/SceneObject.h"

namespace Quillory {

class EffectCtrl;

/// An effect that lasts for a while. Who queues it fills the first group of fields.
struct SpecilData {
    std::string path;
    /// The place in the world, the offset from it, and the direction.
    Vector3 position, posoffset, forward;
    /// Whether the effect stays on `parent`.
    bool isFollow = false;
    Ref<Transform> parent;
    /// With so many of this path on the entity, the newest lasts longer in place of a further one; 0 for any number.
    int32_t MaxCount = 0;
    /// How many seconds the effect lasts.
    float lifeTime = 0;

    double endTime = 0;
    Ref<SceneObject> gameObject;
};

/// The short-lived effects on an entity: timed ones, and single ones that follow it until they are removed.
class SpecilContainerComponent final : public IComponent {
public:
    /// The timed effects that show, by path.
    std::map<std::string, std::vector<SpecilData>, std::less<>> SpecilContainer;
    std::deque<SpecilData> addCommands;

    /// Queues an effect, to fill in. It starts with the next frame; the record lasts until then.
    SpecilData& AddSpecilData(std::string path) {
        return addCommands.emplace_back(SpecilData{.path = std::move(path)});
    }
    /// Shows an effect, one a path; none when it cannot be shown.
    EffectCtrl* AddSingleEffect(const std::string& effectPath, GameEntity& entity);
    void RemoveSingleEffect(const std::string& effectPath);

    void InternalDestroy() override;

private:
    std::map<std::string, Ref<EffectCtrl>> m_kSingleEffectMap;
};

}  // namespace Quillory
