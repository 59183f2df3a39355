#pragma once

#include "engine/base/Delegate.h"
#include "engine/base/Guarded.h"
#include "engine/base/StableList.h"
#include "engine/content/FieldList.h"
#include "engine/scene/Methods.h"

namespace Quillory {

/// Names one added listener; no two are ever the same. The default names none.
struct ListenerHandle {
    uint64_t id = 0;

    static ListenerHandle New();
    explicit operator bool() const { return id != 0; }
    bool operator==(const ListenerHandle&) const = default;
};

/// A listener of a template: a method that a component of the object names with `METHODS`.
struct StoredListener {
    Ref<SceneObject> object;
    std::string method;
    /// A number or a text for the method, in place of the event's value.
    Json with;

    FIELDS(StoredListener, object, method, with)

    void Call(const MethodArgument& value) const;
};

/// The event of a widget. The template's listeners are called first, then those of code as they were added; one that
/// fails is logged and the others go on. What is added during a call waits for the next.
template <class... Arguments>
class UIEvent {
public:
    using Listener = OwnedDelegate<void(Arguments...)>;

    /// A copy has the template's listeners only.
    UIEvent() = default;
    UIEvent(const UIEvent& other) : stored(other.stored) {}
    UIEvent& operator=(const UIEvent& other) {
        stored = other.stored;
        return *this;
    }

    /// Each call adds one, also for the same function.
    ListenerHandle AddListener(const Listener& listener) {
        while (mListeners.RemoveFirst([](const Entry& entry) { return !entry.call.Alive(); })) {
        }
        const ListenerHandle handle = ListenerHandle::New();
        mListeners.Add({handle, listener});
        return handle;
    }
    /// In place of all that code has added.
    ListenerHandle SetListener(const Listener& listener) {
        RemoveAllListeners();
        return AddListener(listener);
    }
    void RemoveListener(ListenerHandle handle) {
        mListeners.RemoveFirst([&](const Entry& entry) { return entry.handle == handle; });
    }
    /// All that are equal to it.
    void RemoveListener(const Listener& listener) {
        while (mListeners.RemoveFirst([&](const Entry& entry) { return entry.call == listener; })) {
        }
    }
    /// Those of the template stay.
    void RemoveAllListeners() { mListeners.Clear(); }
    /// The first that code has added, or none.
    Listener FirstListener() {
        const Entry* first = mListeners.Find([](const Entry& entry) { return entry.call.Alive(); });
        return first ? first->call : Listener();
    }

    void Invoke(Arguments... arguments) {
        for (size_t i = 0; i < stored.size(); ++i) stored[i].Call(ArgumentOf(arguments...));
        mListeners.Walk(Additions::Wait, [&](const Entry& entry) {
            Guarded(typeid(ListenerHandle), "Invoke", [&] { entry.call(arguments...); });
        });
    }

    std::vector<StoredListener> stored;

    // As a list of these, so that the copy of a tree points them at its own objects.
    using value_type = StoredListener;
    auto begin() { return stored.begin(); }
    auto end() { return stored.end(); }

private:
    struct Entry {
        ListenerHandle handle;
        Listener call;
    };

    /// A stored method gets a single number or text, and nothing else.
    template <class... Values>
    static MethodArgument ArgumentOf(const Values&... values) {
        if constexpr (sizeof...(Values) != 1) {
            return {};
        } else if constexpr ((std::is_arithmetic_v<Values> && ...)) {
            return {.number = ToInt(values...), .real = float((values, ...))};
        } else if constexpr ((std::is_convertible_v<Values, std::string_view> && ...)) {
            return {.text = std::string(values...)};
        } else {
            return {};
        }
    }

    StableList<Entry> mListeners;
};

/// Stored as one listener or a list of them.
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
