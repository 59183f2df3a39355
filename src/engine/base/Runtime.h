#pragma once

namespace Quillory {

/// Everything that lives as long as the process: one plain struct a subject, made when it is first asked for. Tests
/// and the end of the program reset them all, the newest first.
class Runtime {
public:
    template <class T>
    static T& State() {
        if (!sState<T>) {
            sState<T> = new T();
            Keep([] {
                T* old = sState<T>;
                sState<T> = nullptr;
                delete old;
            });
        }
        return *sState<T>;
    }

    /// Whether the state exists; for what must not come back to life while everything is released.
    template <class T>
    static bool Has() {
        return sState<T> != nullptr;
    }

    static void Reset();

private:
    template <class T>
    static inline T* sState = nullptr;

    static void Keep(void (*release)());
};

}  // namespace Quillory
