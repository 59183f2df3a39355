#pragma once

#include "battle/server/WorldModule.h"
#include "engine/math/Quaternion.h"
#include "protocol/messages/Battle.h"
#include "protocol/messages/Forward.h"

namespace Quillory::LocalServer {

/// An actor's identity and spawn position. The local server ignores movement.
class ActorBaseDataComponent final : public IComponent {
public:
    int32_t actorFlag = 0;
    int32_t actorIcon = 0;
    int32_t actorItemId = 0;
    std::string actorName;
    int32_t actorTblId = 0;
    int32_t actorType = 0;
    int64_t id = 0;
    int32_t camp = 0;
    int32_t agentId = 0;
    /// Position in centimetres.
    PbProtocol::svector3 pos;
    /// Rotation. Each component is increased by 1, then multiplied by 100.
    PbProtocol::quaternion quaternion;
    const PbProtocol::ActorInfosData* actorInfosData = nullptr;

    /// Reads the spawn point from the game config. It is the same for all scenes and camps. If it is missing or
    /// malformed, logs an error and returns false.
    bool LoadBornPoint();
    void SetPos(const Vector3& position);
    void setQuaternion(const Quaternion& rotation);

    void Serialize(PbProtocol::ActorInfo& actorInfo) const;
};

}  // namespace Quillory::LocalServer
