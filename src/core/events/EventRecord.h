#pragma once

#include "core/events/Event.h"
#include "engine/base/Each.h"

namespace Quillory {

/// A record: a struct that contains the parameters of an event as named fields. Scripts see them as members of
/// `EvtParam`, so `EVENT_RECORD` declares which member each field uses:
///
///     struct ScoreChangeEvent {
///         int32_t camp = 0, score = 0;
///         EVENT_RECORD(Quillory_ECS_UI_GameScoreChange, (camp, iParam), (score, iParam2))
///     };
///
/// `RaiseEvent(ScoreChangeEvent{...})` dispatches the event. A method that handles it can take a `ScoreChangeEvent`
/// instead of an `Event`. Other handlers can get the record with `ReadEvent<ScoreChangeEvent>(event)`.
template <class T>
concept EventRecord = requires { T::kEvent; };

// `CopyFields` calls `copy` for each declared pair. In the example above: `copy(record.camp, param.iParam)` and
// `copy(record.score, param.iParam2)`. The direction in which `copy` copies is up to the caller.
#define EVENT_RECORD(event, ...)                                          \
    static constexpr ::Quillory::EventDefine kEvent = event;              \
    static void CopyFields(auto& record, auto& param, const auto& copy) { \
        __VA_OPT__(QUILLORY_EACH(QUILLORY_COPY_PAIR, __VA_ARGS__))        \
    }
#define QUILLORY_COPY_PAIR(fieldAndSlot) QUILLORY_COPY_FIELD fieldAndSlot
#define QUILLORY_COPY_FIELD(field, slot) copy(record.field, param.slot);

/// Copies a record's fields to the event's parameters.
template <EventRecord Record>
void WriteEvent(const Record& record, EvtParam& param) {
    const auto writeField = []<class Parameter>(const auto& field, Parameter& parameter) {
        parameter = static_cast<Parameter>(field);
    };
    Record::CopyFields(record, param, writeField);
}

/// Converts an event's parameters to a record. A field stored in `oParam`, which can contain a value of any type, keeps
/// its default value if the type is wrong.
template <EventRecord Record>
Record ReadEvent(const EvtParam& param) {
    Record record;
    // `CopyFields` calls `readField` once for each field of the record, such as `camp`, and passes the parameter that
    // `EVENT_RECORD` has declared for this field, such as `param.iParam`.
    const auto readField = []<class Field, class Parameter>(Field& field, const Parameter& parameter) {
        if constexpr (std::is_same_v<Parameter, std::any>) {
            if (const auto* value = std::any_cast<Field>(&parameter)) field = *value;
        } else {
            field = static_cast<Field>(parameter);
        }
    };
    Record::CopyFields(record, param, readField);
    return record;
}

/// Returns the event's parameters, or default ones if it has none.
inline const EvtParam& ParamOf(const Event& event) {
    static const EvtParam none;
    return event.evtParam ? *event.evtParam : none;
}

template <EventRecord Record>
Record ReadEvent(const Event& event) {
    return ReadEvent<Record>(ParamOf(event));
}

inline Event::operator const EvtParam&() const {
    return ParamOf(*this);
}

template <class Record>
    requires requires { Record::kEvent; }
Event::operator Record() const {
    return ReadEvent<Record>(*this);
}

}  // namespace Quillory
