#pragma once

#include "battle/server/WorldModule.h"
#include "engine/math/Quaternion.h"
#include "protocol/messages/Battle.h"
#include "protocol/messages/Forward.h"

namespace Quillory::LocalServer {

/// Who an actor is, and where he was made: the local server never learns of movement.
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
    /// The place in hundredths of a metre.
    PbProtocol::svector3 pos;
    /// The rotation, each component plus 1, in hundredths.
    PbProtocol::quaternion quaternion;
    const PbProtocol::ActorInfosData* actorInfosData = nullptr;

    /// Reads the born point, alike for all scenes and camps. False, with an error line, for a missing or malformed row.
    bool LoadBornPoint();
    void SetPos(const Vector3& position);
    void setQuaternion(const Quaternion& rotation);

    void Serialize(PbProtocol::ActorInfo& actorInfo) const;
};

}  // namespace Quillory::LocalServer
