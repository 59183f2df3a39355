#pragma once

#include <map>

#include "battle/server/WorldModule.h"
#include "protocol/messages/Battle.h"
#include "protocol/messages/Forward.h"

namespace Quillory::LocalServer {

/// The battle that the local server runs, and the statistics of its actors.
class SceneDataComponent final : public IComponent {
public:
    /// The index of nobody, behind which those of the actors begin.
    static constexpr int32_t kNoPlayer = 1;

    int32_t sceneid = 1;
    const PbProtocol::SceneInfosData* sceneInfosData = nullptr;
    const PbProtocol::GameModeInfosData* gameModeInfosData = nullptr;
    /// When the round begins and ends, in milliseconds of the server's clock; -1 is no end.
    int64_t roundBeginTime = 0;
    int64_t roundOverTime = 0;
    int32_t localCamp = 1;
    int32_t localIndex = kNoPlayer;
    int64_t localId = 0;

    /// Finds the rows of scene and mode. False, with an error line and the rows as they were, when there is none.
    bool Init(int32_t sceneTableId);
    /// Whether a battle runs: from the entry of the player until the world is cleared.
    bool IsSetUp() const { return gameModeInfosData && localIndex != kNoPlayer; }

    void AddServerEntity(int32_t index);
    void RemoveServerEntity(int32_t index) { actorBattleInfos.erase(index); }
    PbProtocol::ActorBattleInfo* GetBattleInfo(int32_t index);

    /// Writes the room's description, once the battle is set up.
    void Searlize(PbProtocol::Battle2CRoomInfoNotify& battle2CRoomInfoNotify) const;

    /// What one deed of this `ESceneScoreType` adds to an actor's score.
    int32_t PointsFor(int32_t ruletype) const;
    /// The score that decides the battle.
    int32_t ScoreThreshold() const;

private:
    std::map<int32_t, PbProtocol::ActorBattleInfo> actorBattleInfos;
};

}  // namespace Quillory::LocalServer
