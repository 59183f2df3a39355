#pragma once

#include <vector>

#include "ecs/world/BattleTurns.h"
#include "protocol/messages/Forward.h"

namespace Quillory {

/// The actions of an entity that events cut short, and the events since the last fixed step. Hit types are bits of
/// `PbProtocol::EPhysicsHitType`.
class InterruptComponent final : public IComponent, public IBattleTurns {
public:
    struct Registration {
        int32_t actionId;
        int32_t hitTypes;
    };
    /// The registered actions, in the order of their registration.
    using Table = std::vector<Registration>;

    /// The next step stops every registered action, if `isDirty` is set too.
    bool forceInterrupt = false;
    bool isDirty = false;

    /// Registers an action. Its first hit types stay.
    void AddInterruptData(int32_t actionId, bool isAction, int32_t hitTypes);
    void RemoveInterruptData(int32_t actionId, bool isAction);
    bool IsRegistered(int32_t actionId, bool isAction) const;
    const Table& GetInterruptActionDic() const { return interruptActionDic; }
    const Table& GetInterruptSkillDic() const { return interruptSkillDic; }

    void AddHitStatus(int32_t hitTypes) {
        hitStatus |= hitTypes;
        isDirty = true;
    }
    /// Whether any of these hit types was raised.
    bool HaveHitStatus(int32_t hitTypes) const { return (hitStatus & hitTypes) != 0; }
    int32_t GetHitStatus() const { return hitStatus; }
    void ResetHitStatus() { hitStatus = 0; }

    struct ServerInterrupt {
        int32_t actionId;
        bool isAction;
    };
    /// Queues a stop from the server: the next step stops the action by force, if it is registered then.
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
