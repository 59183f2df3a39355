#pragma once

#include <any>
#include <string>

#include "core/events/EventDefine.h"
#include "core/events/MassObjectPool.h"
#include "engine/base/Delegate.h"
#include "engine/base/Ref.h"
#include "engine/math/Vector.h"

namespace Quillory {

class GameEntity;
class SceneObject;

/// Event parameters. `EventDefine.h` or the event's `EVENT_RECORD` says which fields are used; all other fields keep
/// their default values. The object is reused after the dispatch, so handlers must copy any values they need later, and
/// store entities as `EntityRef`.
struct EvtParam : Pooled {
    bool bParam = false;
    int32_t iParam = 0;
    int32_t iParam2 = 0;
    int32_t iParam3 = 0;
    int32_t iParam4 = 0;
    int32_t iParam5 = 0;
    int32_t iParam6 = 0;
    float fParam = 0;
    float fParam2 = 0;
    GameEntity* eParam = nullptr;
    int64_t lParam = 0;
    int64_t lParam2 = 0;
    uint64_t ulParam = 0;
    std::string sParam;
    std::string sParam2;
    /// A pointer to further data, such as `const BattleInfo*`.
    std::any oParam;
    Ref<SceneObject> gameObject;
    Vector3 position;

    void Reset();
};

/// An event as it is passed to handlers. Because it converts to its parameters, a handler can be any method that takes
/// a `const Event&`, a `const EvtParam&`, the event's record (see `EventRecord`), or nothing.
struct Event : Pooled {
    int32_t evtName = Event_Null;
    EvtParam* evtParam = nullptr;

    /// Creates an event for calling a handler directly, without an event bus.
    static Event Create(int32_t evtName, EvtParam* evtParam);

    void Reset() { *this = Event(); }

    /// Returns the event's parameters, or default ones if it has none.
    operator const EvtParam&() const;
    /// Returns the event's parameters as a record.
    template <class Record>
        requires requires { Record::kEvent; }
    operator Record() const;
};

using EventDelegate = OwnedDelegate<void(const Event&)>;

}  // namespace Quillory
