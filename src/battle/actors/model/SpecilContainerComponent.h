#pragma once

#include <deque>
#include <map>

#include "ecs/world/GameEntity.h"
#include "engine/scene/SceneObject.h"

namespace Quillory {

class EffectCtrl;

/// An effect that lasts for a while. The caller fills in the first group of fields.
struct SpecilData {
    std::string path;
    /// Position in the world, offset from that position, and direction.
    Vector3 position, posoffset, forward;
    /// Whether the effect follows `parent`.
    bool isFollow = false;
    Ref<Transform> parent;
    /// Maximum number of effects with this path on the entity; 0 for no limit. When it is reached, the newest effect is
    /// extended instead of starting another one.
    int32_t MaxCount = 0;
    /// Duration in seconds.
    float lifeTime = 0;

    double endTime = 0;
    Ref<SceneObject> gameObject;
};

/// Short-lived effects on an entity: timed ones, and single ones that follow the entity until they are removed.
class SpecilContainerComponent final : public IComponent {
public:
    /// Running timed effects, by path.
    std::map<std::string, std::vector<SpecilData>, std::less<>> SpecilContainer;
    std::deque<SpecilData> addCommands;

    /// Queues an effect for the caller to fill in. It starts in the next frame, which invalidates the reference.
    SpecilData& AddSpecilData(std::string path) {
        return addCommands.emplace_back(SpecilData{.path = std::move(path)});
    }
    /// Shows an effect that follows the entity, or returns the one that is already shown for this path. Returns null if
    /// it can't be shown.
    EffectCtrl* AddSingleEffect(const std::string& effectPath, GameEntity& entity);
    void RemoveSingleEffect(const std::string& effectPath);

    void InternalDestroy() override;

private:
    std::map<std::string, Ref<EffectCtrl>> m_kSingleEffectMap;
};

}  // namespace Quillory
