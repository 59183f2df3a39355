#include "core/lua/ScriptRoutines.h"

#include "core/lua/binding/ScriptExport.h"
#include "core/lua/binding/ScriptValue.h"

namespace Quillory {

namespace {

struct Runner {
    Ref<Component> component;
};

/// Runs a script's coroutine. `step` resumes the coroutine until it yields. It returns whether the coroutine will
/// continue, and what it has yielded: a number to wait for that many seconds, any string to wait for the end of the
/// frame, or anything else to wait for the next frame.
Routine Run(ScriptFunction step) {
    for (;;) {
        const auto [continues, wait] = step.Call<std::tuple<bool, ScriptValue>>();
        if (!continues) co_return;
        const bool waitsForTime = wait.Is<double>(), waitsForEndOfFrame = wait.Is<std::string>();
        if (waitsForTime) {
            co_await Seconds{wait.To<float>()};
        } else if (waitsForEndOfFrame) {
            co_await EndOfFrame{};
        } else {
            co_await NextFrame{};
        }
    }
}

std::optional<RoutineHandle> StartRoutine(const ScriptFunction& step) {
    Component* component = Runtime::State<Runner>().component.Get();
    const RoutineHandle routine = component ? component->StartCoroutine(Run(step)) : nullptr;
    return routine ? std::optional(routine) : std::nullopt;
}

void StopCoroutine(const std::optional<RoutineHandle>& routine) {
    Component* component = Runtime::State<Runner>().component.Get();
    if (component && routine) component->StopCoroutine(*routine);
}

}  // namespace

void ScriptRoutines::RunOn(Component& component) {
    Runtime::State<Runner>().component = &component;
}

SCRIPT_TABLE(_G) {
    exports.Function<&StartRoutine>();
    exports.Function<&StopCoroutine>();
}

}  // namespace Quillory
