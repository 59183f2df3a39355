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
/// `RaiseEvent(ScoreChangeEvent{...})` dispatches the event. `Subscriptions::Listen<&Board::OnScore>(this)` passes the
/// record to a method that takes a `ScoreChangeEvent`. Other handlers can get it with
/// `ReadEvent<ScoreChangeEvent>(event)`.
template <class T>
concept EventRecord = requires { T::kEvent; };

#define EVENT_RECORD(event, ...)                                          \
    static constexpr ::Quillory::EventDefine kEvent = event;              \
    static void CopyFields(auto& record, auto& param, const auto& copy) { \
        __VA_OPT__(QUILLORY_EACH(QUILLORY_COPY_PAIR, __VA_ARGS__))        \
    }
#define QUILLORY_COPY_PAIR(fieldAndSlot) QUILLORY_COPY_FIELD fieldAndSlot
#define QUILLORY_COPY_FIELD(field, slot) copy(record.field, param.slot);

template <EventRecord Record>
void WriteEvent(const Record& record, EvtParam& param) {
    Record::CopyFields(record, param,
                       []<class Slot>(const auto& field, Slot& slot) { slot = static_cast<Slot>(field); });
}

/// Converts an event's parameters to a record. A field stored in `oParam` keeps its default value if `oParam`
/// contains a value of another type.
template <EventRecord Record>
Record ReadEvent(const EvtParam& param) {
    Record record;
    Record::CopyFields(record, param, []<class Field, class Slot>(Field& field, const Slot& slot) {
        if constexpr (!std::is_same_v<Slot, std::any>) field = static_cast<Field>(slot);
        else if (const auto* carried = std::any_cast<Field>(&slot)) field = *carried;
    });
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

template <class Signature>
struct HandlerRecord;
template <class Result, class Record>
struct HandlerRecord<Result(Record)> : std::type_identity<std::remove_cvref_t<Record>> {};
/// The record type that a method takes as its parameter.
template <auto Method>
using HandlerRecordOf = typename HandlerRecord<typename MethodSignature<decltype(Method)>::type>::type;

/// Creates an event handler from a method that takes the event's record, an `EvtParam` or nothing:
/// `Listen(id, EventHandler<&Bar::OnHp>(this))`.
template <auto Method, class Owner>
EventDelegate EventHandler(Owner* owner) {
    return {owner, [owner]([[maybe_unused]] const Event& event) {
                if constexpr (std::is_invocable_v<decltype(Method), Owner*>) {
                    (owner->*Method)();
                } else if constexpr (std::is_invocable_v<decltype(Method), Owner*, const EvtParam&>) {
                    (owner->*Method)(ParamOf(event));
                } else {
                    (owner->*Method)(ReadEvent<HandlerRecordOf<Method>>(event));
                }
            }};
}

}  // namespace Quillory
