#pragma once

#include <list>

#include "engine/base/Delegate.h"
#include "testserver/Room.h"

namespace Quillory::TestServing {

/// A lobby and its battles on 127.0.0.1. The lobby answers a request for a scene with a port for that player alone. It
/// reads the config tables of its process. It is no part of the game, and has no defence against cheats.
class TestServer {
public:
    /// Throws when the port is taken.
    explicit TestServer(const ServerOptions& chosen = {});
    ~TestServer();

    /// Reads, answers and plays on, without waiting; the time is that of the server, in milliseconds.
    void Step(int64_t now);

    int Port() const;
    /// The last one made; none before the first. It lasts until the next one is made, at least.
    Room* LastRoom() { return mRooms.empty() ? nullptr : &mRooms.back(); }
    /// As a broken network would, on TCP; the player may come back.
    void CutLink(const Player& player);

    ServerOptions options;
    /// A hiccup of all battles' links: the rooms go on, and once it is over everything arrives at once.
    bool isStuck = false;
    /// Hears of rooms, and of messages that cannot be read.
    Delegate<void(const std::string&)> report;
    /// Hears of each message that the lobby gets.
    Delegate<void(int32_t id, std::string_view body)> onLobbyMessage;

private:
    class Lobby;
    struct Visitor;
    struct Seat;

    void StepLobby(int64_t now);
    void OpenRoom(int32_t sceneTblId, int64_t now);
    void StepSeat(Seat& seat, int64_t now);
    void DropFinishedRooms(int64_t now);

    std::unique_ptr<Lobby> mLobby;
    std::list<Visitor> mVisitors;
    std::list<Room> mRooms;
    std::list<Seat> mSeats;
    int64_t mLastRoomId = 0;
};

}  // namespace Quillory::TestServing
