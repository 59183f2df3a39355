#pragma once

#include <vector>

#include "ecs/world/BattleCallbacks.h"
#include "protocol/messages/Forward.h"

namespace Quillory {

/// Stores which hits interrupt which actions of the entity, and which hits have occurred since the last fixed step. The
/// types of hits are bits of `PbProtocol::EPhysicsHitType`.
class InterruptComponent final : public IComponent, public IBattleCallbacks {
public:
    struct Registration {
        int32_t actionId;
        int32_t hitTypes;
    };
    /// Registered actions, in order of registration.
    using Table = std::vector<Registration>;

    /// Whether the next step stops all registered actions. Only has an effect if `isDirty` is also set.
    bool forceInterrupt = false;
    bool isDirty = false;

    /// Registers an action and the hit types that interrupt it. Does nothing if the action is already registered.
    void AddInterruptData(int32_t actionId, bool isAction, int32_t hitTypes);
    void RemoveInterruptData(int32_t actionId, bool isAction);
    bool IsRegistered(int32_t actionId, bool isAction) const;
    const Table& GetInterruptActionDic() const { return interruptActionDic; }
    const Table& GetInterruptSkillDic() const { return interruptSkillDic; }

    void AddHitStatus(int32_t hitTypes) {
        hitStatus |= hitTypes;
        isDirty = true;
    }
    /// Returns whether any of these hit types has occurred since the last step.
    bool HaveHitStatus(int32_t hitTypes) const { return (hitStatus & hitTypes) != 0; }
    int32_t GetHitStatus() const { return hitStatus; }
    void ResetHitStatus() { hitStatus = 0; }

    struct ServerInterrupt {
        int32_t actionId;
        bool isAction;
    };
    /// Queues an interrupt from the server. The next step stops the action if it is registered by then.
    void AddSyncInterruptData(const PbProtocol::ActorInterruptData& data);
    std::vector<ServerInterrupt>& GetSyncInterruptDataList() { return serverSyncInterruptList; }

    void OnReconnect(GameEntity&) override { forceInterrupt = isDirty = true; }

private:
    Table interruptActionDic;
    Table interruptSkillDic;
    std::vector<ServerInterrupt> serverSyncInterruptList;
    int32_t hitStatus = 0;
};

}  // namespace Quillory
