#pragma once

#include <memory>
#include <optional>
#include <string_view>

#include "testserver/Actor.h"

namespace Quillory::TestServing {

class Room;
struct Player;

/// The rules of a game mode. To add a mode, write a file in `modes` that ends with `REGISTER_MODE`. Without such a
/// file, a mode is just a fight until the time is up.
class Mode {
public:
    /// Returns the rules for an `EGameModeType`.
    static std::unique_ptr<Mode> Make(int32_t type, Room& room);
    using Factory = std::unique_ptr<Mode> (*)(Room&);
    /// Registers the class for a type of game mode. A class with a `rule` (an `EGameRuleType`) is only used for modes
    /// that have such a rule. Such modes use it instead of the class without a rule.
    static bool Register(int32_t type, Factory make, int32_t rule = 0);

    explicit Mode(Room& room) : mRoom(room) {}
    virtual ~Mode() = default;

    /// Called after the players' and bots' actors were created, before a client enters.
    virtual void OnCreate() {}
    /// Called before the room's description is sent to a client. Can add information to it.
    virtual void Describe(PbProtocol::Battle2CRoomInfoNotify&) {}
    /// Called in each step before the opening sequence, once a player has entered. Returns whether the sequence has to
    /// wait.
    virtual bool DelaysOpening() { return false; }
    virtual void OnStart() {}
    /// Called when a player enters a fight that is already running, usually after a reconnect. Must send the player
    /// everything about the mode that the other players already know.
    virtual void OnReturn(Player&) {}
    /// Called in each step of the fight.
    virtual void Step() {}
    /// Called before the room handles a message. Returns true if the room must not handle it.
    virtual bool OnMessage(Player&, int32_t /*id*/, std::string_view /*body*/) { return false; }
    /// Returns the score that the kill feed shows for the kill.
    virtual int32_t KillScore(const Actor& /*killer*/, const Actor& /*victim*/) { return 0; }
    /// Called after the actor's weapon and properties have changed, and before the clients are notified.
    virtual void OnWeaponChange(Actor&) {}
    virtual void OnKill(Actor& /*killer*/, Actor& /*victim*/) {}
    /// Returns the milliseconds until a dead player or bot respawns, or nullopt if it doesn't. By default, the time is
    /// set by the mode's respawn rule.
    virtual std::optional<int64_t> ReviveDelay(const Actor&);

protected:
    Room& mRoom;
};

#define REGISTER_MODE(type, Class) REGISTER_MODE_WITH_RULE(type, 0, Class)
#define REGISTER_MODE_WITH_RULE(type, rule, Class)     \
    static const bool k##Class##type = Mode::Register( \
        PbProtocol::type, [](Room& room) -> std::unique_ptr<Mode> { return std::make_unique<Class>(room); }, rule);

}  // namespace Quillory::TestServing
