#pragma once

#include "protocol/codec/Codec.h"
#include "testserver/battles/endurance/EnduranceTest.h"
#include "testserver/testing/BattleView.h"

namespace Quillory {

/// Base class for tests that play the same battle twice, once over a worse connection. A few seconds after the events
/// of a scenario, the screen and the controls must be the same in both battles. Actor 1 is the player and actor 3 a
/// teammate. Actors 2 and 4 are enemies.
class ScenarioTest : public EnduranceTest {
protected:
    using Facts = BattleView::Facts;
    /// A part of a scenario: something that a player does, or that happens to an actor.
    using ScenarioEvent = Delegate<void()>;

    /// Events that must have the same consequences whether the connection is good or bad.
    struct Scenario {
        std::string name;
        /// What happens before the connection fails, and while it is down.
        ScenarioEvent before, duringFailure;
    };

    ScenarioTest();

    /// Returns the scenarios for a mode, each with a single event or a few related ones. Those for "mode1" can be
    /// played in every mode.
    std::vector<Scenario> ScenariosOf(const std::string& mode);
    static std::string NamesOf(const std::vector<Scenario>& scenarios);

    /// Returns an event that consists of several others, one after another. Together, they must take less than five
    /// seconds: the connection may be down during the whole event, and the client doesn't tolerate a longer failure.
    ScenarioEvent Sequence(const std::vector<ScenarioEvent>& events);
    ScenarioEvent Kill(int32_t killer, int32_t victim);
    ScenarioEvent Revive(int32_t index);
    ScenarioEvent AddBuff(int32_t index, int32_t buff, int32_t milliseconds = 60'000);
    ScenarioEvent RemoveBuff(int32_t index, int32_t buff);
    ScenarioEvent Place(int32_t index, const Vector3& position);
    /// Makes the server handle the message as if the player's client had sent it.
    template <class Message>
    ScenarioEvent SendAs(int32_t player, int32_t id, const Message& message) {
        return [=, this] { Room().Receive(Room().players[player - 1], id, Encode(message)); };
    }
    ScenarioEvent SetWeapon(int32_t player, int32_t weapon);
    ScenarioEvent PerformAction(int32_t player, int32_t action);
    /// Makes the player pick up the first item of this type.
    ScenarioEvent PickUp(int32_t player, int32_t item);
    ScenarioEvent TakeBall(int32_t player);
    /// Kicks the ball along the pitch. Also tells the server where it comes to rest, as the player's client would.
    ScenarioEvent Kick(int32_t player);
    ScenarioEvent Score(int32_t player);
    ScenarioEvent Press(const std::string& control);
    ScenarioEvent Release();

    /// Plays the battle, and returns everything that the player sees and can do at the end. `fail(true)` is called to
    /// make the connection fail, and `fail(false)` to restore it.
    Facts PlayScenarios(const std::string& mode, const std::vector<Scenario>& scenarios, float seconds,
                        const Delegate<void(bool)>& fail = {});

    /// Each test plays a battle twice and compares the `Facts` of both. Returns whether the entry with this name may
    /// differ.
    virtual bool MayDiffer(const std::string& factName) const;

    /// A position far from where the player respawns.
    static constexpr Vector3 kFarAway{-15, 0, 8};
    UIDriver ui{[this] { RunFrames(1); }};
    BattleView view{[this] { RunFrames(1); }};

private:
    /// Applies the event to an actor, unless that actor has left.
    ScenarioEvent OnActor(int32_t index, const Delegate<void(TestServing::Actor&)>& event);
};

}  // namespace Quillory
