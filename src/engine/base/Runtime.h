#pragma once

#include <atomic>

namespace Quillory {

/// Holds all process-wide state: one plain struct per subsystem, created on first access from any thread. `Reset`
/// destroys them in reverse order of creation, after each test and at the end of the program.
class Runtime {
public:
    template <class T>
    static T& State() {
        T* state = sState<T>.load(std::memory_order_acquire);
        return state ? *state : Make<T>();
    }

    /// Returns whether the state exists. Check this in code that may run during `Reset`, because `State` would create
    /// the state again.
    template <class T>
    static bool Has() {
        return sState<T> != nullptr;
    }

    static void Reset();

private:
    /// While in scope, prevents other threads from creating states. On the same thread, a state's constructor may
    /// create other states.
    struct CreationLock {
        CreationLock();
        ~CreationLock();
    };

    template <class T>
    static T& Make() {
        const CreationLock lock;
        if (!sState<T>) {
            sState<T> = new T();
            Keep([] { delete sState<T>.exchange(nullptr); });
        }
        return *sState<T>;
    }

    template <class T>
    static inline std::atomic<T*> sState = nullptr;

    static void Keep(void (*release)());
};

}  // namespace Quillory
