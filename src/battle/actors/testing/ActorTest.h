#pragma once

#include "actions/nodes/testing/NodeTest.h"
#include "protocol/messages/TablesAToF.h"

namespace Quillory {

/// Base of the tests of actors: a battle whose actors come from the server's messages, with rows and models of its
/// own. The local player has the id `kPlayerId` and is of camp 2. Change `actorRows` or add content, then `Enter`.
class ActorTest : public NodeTest {
protected:
    static constexpr int64_t kPlayerId = 42;
    /// Rows and items.
    static constexpr int32_t kHero = 1, kImp = 2, kBarrel = 3, kDrone = 4, kBoss = 5;
    /// The actions of hero and monster; the first two run until they are stopped, the last removes him after 0.3 s.
    static constexpr int32_t kAppear = 11, kFall = 12, kVanish = 13;

    ActorTest();

    /// Ends a battle that runs, and starts one of this `EGameModeType`. Football lets the dead wait 9 s.
    void Enter(int32_t mode = PbProtocol::EGameModeType_KillEvent);

    /// A whole record: alive, with 100 of 100 health, at x = index.
    PbProtocol::ActorInfo Record(int32_t index, int32_t row, int32_t camp, int64_t playerId = 0) const;
    void Send(const std::vector<PbProtocol::ActorInfo>& records, bool isEnterRoom = false, int32_t sceneStatus = 9);
    /// Sends a record, and makes the step that completes the actor.
    GameEntity& Spawn(int32_t index, int32_t row, int32_t camp, int64_t playerId = 0);
    GameEntity& SpawnPlayer(int32_t index = 1) { return Spawn(index, kHero, 2, kPlayerId); }
    void SendStatus(int32_t index, int32_t status);
    void SendProperty(int32_t index, int32_t type, int32_t now, int32_t max);
    GameEntity* Find(int32_t index) const { return battle->world().FindEntity(index); }

    PbProtocol::ActorInfos actorRows;
};

}  // namespace Quillory
