#include "core/lua/ScriptRoutines.h"

#include "core/lua/binding/ScriptExport.h"
#include "core/lua/binding/ScriptValue.h"

namespace Quillory {

namespace {

struct Runner {
    Ref<Component> component;
};

/// Runs a script's coroutine. `step` resumes the coroutine until it yields, and returns whether it will continue, and
/// what it is waiting for.
Routine Run(ScriptFunction step) {
    for (;;) {
        const auto [goesOn, wait] = step.Call<std::tuple<bool, ScriptValue>>();
        if (!goesOn) co_return;
        if (wait.Is<double>()) {
            co_await Seconds{wait.To<float>()};
        } else if (wait.Is<std::string>()) {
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
