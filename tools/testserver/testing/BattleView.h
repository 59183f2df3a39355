#pragma once

#include <map>
#include <set>
#include <string>

#include "engine/ui/testing/UIDriver.h"

namespace Quillory {

class GameEntity;

/// Describes what the player sees in a battle and what the controls do. Used to check that two battles have the same
/// result. Numbers are rounded, so that a difference of one frame doesn't matter.
class BattleView {
public:
    /// What was observed: each entry has a name, such as "actor 1 health", and a description.
    using Facts = std::map<std::string, std::string>;

    explicit BattleView(const Delegate<void()>& runFrame) : mRunFrame(runFrame), mDriver(runFrame) {}

    /// Returns the current state of the windows, objects and actors.
    static Facts Capture();
    /// Moves the stick, presses each control for a moment, and returns what happened. Takes about 18 seconds of game
    /// time.
    Facts TryControls();

    /// Returns a line for each difference. If one side lacks a whole branch of objects, lists only the top of that
    /// branch.
    static std::string Differences(const Facts& expected, const Facts& seen);

    static std::set<int32_t> ActionsOf(const GameEntity& actor);
    /// Returns how visible the parts of the actor are, and the poses of its body and weapon.
    static std::string LooksOf(const GameEntity& actor);

private:
    /// Makes the player walk forward and back. Returns a description of the movement.
    std::string Walk();
    /// Presses the control and returns everything that happens until two seconds after its release.
    std::string Try(const std::string& control, float seconds);

    Delegate<void()> mRunFrame;
    UIDriver mDriver;
};

}  // namespace Quillory
