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
                for (int i = repeated ? 1 + mRandom() % 3 : mRandom() % 4 != 0; i > 0; --i) {
                    Add<kind, repeated>(field, message);
                }
            });
        }
    }

private:
    template <FieldKind kind, bool repeated>
    void Add(const Field& field, void* message) {
        if constexpr (kind == FieldKind::Record) {
            Fill(*field.record, AddRecord(field, message));
        } else {
            Value<kind> value;
            if constexpr (kind >= FieldKind::String) {
                value = std::string(6 + mRandom() % 20, 'n');
            } else {
                value = static_cast<Value<kind>>(mRandom() % 100 * (field.number % 2 ? 1 : 300));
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
