#pragma once

#include <map>
#include <set>
#include <string>

#include "engine/ui/testing/UIDriver.h"

namespace Quillory {

class GameEntity;

/// What the player sees of a battle and what his controls do, to compare two battles that should be alike. Numbers are
/// rounded, so that a frame more or less makes no difference.
class BattleView {
public:
    /// By place: what is there.
    using Facts = std::map<std::string, std::string>;

    explicit BattleView(const Delegate<void()>& runFrame) : mRunFrame(runFrame), mHands(runFrame) {}

    /// The windows, the things and the actors of this moment.
    static Facts See();
    /// Where the stick leads him, and what each control does, pressed for a moment. It takes some 18 seconds of the
    /// game.
    Facts TryControls();

    /// A line for each fact that differs; of what is only in one of them, the top.
    static std::string Differences(const Facts& expected, const Facts& seen);

    static std::set<int32_t> ActionsOf(const GameEntity& actor);
    /// How visible his parts are, and the poses of his body and weapon.
    static std::string LooksOf(const GameEntity& actor);

private:
    /// Forward and back.
    std::string Walk();
    /// All that comes of it until soon after its release.
    std::string Try(const std::string& control, float seconds);

    Delegate<void()> mRunFrame;
    UIDriver mHands;
};

}  // namespace Quillory
