#pragma once

#include <any>
#include <cstddef>
#include <cstdint>
#include <optional>
#include <span>
#include <unordered_map>

#include "core/events/EventDispatcher.h"

namespace Quillory {

/// A listener for any `EventDispatcher`. Unlike `EasyEventListener`, it accepts handlers without an owner. Unused: the
/// game listens with `Subscriptions`.
class EventListener final : public IEventListener {
public:
    using Handler = Delegate<void(const Event&)>;

    void AddListen(int32_t evtName, const Handler& cb);
    void RemoveListen(int32_t evtName, const Handler& cb);
    void RemoveListen(int32_t evtName);
    void RemoveAll();

    void HandleEvent(const Event& evt) override;

    /// Returns the argument at `index`, or nullopt if there is none. Throws if the argument isn't a T.
    template <class T>
    static std::optional<T> GetArg(std::span<const std::any> args, size_t index) {
        if (index >= args.size() || !args[index].has_value()) return std::nullopt;
        return std::any_cast<T>(args[index]);
    }

private:
    std::unordered_map<int32_t, StableList<Handler>> _dic;
};

}  // namespace Quillory
