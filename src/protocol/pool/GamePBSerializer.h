#pragma once

#include <variant>

#include "protocol/codec/ByteBuffer.h"
#include "protocol/pool/ProtoFactory.h"

namespace Quillory {

/// An enum value. `Deserialize` sets its type, `Serialize` ignores it.
struct EnumValue {
    const EnumType* type = nullptr;
    int32_t number = 0;
};

/// Nothing, a message or an enum value.
using ProtoValue = std::variant<std::monostate, AnyMessage, EnumValue>;

/// Encodes and decodes messages and enum values. A `key` is the number of a message type or enum in the schema. Unused:
/// the game calls `Encode` and `Decode`.
class GamePBSerializer {
public:
    /// Returns the key of T: its number in the schema, or -1 if T is neither a message type nor an enum of the schema.
    template <class T>
    static int32_t GetKeyImpl() {
        if constexpr (MessageClass<T>) {
            return T::Schema.key;
        } else if constexpr (requires {
                                 { SchemaOf(T()) } -> std::same_as<const EnumType&>;
                             }) {
            return SchemaOf(T()).key;
        } else {
            return -1;
        }
    }

    /// Encodes a value. Writes nothing if no type has this key. Throws `Error` if the value is of another type, or if
    /// it isn't a member of its enum. An enum value is encoded as field 1.
    static void Serialize(int32_t key, const ProtoValue& value, ByteBuffer& dest);

    /// Decodes into the given message or, if `value` is empty, a new one. Returns nothing if no type has this key.
    static ProtoValue Deserialize(int32_t key, ProtoValue value, std::string_view source);
};

}  // namespace Quillory
