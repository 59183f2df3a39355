#pragma once

#include <atomic>

namespace Quillory {

/// Everything that lives as long as the process: one plain struct a subject, made once when a thread first asks for it.
/// Tests and the end of the program reset them all, the newest first.
class Runtime {
public:
    template <class T>
    static T& State() {
        T* state = sState<T>.load(std::memory_order_acquire);
        return state ? *state : Make<T>();
    }

    /// Whether the state exists; for what must not come back to life while everything is released.
    template <class T>
    static bool Has() {
        return sState<T> != nullptr;
    }

    static void Reset();

private:
    /// Held while a state is made; making one may ask for others.
    struct Making {
        Making();
        ~Making();
    };

    template <class T>
    static T& Make() {
        const Making making;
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
