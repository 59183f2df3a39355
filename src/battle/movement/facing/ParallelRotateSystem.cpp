#include <algorithm>

#include "battle/actors/model/RenderTransformComponent.h"
#include "ecs/framework/CommonSystem.h"
#include "ecs/world/GameSystems.h"
#include "engine/time/Time.h"

namespace Quillory {

/// Spins the scene's items by one degree per second. Not parallel, despite the name: only the main thread may change
/// transforms.
class ParallelRotateSystem final : public CommonSystem<GameEntity>, public ISetupSystem, public IFixedExecuteSystem {
public:
    ParallelRotateSystem() : CommonSystem(Matcher::AllOf<RenderTransformComponent, RenderRotateComponent>()) {}

    void SetUp() override {
        OnEntityAdded.Add(Bind<&ParallelRotateSystem::OnAdded>(this));
        OnEntityRemoved.Add(Bind<&ParallelRotateSystem::OnRemoved>(this));
    }

    void FixedExecute() override {
        const Vector3 turn{0, Time::DeltaTime(), 0};
        for (const EntityRef& item : mSpinning) {
            Transform* root = item->renderTransformComponent()->GetRoot();
            if (root) root->SetLocalEulerAngles(root->LocalEulerAngles() + turn);
        }
    }

private:
    /// Maximum number of spinning items. Further items never spin.
    static constexpr size_t MAX_CACHE_SIZE = 512;

    void OnAdded(Group&, GameEntity& entity, int, IComponent*) {
        if (mSpinning.size() < MAX_CACHE_SIZE) mSpinning.emplace_back(&entity);
    }

    void OnRemoved(Group&, GameEntity& entity, int, IComponent*) {
        std::erase_if(mSpinning, [&](const EntityRef& item) { return !item || item == &entity; });
    }

    std::vector<EntityRef> mSpinning;
};

REGISTER_SYSTEM(ParallelRotateSystem)

}  // namespace Quillory
