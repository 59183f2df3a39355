#include "battle/PVE2GamePlayConstant.h"
#include "battle/combat/damage/LocalDamageInfoComponent.h"
#include "ecs/framework/CommonSystem.h"
#include "ecs/world/GameEntity.h"
#include "ecs/world/GameSystems.h"

namespace Quillory {

/// Shows queued damage numbers, at most `DamageNumPerFrame` per step across all monsters.
class LocalDamageDispatchSystem final : public CommonSystem<GameEntity>, public IFixedExecuteSystem {
public:
    LocalDamageDispatchSystem() : CommonSystem(Matcher::AllOf<LocalDamageInfoComponent>()) {}

    void FixedExecute() override {
        int32_t remaining = PVE2GamePlayConstant::Get().DamageNumPerFrame;
        for (GameEntity& entity : GetEntities()) {
            const Ref<LocalDamageInfoComponent> numbers = entity.localDamageInfoComponent();
            for (; remaining > 0 && numbers && numbers->GetCount() > 0; --remaining) numbers->ConsumeData();
            if (remaining <= 0) return;
        }
    }
};

REGISTER_SYSTEM(LocalDamageDispatchSystem)

}  // namespace Quillory
