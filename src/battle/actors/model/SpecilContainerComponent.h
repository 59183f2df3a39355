#pragma once

#include <deque>
#include <map>

#include "ecs/world/GameEntity.h"
#include "engine/scene/SceneObject.h"

namespace Quillory {

class EffectCtrl;

/// A temporary effect on an entity. The caller fills in all fields except the last two.
struct SpecilData {
    std::string path;
    /// World position of the effect, an offset from this position, and the direction in which the effect points.
    Vector3 position, posoffset, forward;
    /// Whether the effect follows `parent`.
    bool isFollow = false;
    Ref<Transform> parent;
    /// Maximum number of effects with this path on the entity; 0 for no limit. At the limit, no further effect starts.
    /// Instead, the newest one lasts longer.
    int32_t MaxCount = 0;
    /// Duration in seconds.
    float lifeTime = 0;

    double endTime = 0;
    Ref<SceneObject> gameObject;
};

/// The visual effects on an entity, such as the sparks of a hit. Some end after a given time. Others follow the entity
/// until they are removed.
class SpecilContainerComponent final : public IComponent {
public:
    /// Running effects that end after a given time. The key is the asset path of the effect.
    std::map<std::string, std::vector<SpecilData>, std::less<>> SpecilContainer;
    std::deque<SpecilData> addCommands;

    /// Queues an effect, and returns it for the caller to fill in. The reference is only valid until the next frame, in
    /// which the effect starts.
    SpecilData& AddSpecilData(std::string path) {
        return addCommands.emplace_back(SpecilData{.path = std::move(path)});
    }
    /// Shows an effect that follows the entity. If an effect with this path is already visible, returns that effect.
    /// Returns null if the effect can't be shown.
    EffectCtrl* AddSingleEffect(const std::string& effectPath, GameEntity& entity);
    void RemoveSingleEffect(const std::string& effectPath);

    void InternalDestroy() override;

private:
    std::map<std::string, Ref<EffectCtrl>> m_kSingleEffectMap;
};

}  // namespace Quillory
