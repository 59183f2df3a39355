#pragma once

#include <map>

#include "battle/server/WorldModule.h"
#include "protocol/messages/Battle.h"
#include "protocol/messages/Forward.h"

namespace Quillory::LocalServer {

/// The battle on the local server, and the statistics of its actors.
class SceneDataComponent final : public IComponent {
public:
    /// Placeholder index that means "no player". Actors have higher indices.
    static constexpr int32_t kNoPlayer = 1;
    static constexpr int32_t kPlayerCamp = 1;
    /// End of a round that isn't limited.
    static constexpr int64_t kNoEnd = -1;

    int32_t sceneid = 1;
    const PbProtocol::SceneInfosData* sceneInfosData = nullptr;
    const PbProtocol::GameModeInfosData* gameModeInfosData = nullptr;
    /// Start of the round, in milliseconds of the server's clock.
    int64_t roundBeginTime = 0;
    /// End of the round, in milliseconds of the server's clock, or `kNoEnd`.
    int64_t roundOverTime = 0;
    int32_t localCamp = kPlayerCamp;
    int32_t localIndex = kNoPlayer;
    int64_t localId = 0;

    /// Looks up the table rows of the scene and its mode. If one is missing, logs an error, keeps the old rows and
    /// returns false.
    bool Init(int32_t sceneTableId);
    /// Returns whether a battle is running: from the player's entry until the world is cleared.
    bool IsSetUp() const { return gameModeInfosData && localIndex != kNoPlayer; }

    void AddServerEntity(int32_t index);
    void RemoveServerEntity(int32_t index) { actorBattleInfos.erase(index); }
    PbProtocol::ActorBattleInfo* GetBattleInfo(int32_t index);

    /// Writes the description of the room. Only call this while a battle is running.
    void Searlize(PbProtocol::Battle2CRoomInfoNotify& battle2CRoomInfoNotify) const;

    /// Returns the points for one action of this `ESceneScoreType`, such as a kill.
    int32_t PointsFor(int32_t ruletype) const;
    /// Returns the score that decides the battle; 0 if there is none. If the mode lists several, returns the last one.
    int32_t ScoreThreshold() const;

private:
    std::map<int32_t, PbProtocol::ActorBattleInfo> actorBattleInfos;
};

}  // namespace Quillory::LocalServer
