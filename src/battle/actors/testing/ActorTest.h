#pragma once

#include "actions/nodes/testing/NodeTest.h"
#include "protocol/messages/TablesAToF.h"

namespace Quillory {

/// Base class for tests of actors. Provides table rows and models for the actors, which are created by messages from
/// the server. The local player has the ID `kPlayerId`, and belongs to `kOwnCamp`. Change `actorRows` and add
/// content before calling `Enter`.
class ActorTest : public NodeTest {
protected:
    static constexpr int64_t kPlayerId = 42;
    /// IDs of actor rows and items.
    static constexpr int32_t kHero = 1, kImp = 2, kBarrel = 3, kDrone = 4, kBoss = 5;
    /// The teams. Monsters and things belong to `kNoCamp`.
    static constexpr int32_t kNoCamp = 0, kEnemyCamp = 1, kOwnCamp = 2;
    /// Actions that run when an actor appears, dies and is removed. `kAppear` and `kFall` run until they are stopped.
    /// `kVanish` removes the actor after 0.3 s.
    static constexpr int32_t kAppear = 11, kFall = 12, kVanish = 13;

    ActorTest();

    /// Starts a battle in the given `EGameModeType`. If a battle is already running, ends it first. The respawn delay
    /// is 9 s in football, and 5 s in other modes.
    void Enter(int32_t mode = PbProtocol::EGameModeType_KillEvent);

    /// Returns a record with all data that the server sends about an actor. The actor is alive, has full health (100),
    /// and its x coordinate is `index`.
    PbProtocol::ActorInfo Record(int32_t index, int32_t row, int32_t camp, int64_t playerId = 0) const;
    void Send(const std::vector<PbProtocol::ActorInfo>& records, bool isEnterRoom = false, int32_t sceneStatus = 9);
    /// Sends the message that creates an actor, and runs one step, so that the actor is complete.
    GameEntity& Spawn(int32_t index, int32_t row, int32_t camp, int64_t playerId = 0);
    GameEntity& SpawnPlayer(int32_t index = 1) { return Spawn(index, kHero, kOwnCamp, kPlayerId); }
    void SendStatus(int32_t index, int32_t status);
    void SendProperty(int32_t index, int32_t type, int32_t now, int32_t max);
    GameEntity* Find(int32_t index) const { return battle->world().FindEntity(index); }

    PbProtocol::ActorInfos actorRows;
};

}  // namespace Quillory
