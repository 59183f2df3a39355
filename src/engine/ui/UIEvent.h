#pragma once

#include "engine/base/CallGuarded.h"
#include "engine/base/Delegate.h"
#include "engine/base/StableList.h"
#include "engine/content/FieldList.h"
#include "engine/scene/Methods.h"

namespace Quillory {

/// Identifies a listener that was added with `UIEvent::AddListener`. Every handle is unique, except the empty default.
struct ListenerHandle {
    uint64_t id = 0;

    static ListenerHandle New();
    explicit operator bool() const { return id != 0; }
    bool operator==(const ListenerHandle&) const = default;
};

/// A listener that is defined in an object template file, not in code. `method` is the name of a method that a
/// component of `object` lists in `METHODS`.
struct StoredListener {
    Ref<SceneObject> object;
    std::string method;
    /// Number or text to pass to the method instead of the event's value.
    Json with;

    FIELDS(StoredListener, object, method, with)

    void Call(const MethodArgument& value) const;
};

/// A widget event. First calls the listeners defined in the object template, then those added with `AddListener`, in
/// order. If a listener throws, the error is logged and the others are still called. A listener that is added while the
/// event is being raised isn't called until the next time.
template <class... Arguments>
class UIEvent {
public:
    using Listener = OwnedDelegate<void(Arguments...)>;

    /// Copying an event only copies the listeners defined in the object template, not those added with `AddListener`.
    UIEvent() = default;
    UIEvent(const UIEvent& other) : stored(other.stored) {}
    UIEvent& operator=(const UIEvent& other) {
        stored = other.stored;
        return *this;
    }

    /// Adds a listener. If the same listener is added twice, it is called twice.
    ListenerHandle AddListener(const Listener& listener) {
        mListeners.RemoveAll([](const Entry& entry) { return !entry.call.Alive(); });
        const ListenerHandle handle = ListenerHandle::New();
        mListeners.Add({handle, listener});
        return handle;
    }
    /// Removes all listeners that were added with `AddListener`, and then adds this one.
    ListenerHandle SetListener(const Listener& listener) {
        RemoveAllListeners();
        return AddListener(listener);
    }
    void RemoveListener(ListenerHandle handle) {
        mListeners.RemoveFirst([&](const Entry& entry) { return entry.handle == handle; });
    }
    /// Removes all listeners that are equal to `listener`.
    void RemoveListener(const Listener& listener) {
        mListeners.RemoveAll([&](const Entry& entry) { return entry.call == listener; });
    }
    /// Removes all listeners that were added with `AddListener`. Keeps those defined in the object template.
    void RemoveAllListeners() { mListeners.Clear(); }
    /// Returns the first listener that was added with `AddListener`; empty if there is none.
    Listener FirstListener() {
        const Entry* first = mListeners.Find([](const Entry& entry) { return entry.call.Alive(); });
        return first ? first->call : Listener();
    }

    void Invoke(Arguments... arguments) {
        for (size_t i = 0; i < stored.size(); ++i) stored[i].Call(ArgumentOf(arguments...));
        mListeners.ForEach([&](const Entry& entry) {
            CallGuarded(typeid(ListenerHandle), "Invoke", [&] { entry.call(arguments...); });
        });
    }

    std::vector<StoredListener> stored;

    // Lets code iterate over the stored listeners. After an object tree was copied, this is used to make the copied
    // listeners refer to the copied objects.
    using value_type = StoredListener;
    auto begin() { return stored.begin(); }
    auto end() { return stored.end(); }

private:
    struct Entry {
        ListenerHandle handle;
        Listener call;
    };

    /// Converts the event's argument for a stored listener, whose method can only receive a single number or string. An
    /// argument of another type isn't passed on.
    template <class Value>
    static MethodArgument ArgumentOf(const Value& value) {
        if constexpr (std::is_arithmetic_v<Value>) {
            return {.number = ToInt(value), .real = float(value)};
        } else if constexpr (std::is_convertible_v<Value, std::string_view>) {
            return {.text = std::string(value)};
        } else {
            return {};
        }
    }
    /// Events with no argument, or with several ones, don't pass anything to stored listeners.
    template <class... Values>
    static MethodArgument ArgumentOf(const Values&...) {
        return {};
    }

    StableList<Entry> mListeners;
};

/// An event is stored as a single listener or as a list of listeners.
template <class... Arguments>
struct FieldValue<UIEvent<Arguments...>> {
    using List = FieldValue<std::vector<StoredListener>>;

    static bool Read(const Json& json, UIEvent<Arguments...>& event, FieldContext& context) {
        return List::Read(json.Array() ? json : Json(Json::List{json}), event.stored, context);
    }
    static Json Write(const UIEvent<Arguments...>& event, const FieldContext& context) {
        return List::Write(event.stored, context);
    }
};

}  // namespace Quillory
