#pragma once

#include <variant>

#include "protocol/codec/ByteBuffer.h"
#include "protocol/pool/ProtoFactory.h"

namespace Quillory {

/// A value of one of the library's enumerations; a plain number has no type.
struct EnumValue {
    const EnumType* type = nullptr;
    int32_t number = 0;
};

/// Nothing, a message or an enumeration value.
using ProtoValue = std::variant<std::monostate, AnyMessage, EnumValue>;

/// Writes and reads values of the library by type key. Nothing in the game uses it: `Encode` and `Decode` are shorter.
class GamePBSerializer {
public:
    /// The key of exactly this type, -1 for one that isn't in the library.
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

    /// Writes a value; a key without a type writes nothing. Throws `Error` when the value isn't of the key's type, or
    /// no member of its enumeration; an enumeration value is written as field 1.
    static void Serialize(int32_t key, const ProtoValue& value, ByteBuffer& dest);

    /// Reads into the given message, or into a new one from its pool. A key without a type gives nothing.
    static ProtoValue Deserialize(int32_t key, ProtoValue value, std::string_view source);
};

}  // namespace Quillory
