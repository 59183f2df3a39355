#pragma once

#include "engine/base/Debug.h"
#include "engine/base/StableList.h"

namespace Quillory {

/// Listeners that hear once of a finished load. One that fails does not keep the others from hearing.
template <class Result>
class Completion {
public:
    using Listener = Delegate<void(Result*)>;

    void Add(const Listener& listener) {
        if (mListeners.Empty()) mFirstRequest = ++sRequests;
        mListeners.Add(listener);
    }
    /// A number that rises with the time at which the oldest of the listeners came.
    uint64_t FirstRequest() const { return mFirstRequest; }
    void Remove(const Listener& listener) { mListeners.Remove(listener); }
    void Clear() { mListeners.Clear(); }

    /// Calls each listener once. One that is added meanwhile waits for the next call.
    void Call(Result* result) {
        mListeners.Walk(Additions::Wait, [&](const Listener& listener) {
            mListeners.Remove(listener);
            try {
                listener(result);
            } catch (const std::exception& error) {
                Debug::LogException(error, "listener of a load");
            }
        });
    }

private:
    static inline uint64_t sRequests = 0;

    StableList<Listener> mListeners;
    uint64_t mFirstRequest = 0;
};

}  // namespace Quillory
