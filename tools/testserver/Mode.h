#pragma once

#include <memory>
#include <optional>
#include <string_view>

#include "testserver/Actor.h"

namespace Quillory::TestServing {

class Room;
struct Player;

/// The rules of one game mode: a file in `modes` that ends with `REGISTER_MODE`. A mode without one is only a fight
/// until the time is up.
class Mode {
public:
    /// For an `EGameModeType`.
    static std::unique_ptr<Mode> Make(int32_t type, Room& room);
    using Maker = std::unique_ptr<Mode> (*)(Room&);
    /// With an `EGameRuleType`, it serves in place of the usual one where the mode's row has such a rule.
    static bool Register(int32_t type, Maker make, int32_t rule = 0);

    explicit Mode(Room& room) : mRoom(room) {}
    virtual ~Mode() = default;

    /// The roles are there, and no client yet.
    virtual void OnCreate() {}
    /// May add to what a client is told of the room.
    virtual void Describe(PbProtocol::Battle2CRoomInfoNotify&) {}
    /// In each step ahead of the opening, once a player is there; true as long as that has to wait.
    virtual bool HoldsOpening() { return false; }
    virtual void OnStart() {}
    /// The player has come into the running fight, mostly back after a broken link: he hears again what all have heard.
    virtual void OnReturn(Player&) {}
    /// In each step of the fight.
    virtual void Step() {}
    /// Ahead of the room; true when that has nothing more to do with it.
    virtual bool OnMessage(Player&, int32_t /*id*/, std::string_view /*body*/) { return false; }
    /// What the kill feed shows as its worth.
    virtual int32_t KillScore(const Actor& /*killer*/, const Actor& /*victim*/) { return 0; }
    /// He has a new weapon and its properties, of which nobody has heard yet.
    virtual void OnWeaponChange(Actor&) {}
    virtual void OnKill(Actor& /*killer*/, Actor& /*victim*/) {}
    /// Milliseconds until a dead role comes back; none for never. Those of the mode's rule.
    virtual std::optional<int64_t> ReviveDelay(const Actor&);

protected:
    Room& mRoom;
};

#define REGISTER_MODE(type, Class) REGISTER_MODE_WITH_RULE(type, 0, Class)
#define REGISTER_MODE_WITH_RULE(type, rule, Class)     \
    static const bool k##Class##type = Mode::Register( \
        PbProtocol::type, [](Room& room) -> std::unique_ptr<Mode> { return std::make_unique<Class>(room); }, rule);

}  // namespace Quillory::TestServing
