/*
 * Compares our codec with the protobuf library, message type by message type. The fixture imports
 * the .proto schemas at run time and builds a dynamic twin for a type, and Filler puts the same
 * random values into our message and the twin. The tests then compare the encoded bytes, decode
 * them again, and feed the decoder truncated, oversized and altered input, which it may refuse
 * only by throwing Error. Seeds are fixed, so that a failure can be repeated. The schema path is
 * relative, so the tests must run from the directory that contains src.
 */
#include <gmock/gmock.h>
#include <google/protobuf/compiler/importer.h>
#include <google/protobuf/dynamic_message.h>
#include <google/protobuf/io/coded_stream.h>
#include <google/protobuf/io/zero_copy_stream_impl_lite.h>

#include <filesystem>
#include <random>

#include "engine/base/Error.h"
#include "protocol/codec/Codec.h"
#include "protocol/codec/WriteFields.h"
#include "protocol/types/MessageLibrary.h"

namespace Quillory {

namespace {

namespace pb = google::protobuf;

using MessagePtr = std::unique_ptr<void, std::function<void(void*)>>;

// The C++ type is known only through its table, so the pointer is to void and the deleter
// remembers the table. It holds a reference: the MessageType must outlive the pointer.
MessagePtr Create(const MessageType& type) {
    return {CreateMessage(type), [&type](void* message) { DestroyMessage(type, message); }};
}

std::string Bytes(const MessageType& type, const void* message) {
    ByteBuffer buffer;
    Encode(type, message, buffer);
    // Copies the bytes, because the view refers to the local buffer.
    return std::string(buffer.View());
}

/// Fills a message and its `twin`, a message of the protobuf library, with the same random values.
class Filler {
public:
    explicit Filler(int seed) : mRandom(seed) {}

    void Fill(const MessageType& type, void* message, pb::Message& twin) {
        for (const Field& field : type.fields) {
            // Fields are paired by name, then their numbers are compared. A failed ASSERT leaves
            // only this call of Fill, so the caller goes on with a partly filled message.
            const pb::FieldDescriptor* descriptor = twin.GetDescriptor()->FindFieldByName(field.name);
            ASSERT_TRUE(descriptor && descriptor->number() == field.number) << type.name << "." << field.name;
            CallWithKind(field, [&]<FieldKind kind, bool repeated>() {
                if constexpr (repeated) {
                    // Adds 0 to 3 elements, so empty lists occur too.
                    for (int i = Pick(4); i > 0; --i) FillOne<kind, true>(field, message, twin, descriptor);
                } else if (Pick(4) || field.alwaysWritten) {
                    // An optional single field is left out in about one of four cases. One that is
                    // always written must be filled, or the twin would lack a field that our
                    // encoder writes.
                    FillOne<kind, false>(field, message, twin, descriptor);
                }
            });
        }
        if (Pick(4) == 0) AddUnknown(type, message, twin);
    }

private:
    int Pick(int count) { return std::uniform_int_distribution(0, count - 1)(mRandom); }

    template <class T>
    T Number() {
        // Favours the edges of the encoding: 127 is the largest varint of one byte, and 128 needs
        // two. For unsigned types T(-1) is the maximum and lowest() is 0; for bool the values
        // collapse to true and false.
        const T values[] = {T(0),
                            T(1),
                            T(127),
                            T(128),
                            T(-1),
                            std::numeric_limits<T>::max(),
                            std::numeric_limits<T>::lowest(),
                            static_cast<T>(mRandom())};
        return values[Pick(std::size(values))];
    }
    // Repeats one letter, mostly 0 to 19 times, otherwise up to 19999 times. The length prefix
    // thus takes one byte below 128, two below 16384 and three from there on.
    std::string Text() { return std::string(Pick(4) ? Pick(20) : Pick(20000), static_cast<char>('a' + Pick(26))); }

    template <FieldKind kind, bool repeated>
    void FillOne(const Field& field, void* message, pb::Message& twin, const pb::FieldDescriptor* descriptor) {
        const pb::Reflection& access = *twin.GetReflection();
        if constexpr (kind == FieldKind::Record) {
            if constexpr (repeated) {
                // Adds an element on both sides, then fills the two in step by recursion.
                void* record = As<RecordListBase>(message, field.offset).Add(*field.record);
                Fill(*field.record, record, *access.AddMessage(&twin, descriptor));
            } else {
                // The bool at the field's offset marks the record as present; its contents lie in
                // RecordMemory. MutableMessage marks the twin's record as present in the same way,
                // even if no field in it gets filled.
                As<bool>(message, field.offset) = true;
                Fill(*field.record, RecordMemory(field, message), *access.MutableMessage(&twin, descriptor));
            }
        } else if constexpr (kind == FieldKind::String && repeated) {
            const std::string text = Text();
            As<std::vector<std::string>>(message, field.offset).push_back(text);
            access.AddString(&twin, descriptor, text);
        } else if constexpr (kind >= FieldKind::String) {
            // Relies on the order of FieldKind: String and the kinds after it hold text.
            const std::string text = Text();
            As<Value<kind>>(message, field.offset) = text;
            // An empty plain String stays unset in the twin, because our encoder omits it. The
            // other text kinds are set even when empty.
            if (kind != FieldKind::String || !text.empty()) access.SetString(&twin, descriptor, text);
        } else {
            const auto value = Number<Value<kind>>();
            if constexpr (repeated) {
                As<std::vector<Value<kind>>>(message, field.offset).push_back(value);
            } else {
                As<Value<kind>>(message, field.offset) = value;
                // Our encoder omits a value that equals the default, so the twin's field must stay
                // unset. With a default of 0, a 0 is stored in our message but not in the twin,
                // while a 1 goes to both. Elements of a list are added whatever their value.
                if (value == static_cast<Value<kind>>(field.defaultValue) && !field.alwaysWritten) return;
            }
            SetNumber<repeated>(access, twin, descriptor, value);
        }
    }

    // Reflection has a separate accessor for each C++ type and aborts the program on a mismatch,
    // so the static type of the value selects the call.
    template <bool repeated>
    static void SetNumber(const pb::Reflection& access, pb::Message& twin, const pb::FieldDescriptor* descriptor,
                          auto value) {
        using T = decltype(value);
        if constexpr (std::is_same_v<T, int32_t>) {
            repeated ? access.AddInt32(&twin, descriptor, value) : access.SetInt32(&twin, descriptor, value);
        } else if constexpr (std::is_same_v<T, int64_t>) {
            repeated ? access.AddInt64(&twin, descriptor, value) : access.SetInt64(&twin, descriptor, value);
        } else if constexpr (std::is_same_v<T, uint32_t>) {
            repeated ? access.AddUInt32(&twin, descriptor, value) : access.SetUInt32(&twin, descriptor, value);
        } else if constexpr (std::is_same_v<T, uint64_t>) {
            repeated ? access.AddUInt64(&twin, descriptor, value) : access.SetUInt64(&twin, descriptor, value);
        } else if constexpr (std::is_same_v<T, float>) {
            repeated ? access.AddFloat(&twin, descriptor, value) : access.SetFloat(&twin, descriptor, value);
        } else {
            access.SetBool(&twin, descriptor, value);
        }
    }

    // Adds fields that the schema is assumed not to declare, to check that they survive decoding
    // and encoding. Their numbers descend, which would reveal an encoder that sorts them. Our
    // message gets them as serialized bytes, the twin as a parsed set.
    void AddUnknown(const MessageType& type, void* message, pb::Message& twin) {
        pb::UnknownFieldSet fields;
        fields.AddVarint(2000, Number<uint64_t>());
        fields.AddLengthDelimited(1900, Text());
        fields.AddGroup(300)->AddFixed32(1, 7);
        std::string bytes;
        fields.SerializeToString(&bytes);
        As<UnknownFields>(message, type.unknownOffset).Append(bytes);
        twin.GetReflection()->MutableUnknownFields(&twin)->MergeFrom(fields);
    }

    std::mt19937 mRandom;
};

/// Reads the schema with the protobuf library, to compare its results with ours.
class EveryMessage : public testing::Test {
protected:
    // Turns errors in the schema files into test failures.
    class Errors : public pb::compiler::MultiFileErrorCollector {
        void AddError(const std::string& file, int line, int, const std::string& message) override {
            ADD_FAILURE() << file << ":" << line << ": " << message;
        }
    };

    // Both directories are mapped to the root of the import paths. The first one wins, and the
    // second supplies installed .proto files that a schema may import. Files are therefore
    // imported by their bare names.
    EveryMessage() {
        mTree.MapPath("", "src/protocol/schema");
        mTree.MapPath("", "/usr/include");
        for (const auto& file : std::filesystem::directory_iterator("src/protocol/schema")) {
            mImporter.Import(file.path().filename());
        }
    }

    // The message depends on the factory, so it must be destroyed before the fixture.
    std::unique_ptr<pb::Message> Twin(const MessageType& type) {
        const auto* descriptor = mImporter.pool()->FindMessageTypeByName(std::string("PbProtocol.") + type.name);
        if (!descriptor) throw Error(std::string("no schema for ") + type.name);
        return std::unique_ptr<pb::Message>(mFactory.GetPrototype(descriptor)->New());
    }

private:
    Errors mErrors;
    pb::compiler::DiskSourceTree mTree;
    pb::compiler::Importer mImporter{&mTree, &mErrors};
    // Declared last to be destroyed first: its prototypes use descriptors that belong to the
    // importer's pool.
    pb::DynamicMessageFactory mFactory;
};

TEST_F(EveryMessage, IsEncodedAndDecodedAsByProtobuf) {
    EXPECT_GE(MessageLibrary::Messages().size(), 1226u) << "the game's protocol has this many messages";
    for (const MessageType* type : MessageLibrary::Messages()) {
        SCOPED_TRACE(type->name);
        // Decoded into again for each seed, so values that ResetMessage leaves behind would show
        // up as a difference.
        const MessagePtr reused = Create(*type);
        for (int seed = 0; seed < 3; ++seed) {
            // Fill a message of each implementation with the same random values.
            const MessagePtr message = Create(*type);
            const auto twin = Twin(*type);
            Filler(seed).Fill(*type, message.get(), *twin);
            const std::string bytes = Bytes(*type, message.get());
            // The partial variant doesn't demand required fields, which the random filling may
            // have skipped.
            ASSERT_EQ(bytes, twin->SerializePartialAsString()) << ToText(*type, message.get());

            ResetMessage(*type, reused.get());
            Decode(*type, bytes, reused.get());
            ASSERT_TRUE(Equal(*type, reused.get(), message.get())) << ToText(*type, reused.get());
        }
    }
}

/// Returns whether the bytes can be decoded. Copies them into a buffer of exactly their size, so that sanitizers detect
/// reads beyond the end.
bool Reads(const MessageType& type, std::string_view bytes, void* message) {
    const std::vector<char> exact(bytes.begin(), bytes.end());
    // An earlier call may have left values here, even one that failed halfway. After a success the
    // message keeps the decoded values, which SurvivesRandomChanges encodes again.
    ResetMessage(type, message);
    try {
        Decode(type, {exact.data(), exact.size()}, message);
        // Exceptions other than Error aren't caught, so they fail the test.
        return true;
    } catch (const Error&) {
        return false;
    }
}

TEST_F(EveryMessage, RejectsSameTruncatedBytesAsProtobuf) {
    std::mt19937 random;
    for (const MessageType* type : MessageLibrary::Messages()) {
        SCOPED_TRACE(type->name);
        const MessagePtr message = Create(*type);
        const auto twin = Twin(*type);
        Filler(7).Fill(*type, message.get(), *twin);
        const std::string bytes = Bytes(*type, message.get());
        for (int i = 0; i < 20 && !bytes.empty(); ++i) {
            // The cut is at least one byte shorter than the whole. It may fall between two fields
            // and still be valid, so protobuf decides which result is right.
            const std::string cut = bytes.substr(0, random() % bytes.size());
            ASSERT_EQ(Reads(*type, cut, message.get()), twin->ParsePartialFromString(cut)) << cut.size();
        }
    }
}

TEST_F(EveryMessage, RejectsLengthBeyondEndOfData) {
    for (const MessageType* type : MessageLibrary::Messages()) {
        const MessagePtr message = Create(*type);
        for (const Field& field : type->fields) {
            ByteBuffer oversized;
            // Writes a tag and a length of 2147483647, followed by only five bytes. The tag is the
            // field number shifted by three bits plus the wire type: field 5 gives 5 * 8 + 2 = 42.
            // Fields of other kinds get this wire type too and must also be refused.
            uint8_t* out = PutVarint(oversized.Open(), uint32_t{field.number} << 3 | uint32_t(WireType::Length));
            oversized.Close(PutVarint(out, uint32_t{INT32_MAX}));
            oversized.Append("short");
            ASSERT_FALSE(Reads(*type, oversized.View(), message.get())) << type->name << "." << field.name;
        }
    }
}

/// Returns the bytes with three random changes near their start.
std::string WithRandomChanges(std::string bytes, std::mt19937& random) {
    // The bytes must not be empty, since the remainder by 0 is undefined. Of 1000 bytes only the
    // first 200 can change, of 50 bytes all can. Changes may hit the same byte twice.
    const size_t start = std::min<size_t>(bytes.size(), 200);
    for (int changes = 0; changes < 3; ++changes) bytes[random() % start] = static_cast<char>(random());
    return bytes;
}

// If a changed message can still be decoded, it must be possible to encode and decode it again.
TEST_F(EveryMessage, SurvivesRandomChanges) {
    std::mt19937 random;
    int rejected = 0;
    for (const MessageType* type : MessageLibrary::Messages()) {
        SCOPED_TRACE(type->name);
        const MessagePtr message = Create(*type);
        const MessagePtr again = Create(*type);
        Filler(9).Fill(*type, message.get(), *Twin(*type));
        const std::string bytes = Bytes(*type, message.get());
        for (int round = 0; round < 10 && !bytes.empty(); ++round) {
            if (!Reads(*type, WithRandomChanges(bytes, random), message.get())) {
                ++rejected;
            } else {
                ASSERT_TRUE(Reads(*type, Bytes(*type, message.get()), again.get()));
                ASSERT_TRUE(Equal(*type, message.get(), again.get())) << ToText(*type, message.get());
            }
        }
    }
    // Guards against a decoder that accepts nearly everything. With 1226 types and ten rounds
    // each, there are up to 12260 attempts.
    EXPECT_GT(rejected, 1000) << "most changes should make a message invalid";
}

}  // namespace

}  // namespace Quillory
