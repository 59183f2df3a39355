#pragma once

#include <string>

#include "core/lua/binding/ScriptValue.h"
#include "core/managers/Manager.h"
#include "engine/scene/SceneObject.h"

namespace Quillory {

/// Helpers for the battle windows. Other headers add more functions to this namespace.
namespace HudUtil {

/// Returns the fill ratio `now / max`; 0 if `max` is 0.
constexpr float Ratio(double now, double max) {
    return max == 0 ? 0 : static_cast<float>(now / max);
}
/// Formats a time as minutes and seconds, such as "2:07". Negative times are treated as 0.
std::string ClockText(int32_t seconds);
/// Returns the localized text for a player's rank.
std::string RankText(int64_t rank);

/// Returns the element at `index`, or a default value if the index is out of range.
template <class T>
T At(const std::vector<T>& list, int64_t index) {
    return index >= 0 && static_cast<size_t>(index) < list.size() ? list[index] : T();
}

/// Returns a model from the window's arguments; null if the argument is missing or not an object.
template <class Model>
std::shared_ptr<Model> ModelAt(const ScriptValues& args, size_t index) {
    return index < args.size() && args[index].Is<ScriptObject>() ? args[index].To<std::shared_ptr<Model>>() : nullptr;
}

/// Returns whether more than `seconds` of real time have passed since `last`. If so, also sets `last` to the current
/// time.
bool ResetIfElapsed(double& last, double seconds);

/// Returns the `valueInt` of a game config row, or `missing` if there is no such row.
int32_t ConfigInt(std::string_view name, int32_t missing = 0);
std::string Localize(const std::string& key, const std::string& file);

}  // namespace HudUtil

}  // namespace Quillory
