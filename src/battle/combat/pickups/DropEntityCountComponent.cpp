#include "battle/combat/pickups/DropEntityCountComponent.h"

#include "battle/BattleHelpers.h"
#include "battle/BattleWorld.h"
#include "battle/NotifyEvents.h"
#include "battle/UtilState.h"
#include "battle/actors/state/ActorDataComponent.h"
#include "battle/events/PickUpEvents.h"
#include "battle/match/MatchTips.h"
#include "battle/match/SceneInfoComponent.h"
#include "core/events/RaiseEvent.h"
#include "ecs/framework/CommonSystem.h"
#include "ecs/world/GameSystems.h"
#include "protocol/messages/Battle.h"
#include "protocol/messages/Enums.h"

namespace Quillory {

using namespace PbProtocol;

void DropEntityCountComponent::SetData(const DropEntityInfo& info) {
    if (!info.entity.empty()) dropEntityInfos.push_back({info.index, info.entity.front()});
}

class DropEntityNotifyEvent final : public NotifyEvent<DropEntityNotifyEvent> {
    void Handle(const Message* message) override {
        auto* counts = GetSceneComponent<DropEntityCountComponent>();
        if (!message || !counts) return;
        for (const DropEntityInfo& info : message->dropEntityList) counts->SetData(info);
    }
};

/// Uses the number of collected items that an actor carries as the actor's score, and notifies the HUD.
class DropEntityCountSystem final : public CommonSystem<GameEntity>, public IFixedExecuteSystem {
public:
    DropEntityCountSystem() : CommonSystem(Matcher::AllOf<DropEntityCountComponent>()) {}

    void FixedExecute() override {
        for (GameEntity& scene : GetEntities()) {
            const Ref<DropEntityCountComponent> counts(scene.GetComponent<DropEntityCountComponent>());
            // `counts` becomes null if a listener of the announcement ends the battle.
            while (counts && !counts->dropEntityInfos.empty()) {
                const DropEntity info = counts->dropEntityInfos.front();
                counts->dropEntityInfos.pop_front();
                Announce(info);
            }
        }
    }

private:
    /// Only the fishing mode, the tutorial (which is also about collecting fish) and the monster mode use the number of
    /// collected items.
    static void Announce(DropEntity info) {
        const SceneInfoComponent* scene = GetSceneInfo();
        const int32_t mode = scene ? scene->gameModeId : 0;
        const bool isFishingMode = mode == EGameModeType_DropEntity || mode == EGameModeType_NewGuide;
        if (!isFishingMode && mode != EGameModeType_PVE) return;
        GameEntity* actor = FindEntity(info.index);
        if (!actor) return;
        // Check this before raising the event, because a listener may destroy the actor.
        const bool showsTip =
            isFishingMode && actor->isLocalPlayer() && SharedWithScripts().isSceneInitOver && scene->openGuideTips;

        if (ActorDataComponent* data = actor->actorDataComponent()) data->score = info.count;
        RaiseEvent(DropEntityInfoEvent{.actorIndex = info.index, .actor = actor, .count = info.count});
        if (showsTip) ShowGuideTip(TipFor(info.count));
    }

    /// Returns the key of the advice for a player who carries the given number of fish.
    static const char* TipFor(int32_t fishCount) {
        if (fishCount == 0) return "tutorial_fish_2";
        return fishCount == 1 ? "tutorial_fish_3" : "tutorial_fish_4";
    }
};

REGISTER_ENTITY_COMPONENT(DropEntityCountComponent)
REGISTER_NOTIFY_EVENT(DropEntityNotifyEvent)
REGISTER_SYSTEM(DropEntityCountSystem)

}  // namespace Quillory
