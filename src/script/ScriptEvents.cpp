#include "core/events/RaiseEvent.h"
#include "core/lua/binding/ScriptExport.h"
#include "core/lua/binding/ScriptFunction.h"
#include "engine/scene/SceneObject.h"

namespace Quillory {

namespace {

/// Returns a copy of the event's data that scripts may keep, without the pointers that are only valid during the event.
std::shared_ptr<EvtParam> CopyForScripts(const EvtParam* source) {
    if (!source) return nullptr;
    auto copy = std::make_shared<EvtParam>(*source);
    copy->eParam = nullptr;
    copy->oParam.reset();
    return copy;
}

/// A script function that listens for an event. `AddEvent` always creates a new listener, even if the function already
/// has one.
struct ScriptListener : Tracked {
    ScriptListener(int32_t id, ScriptFunction callback) : event(id), function(std::move(callback)) {}

    EventDelegate Handler() { return Bind<&ScriptListener::OnEvent>(this); }
    /// Script errors are only logged. Otherwise, they would interrupt the system that has raised the event, and a
    /// battle could freeze.
    void OnEvent(const Event& source) {
        // Copy the reference before the call: the function may remove this listener.
        const std::shared_ptr<ScriptReference> call = function.Reference();
        if (call) call->CallBack<void>(source.evtName, CopyForScripts(source.evtParam));
    }

    int32_t event;
    ScriptFunction function;
};

struct ScriptListeners {
    std::vector<std::unique_ptr<ScriptListener>> all;
};

ScriptListener* AddEvent(int32_t localEvent, const ScriptFunction& luaFunc) {
    auto& all = Runtime::State<ScriptListeners>().all;
    ScriptListener& listener = *all.emplace_back(std::make_unique<ScriptListener>(localEvent, luaFunc));
    need(Manager::Get<EventManager>(), "event bus").AddListen(localEvent, listener.Handler());
    return &listener;
}

void RemoveEvent(int32_t localEvent, ScriptListener* handler) {
    if (!handler || handler->event != localEvent) return;
    if (auto* events = Manager::Get<EventManager>()) events->RemoveListen(localEvent, handler->Handler());
    std::erase_if(Runtime::State<ScriptListeners>().all,
                  [&](const auto& listener) { return listener.get() == handler; });
}

/// Raises an event. Listeners receive an `EvtParam` only if `iParam` is given.
void TriggerEvent(int32_t localEvent, std::optional<int32_t> iParam, std::optional<int32_t> iParam2,
                  std::optional<int32_t> iParam3) {
    if (!iParam) return RaiseEvent(localEvent);
    RaiseEvent(localEvent, [&](EvtParam& param) {
        param.iParam = *iParam;
        param.iParam2 = iParam2.value_or(0);
        param.iParam3 = iParam3.value_or(0);
    });
}

std::shared_ptr<EvtParam> GetEventParam() {
    return std::make_shared<EvtParam>();
}

}  // namespace

// The parameters of an event, which scripts can read and write under the same names.
SCRIPT_CLASS(EvtParam) {
    exports.Property<&EvtParam::bParam>();
    exports.Property<&EvtParam::iParam>();
    exports.Property<&EvtParam::iParam2>();
    exports.Property<&EvtParam::iParam3>();
    exports.Property<&EvtParam::iParam4>();
    exports.Property<&EvtParam::iParam5>();
    exports.Property<&EvtParam::iParam6>();
    exports.Property<&EvtParam::fParam>();
    exports.Property<&EvtParam::fParam2>();
    exports.Property<&EvtParam::lParam>();
    exports.Property<&EvtParam::lParam2>();
    exports.Property<&EvtParam::ulParam>();
    exports.Property<&EvtParam::sParam>();
    exports.Property<&EvtParam::sParam2>();
    exports.Property<&EvtParam::gameObject>();
    exports.Property<&EvtParam::position>();
}

SCRIPT_TABLE(Util) {
    exports.Function<&AddEvent>();
    exports.Function<&RemoveEvent>();
    exports.Function<&TriggerEvent>();
    exports.Function<&GetEventParam>();
}

}  // namespace Quillory
