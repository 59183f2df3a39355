#pragma once

#include <random>

#include "protocol/codec/MessageCodec.h"

namespace Quillory {

/// Fills a message with random numbers and texts. As in real messages, most of them are short, and the values of the
/// same field are about equally long.
class MessageFiller {
public:
    void Fill(const MessageType& type, void* message) {
        for (const Field& field : type.fields) {
            CallWithKind(field, [&]<FieldKind kind, bool repeated>() {
                // A list gets one to three elements. Every fourth of the other fields stays empty.
                const int count = repeated ? 1 + mRandom() % 3 : mRandom() % 4 != 0;
                for (int i = 0; i < count; ++i) Add<kind, repeated>(field, message);
            });
        }
    }

private:
    /// Sets the field to a random value or, if it is a list, appends one to it.
    template <FieldKind kind, bool repeated>
    void Add(const Field& field, void* message) {
        if constexpr (kind == FieldKind::Record) {
            Fill(*field.record, AddRecord(field, message));
        } else {
            Value<kind> value;
            if constexpr (kind >= FieldKind::String) {
                value = std::string(6 + mRandom() % 20, 'n');
            } else {
                // Half of the fields have small numbers, which are shorter when encoded.
                const uint32_t factor = field.number % 2 ? 1 : 300;
                value = static_cast<Value<kind>>(mRandom() % 100 * factor);
            }
            if constexpr (repeated) {
                As<std::vector<Value<kind>>>(message, field.offset).push_back(value);
            } else {
                As<Value<kind>>(message, field.offset) = value;
            }
        }
    }

    std::mt19937 mRandom{1};
};

}  // namespace Quillory
