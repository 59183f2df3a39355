/*
 * Reads the battery charge from the system's files and keeps it in the state of the run, so that
 * frequent calls don't access the files each time.
 */
#include "engine/application/Battery.h"

#include <fstream>

#include "engine/base/Clock.h"
#include "engine/base/Runtime.h"
#include "engine/files/Files.h"
#include "engine/math/Numbers.h"

namespace Quillory {

namespace {

struct BatteryState {
    std::string folder = "/sys/class/power_supply";
    float level = 1;
    std::optional<double> readAt;
};

float ReadCharge(const std::string& folder) {
    for (const std::string& name : Files::List(folder)) {
        // Skip the batteries of mice and gamepads, which have other names.
        if (!name.starts_with("BAT") && name != "battery") continue;
        int percent = 0;
        // An entry without a readable number, or with a negative one, is skipped, and the search
        // continues with the next entry.
        if (std::ifstream(folder + "/" + name + "/capacity") >> percent && percent >= 0)
            return Clamp01(percent / 100.0f);
    }
    return 1;
}

}  // namespace

float Battery::Level() {
    constexpr double kFreshFor = 30;
    BatteryState& state = Runtime::State<BatteryState>();
    const double now = Clock::Current().Steady();
    if (state.readAt && now - *state.readAt < kFreshFor) return state.level;
    // Also set if no battery is found, so the fallback of 1 is kept for 30 seconds as well.
    state.readAt = now;
    return state.level = ReadCharge(state.folder);
}

void Battery::SetFolder(std::string folder) {
    // This also clears `readAt`, so the next call of `Level` reads the new folder at once.
    Runtime::State<BatteryState>() = {std::move(folder)};
}

}  // namespace Quillory
