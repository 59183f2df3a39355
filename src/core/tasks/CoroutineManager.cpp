#include "core/tasks/CoroutineManager.h"

#include "engine/scene/SceneObject.h"

namespace Quillory {

RoutineHandle CoroutineManager::StartCoroutine(Routine func, const Delegate<void()>& finish) {
    if (!Object().ActiveInHierarchy()) return {};
    // Both routines may end, and start others, before their start returns.
    const uint64_t id = ++mLastId;
    _coroutines.push_back({id, {}, {}});
    const RoutineHandle co = Component::StartCoroutine(std::move(func));
    const RoutineHandle wrapper = Component::StartCoroutine(CoWrapper(id, co, finish));
    for (CoItem& item : _coroutines) {
        if (item.id == id) item = {id, co, wrapper};
    }
    return wrapper;
}

Routine CoroutineManager::CoWrapper(uint64_t id, RoutineHandle co, Delegate<void()> finish) {
    co_await co;
    std::erase_if(_coroutines, [&](const CoItem& item) { return item.id == id; });
    if (finish.Alive()) finish();
}

RoutineHandle CoroutineManager::StartCoroutine(const Delegate<void()>& func, const Delegate<bool()>& endCheck) {
    return Component::StartCoroutine(MakeCoroutine(func, endCheck));
}

Routine CoroutineManager::MakeCoroutine(Delegate<void()> func, Delegate<bool()> endCheck) {
    if (func.Alive()) func();
    do {
        co_await NextFrame{};
    } while (endCheck.Alive() && !endCheck());
}

void CoroutineManager::StopCoroutine(const RoutineHandle& handle) {
    const auto item = std::ranges::find(_coroutines, handle, &CoItem::wrapper);
    if (!handle || item == _coroutines.end()) return;
    const CoItem stopped = *item;
    _coroutines.erase(item);
    Component::StopCoroutine(stopped.wrapper);
    Component::StopCoroutine(stopped.co);
}

}  // namespace Quillory
