#pragma once

#include <string>

#include "core/lua/binding/ScriptValue.h"
#include "core/managers/Manager.h"
#include "engine/scene/SceneObject.h"

namespace Quillory {

/// What the battle's windows ask and count. The namespace goes on in other headers by subject.
namespace HudUtil {

/// How full a bar is, from its value and its maximum; 0 for a maximum of 0.
constexpr float Ratio(double now, double max) {
    return max == 0 ? 0 : static_cast<float>(now / max);
}
/// A time as a clock shows it, "2:07"; below 0 counts as 0.
std::string ClockText(int32_t seconds);
/// A place among the players, in words.
std::string RankText(int64_t rank);

/// An element of a list; an empty one for an index beyond it.
template <class T>
T At(const std::vector<T>& list, int64_t index) {
    return index >= 0 && static_cast<size_t>(index) < list.size() ? list[index] : T();
}

/// A model among the arguments of a window; none for anything else.
template <class Model>
std::shared_ptr<Model> ModelAt(const ScriptValues& args, size_t index) {
    return index < args.size() && args[index].Is<ScriptObject>() ? args[index].To<std::shared_ptr<Model>>() : nullptr;
}

/// Whether more than so many seconds of real time have passed since `last`, which then becomes now.
bool IsDue(double& last, double seconds);

/// The `valueInt` of a row of the game config; `missing` when there is no such row.
int32_t ConfigInt(std::string_view name, int32_t missing = 0);
std::string Localize(const std::string& key, const std::string& file);

}  // namespace HudUtil

}  // namespace Quillory
