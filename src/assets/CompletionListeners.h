#pragma once

#include "engine/base/Debug.h"
#include "engine/base/StableList.h"

namespace Quillory {

/// Listeners that are called once when a load is done. An exception in one doesn't stop the others from being called.
template <class Result>
class CompletionListeners {
public:
    using Listener = Delegate<void(Result*)>;

    void Add(const Listener& listener) {
        if (mListeners.Empty()) mFirstRequest = ++sRequests;
        mListeners.Add(listener);
    }
    /// Sequence number of the oldest listener. Loads are sorted by this number, so that listeners are called in the
    /// order of their requests.
    uint64_t FirstRequest() const { return mFirstRequest; }
    void Remove(const Listener& listener) { mListeners.Remove(listener); }
    void Clear() { mListeners.Clear(); }

    /// Calls each listener once, and removes it. Listeners added during the call have to wait for the next call.
    void Call(Result* result) {
        mListeners.ForEach([&](const Listener& listener) {
            // Remove the listener before the call, so that it can add itself again. `listener` is a copy, so it stays
            // valid.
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
