#pragma once

#include "ecs/world/GameComponents.h"
#include "engine/base/NotBuiltYet.h"

namespace Quillory {

/// The entrances of elites and bosses; on the scene entity of the monster mode.
class ActorBornEffectComponent final : public IComponent {
public:
    void InitLevelCutsceneConfig(int32_t /*pveId*/) {
        NotBuiltYet("ActorBornEffectComponent::InitLevelCutsceneConfig");
    }
    /// Of the level's boss at this place, in seconds of the logic clock.
    void SetBossBornLogicTime(int32_t /*place*/, int32_t /*seconds*/) {
        NotBuiltYet("ActorBornEffectComponent::SetBossBornLogicTime");
    }
    /// Seconds of the logic clock; 0 for an unknown one.
    int32_t GetBossBornLogicTime(int32_t /*bossActorId*/) const {
        NotBuiltYet("ActorBornEffectComponent::GetBossBornLogicTime");
        return 0;
    }

    void RestoreBossCutscene(uint64_t /*entityIndex*/) { NotBuiltYet("ActorBornEffectComponent::RestoreBossCutscene"); }
    void InitBossCutscene(int32_t /*bossEntityIndex*/, int32_t /*bossIndex*/) {
        NotBuiltYet("ActorBornEffectComponent::InitBossCutscene");
    }
    static void SetBossInitPos(GameEntity& /*scene*/, GameEntity& /*boss*/) {
        NotBuiltYet("ActorBornEffectComponent::SetBossInitPos");
    }
    static void SetPlayerInitPosAndDir(GameEntity& /*scene*/, GameEntity& /*player*/) {
        NotBuiltYet("ActorBornEffectComponent::SetPlayerInitPosAndDir");
    }
    static void SetBossFightAirWallActive(bool /*bActive*/) {
        NotBuiltYet("ActorBornEffectComponent::SetBossFightAirWallActive");
    }
};

}  // namespace Quillory
