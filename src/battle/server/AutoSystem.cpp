#include "battle/server/ActorBaseDataComponent.h"
#include "battle/server/ActorDataComponent.h"
#include "battle/server/GameServerUtil.h"
#include "ecs/framework/CommonSystem.h"
#include "engine/math/Numbers.h"
#include "engine/time/Time.h"
#include "protocol/messages/Enums.h"
#include "protocol/messages/TablesQToW.h"

namespace Quillory::LocalServer {

using namespace PbProtocol;

/// Heals living characters, refills their energy, and removes actors whose lifetime is over. Also runs during a pause.
class AutoSystem final : public CommonSystem<ServerEntity>, public IExecuteSystem {
public:
    AutoSystem() : CommonSystem(Matcher::AllOf<ActorDataComponent, ActorBaseDataComponent>()) {}

    void Execute() override {
        for (ServerEntity& entity : GetEntities()) {
            const ActorRef actor(&entity);
            const int32_t changes = UpdateActor(entity);
            // The client handles the message immediately. It may end the battle, which destroys the actor.
            if (changes != 0) GameServerUtil::SendActor(entity, changes);
            if (actor && actor->actorDataComponent()->Status == EActorStatus_Destroy) {
                GameServerUtil::World().RemoveActor(entity);
            }
        }
    }

private:
    /// Healing starts this many seconds after the last hit.
    static constexpr double kHealingPause = 5;
    /// Health and energy increase once in this many seconds, by at most these amounts.
    static constexpr double kStepTime = 1;
    static constexpr int32_t kMaxHealing = 2'500'000, kEnergyStep = 100;

    /// Updates the actor. Returns which of its data has changed, as `EActorInfoParseType` flags.
    static int32_t UpdateActor(ServerEntity& actor) {
        ActorDataComponent& data = *actor.actorDataComponent();
        const double now = Time::Now();
        int32_t changes = 0;
        if (actor.actorBaseDataComponent()->actorType == EActorType_Role && data.Status != EActorStatus_Dead) {
            if (Heal(data, now)) changes |= EActorInfoParseType_Property;
            if (Refill(data, now)) changes |= EActorInfoParseType_Skill;
        }
        // Despite its name, `lifeTime` is the time at which the actor is removed.
        const bool isLimited = data.lifeTime > 0;
        if (isLimited && now >= data.lifeTime) {
            data.Status = EActorStatus_Destroy;
            changes |= EActorInfoParseType_Status;
        }
        return changes;
    }

    /// Heals the actor if it is time to do so. Returns whether its health has changed.
    static bool Heal(ActorDataComponent& data, double now) {
        const int32_t maximum = data.GetProperty(PROPERTY_DATA_TYPE_HP, /*current=*/false);
        const int32_t current = data.GetProperty(PROPERTY_DATA_TYPE_HP, /*current=*/true);
        // The difference of two `int32_t` could overflow. `ToInt` limits it instead.
        const int32_t missing = ToInt(static_cast<double>(maximum) - current);
        if (missing <= 0 || now - data.hurtTimeMark <= kHealingPause || now - data.autoTimeMark <= kStepTime) {
            return false;
        }
        data.autoTimeMark = now;
        data.ModifyProperty(PROPERTY_DATA_TYPE_HP, std::min(missing, kMaxHealing));
        return true;
    }

    /// Adds energy for the actor's skill if it is time to do so. Returns whether the energy has changed.
    static bool Refill(ActorDataComponent& data, double now) {
        if (!data.skillInfosData) return false;
        const int32_t needed = data.skillInfosData->need_energyvalue;
        if (data.curEnergyValue == needed || now - data.autoEnergyMark <= kStepTime) return false;
        data.autoEnergyMark = now;
        data.curEnergyValue = std::min(data.curEnergyValue + kEnergyStep, needed);
        return true;
    }
};

REGISTER_SYSTEM(AutoSystem)

}  // namespace Quillory::LocalServer
