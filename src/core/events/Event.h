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

/// What an event tells. `EventDefine.h` or its `EVENT_RECORD` says which fields it fills; the others keep these values.
/// The bus takes the record back after the dispatch, so handlers copy what they keep, an entity as `EntityRef`.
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
    /// A pointer to whatever the event is about, such as `const BattleInfo*`.
    std::any oParam;
    Ref<SceneObject> gameObject;
    Vector3 position;

    void Reset();
};

/// One event on its way to the handlers.
struct Event : Pooled {
    int32_t evtName = Event_Null;
    EvtParam* evtParam = nullptr;

    /// Makes an event for calling a handler directly, without a bus.
    static Event Create(int32_t evtName, EvtParam* evtParam);

    void Reset() { *this = Event(); }
};

using EventDelegate = OwnedDelegate<void(const Event&)>;

}  // namespace Quillory
