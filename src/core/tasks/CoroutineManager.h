#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <vector>

#include "core/managers/IManager.h"
#include "engine/scene/Component.h"

namespace Quillory {

/// Runs coroutines for any object, even one that isn't a component, and can call back when they end. A coroutine that
/// is a method of a `Tracked` class stops when its object is destroyed.
class CoroutineManager final : public Component, public IManager {
public:
    bool Init() override { return true; }
    void Terminate() override {}

    /// Starts a coroutine. `finish` is called when it ends, but not when it is stopped. If the manager's scene object
    /// is inactive, starts nothing and returns an empty handle.
    RoutineHandle StartCoroutine(Routine func, const OwnedDelegate<void()>& finish = {});
    /// Starts the coroutine that `NameRoutine` has registered under this name. Logs an error if there is none.
    RoutineHandle StartCoroutine(const std::string& methodName, const OwnedDelegate<void()>& finish = {});
    void NameRoutine(const std::string& methodName, const OwnedDelegate<Routine()>& make) { mNamed[methodName] = make; }
    /// Starts the coroutine that `MakeCoroutine` creates from these callbacks. `StopCoroutine` can't stop it.
    RoutineHandle StartCoroutine(const OwnedDelegate<void()>& func, const OwnedDelegate<bool()>& endCheck = {});
    /// Calls `func`, then calls `endCheck` once per frame until it returns true. If `endCheck` is empty, the coroutine
    /// ends in the next frame.
    static Routine MakeCoroutine(OwnedDelegate<void()> func, OwnedDelegate<bool()> endCheck = {});

    /// Stops a coroutine without calling its `finish`. Does nothing for coroutines that were started with the callbacks
    /// `func` and `endCheck`.
    void StopCoroutine(const RoutineHandle& handle);

private:
    struct CoItem {
        uint64_t id;
        RoutineHandle co;
        RoutineHandle wrapper;
    };
    struct Waiting;

    Routine CoWrapper(uint64_t id, RoutineHandle co, Delegate<void()> finish);

    std::vector<CoItem> _coroutines;
    uint64_t mLastId = 0;
    std::map<std::string, Delegate<Routine()>> mNamed;
};

}  // namespace Quillory
