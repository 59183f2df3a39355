#include "core/tasks/CoroutineManager.h"

#include "engine/base/Debug.h"
#include "engine/scene/SceneObject.h"

namespace Quillory {

RoutineHandle CoroutineManager::StartCoroutine(Routine func, const OwnedDelegate<void()>& finish) {
    if (!Object().ActiveInHierarchy()) return {};
    // Add the entry first: before `Component::StartCoroutine` returns, the coroutine may already end or start other
    // coroutines.
    const uint64_t id = ++mLastId;
    _coroutines.push_back({id, {}, {}});
    const RoutineHandle co = Component::StartCoroutine(std::move(func));
    // The wrapper waits for the coroutine, removes the entry, and calls `finish`.
    const RoutineHandle wrapper = Component::StartCoroutine(CoWrapper(id, co, finish));
    // `StopCoroutine` has to stop both. If the coroutine has already ended, there is no entry any more.
    for (CoItem& item : _coroutines) {
        if (item.id == id) item = {id, co, wrapper};
    }
    return wrapper;
}

/// Removes a coroutine from `_coroutines` when it ends. This is done in a destructor because a coroutine that fails
/// also destroys the `CoWrapper` that is waiting for it.
struct CoroutineManager::Waiting {
    ~Waiting() {
        std::erase_if(manager._coroutines, [this](const CoItem& item) { return item.id == id; });
    }
    CoroutineManager& manager;
    uint64_t id;
};

Routine CoroutineManager::CoWrapper(uint64_t id, RoutineHandle co, Delegate<void()> finish) {
    {
        const Waiting waiting{*this, id};
        co_await co;
    }
    finish();
}

RoutineHandle CoroutineManager::StartCoroutine(const std::string& methodName, const OwnedDelegate<void()>& finish) {
    const auto named = mNamed.find(methodName);
    Routine routine = named == mNamed.end() ? Routine(nullptr) : named->second.CallOr(Routine(nullptr));
    if (routine) return StartCoroutine(std::move(routine), finish);
    Debug::LogError("No coroutine is named {0}", methodName);
    return {};
}

RoutineHandle CoroutineManager::StartCoroutine(const OwnedDelegate<void()>& func,
                                               const OwnedDelegate<bool()>& endCheck) {
    return Component::StartCoroutine(MakeCoroutine(func, endCheck));
}

Routine CoroutineManager::MakeCoroutine(OwnedDelegate<void()> func, OwnedDelegate<bool()> endCheck) {
    func();
    do {
        co_await NextFrame{};
    } while (!endCheck.CallOr(true));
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
