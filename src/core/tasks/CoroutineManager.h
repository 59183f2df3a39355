#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <vector>

#include "core/managers/IManager.h"
#include "engine/scene/Component.h"

namespace Quillory {

/// Runs routines for everybody, also for objects that are no components, and tells when they have ended. One
/// that is a method of a `Tracked` class ends with its object.
class CoroutineManager final : public Component, public IManager {
public:
    bool Init() override { return true; }
    void Terminate() override {}

    /// Starts a routine; `finish` runs when it ends by itself. No handle, and nothing starts, while the manager's
    /// object is inactive.
    RoutineHandle StartCoroutine(Routine func, const OwnedDelegate<void()>& finish = {});
    /// Starts the routine to which `NameRoutine` gave that name; an unknown name is an error line.
    RoutineHandle StartCoroutine(const std::string& methodName, const OwnedDelegate<void()>& finish = {});
    void NameRoutine(const std::string& methodName, const OwnedDelegate<Routine()>& make) { mNamed[methodName] = make; }
    /// Starts the routine of `MakeCoroutine`. `StopCoroutine` does not reach one that was started this way.
    RoutineHandle StartCoroutine(const OwnedDelegate<void()>& func, const OwnedDelegate<bool()>& endCheck = {});
    /// Calls `func` once, then asks once a frame whether that is the end; without a check it ends one frame later.
    static Routine MakeCoroutine(OwnedDelegate<void()> func, OwnedDelegate<bool()> endCheck = {});

    /// Stops a routine by the handle of the first `StartCoroutine`; other handles are ignored. `finish` is not called.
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
