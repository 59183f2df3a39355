#include "protocol/codec/MessageCodec.h"

#include <gmock/gmock.h>

#include <random>

#include "protocol/codec/Codec.h"
#include "protocol/messages/Common.h"

namespace Quillory {

using PbProtocol::vector3;

namespace {

/// A message with every kind of field, to compare `UnrolledCodec` with `LoopedCodec`. Real messages can't be used for
/// this, because they don't use `UnrolledCodec` in builds with sanitizers.
struct Sample {
    int32_t number = 3;
    int64_t wide = 0;
    int32_t zigzag = 0;
    float part = 0;
    bool flag = false;
    std::string text;
    Optional<std::string> bytes;
    Optional<vector3> place;
    std::vector<int32_t> numbers;
    std::vector<std::string> names;
    RecordList<vector3> places;
    UnknownFields extensionObject;
};

constexpr std::array<Field, 11> Sample_Fields = {{
    Field(1, "number", FieldKind::Int32, offsetof(Sample, number)).WithDefault(3),
    Field(2, "wide", FieldKind::Int64, offsetof(Sample, wide)),
    Field(3, "zigzag", FieldKind::SInt32, offsetof(Sample, zigzag)),
    Field(4, "part", FieldKind::Float, offsetof(Sample, part)),
    Field(5, "flag", FieldKind::Bool, offsetof(Sample, flag)),
    Field(6, "text", FieldKind::String, offsetof(Sample, text)),
    Field(7, "bytes", FieldKind::Bytes, offsetof(Sample, bytes)),
    Field(8, "place", FieldKind::Record, offsetof(Sample, place), &vector3::Schema),
    Field(20, "numbers", FieldKind::Int32, offsetof(Sample, numbers)).List(),
    Field(21, "names", FieldKind::String, offsetof(Sample, names)).List(),
    Field(22, "places", FieldKind::Record, offsetof(Sample, places), &vector3::Schema).List(),
}};

struct InARow {
    static constexpr bool Pooled = false;
    template <const auto& fields>
    using For = UnrolledCodec<fields>;
};
constexpr MessageType Unrolled =
    Describe<InARow, Sample, Sample_Fields>("Sample", -1, offsetof(Sample, extensionObject));
constexpr MessageType Looped =
    Describe<LoopedCodec, Sample, Sample_Fields>("Sample", -1, offsetof(Sample, extensionObject));

std::string Written(const MessageType& type, const Sample& sample) {
    ByteBuffer buffer;
    Encode(type, &sample, buffer);
    return std::string(buffer.View());
}

/// Returns the decoded message as text, or the reason why it can't be decoded.
std::string Read(const MessageType& type, const std::string& bytes, Sample& sample) {
    const std::vector<char> exact(bytes.begin(), bytes.end());
    type.reset(type, &sample);
    try {
        Decode(type, {exact.data(), exact.size()}, &sample);
        return ToText(type, &sample);
    } catch (const Error& error) {
        return error.what();
    }
}

const Sample kSample{.number = 0,
                     .wide = -1,
                     .zigzag = -70,
                     .part = 0.5f,
                     .flag = true,
                     .text = std::string(3000, 't'),
                     .bytes = std::string(),
                     .place = vector3{.y = 5},
                     .numbers = {0, 300, -1},
                     .names = {"", "name"},
                     .places = {{}, {.x = 1}}};

/// Returns the bytes of `kSample` with the last fields first, followed by packed values 7 and 8 of `numbers` (A2 01,
/// two bytes), and by `number` and `flag`, which are usually among the first.
std::string MixedBytes() {
    const Sample lastFields{
        .place = kSample.place, .numbers = kSample.numbers, .names = kSample.names, .places = kSample.places};
    EXPECT_TRUE(Written(Looped, kSample).ends_with(Written(Looped, lastFields)));
    return Written(Looped, lastFields) + "\xA2\x01\x02\x07\x08" + Written(Looped, {.number = 9, .flag = true});
}

// `UnrolledCodec` is faster, and used for the messages of battles. All others use `LoopedCodec`. Both must write the
// same bytes, and read them in the same way.
TEST(UnrolledCodec, ReadsAndWritesLikeLoopedCodec) {
    const std::string bytes = Written(Looped, kSample);
    EXPECT_EQ(Written(Unrolled, kSample), bytes);
    EXPECT_EQ(Written(Unrolled, Sample()), "") << "should not write any fields with default values";
    Sample sample;
    EXPECT_EQ(Read(Unrolled, bytes, sample), ToText(Looped, &kSample));
}

TEST(UnrolledCodec, AcceptsFieldsInAnyOrder) {
    Sample sample;
    Read(Unrolled, MixedBytes(), sample);
    EXPECT_EQ(sample.number, 9);
    EXPECT_THAT(sample.numbers, testing::ElementsAre(0, 300, -1, 7, 8));
}

TEST(UnrolledCodec, ReadsMalformedDataLikeLoopedCodec) {
    Sample unrolled, looped;
    const auto expectSameResult = [&](const std::string& data) {
        EXPECT_EQ(Read(Unrolled, data, unrolled), Read(Looped, data, looped));
    };
    const std::string bytes = MixedBytes();
    for (size_t size = 0; size <= bytes.size(); ++size) expectSameResult(bytes.substr(0, size));
    std::mt19937 random;
    for (int round = 0; round < 5000; ++round) {
        std::string changed = bytes;
        changed[random() % changed.size()] = static_cast<char>(random());
        expectSameResult(changed);
        if (testing::Test::HasFailure()) break;
    }
}

}  // namespace

}  // namespace Quillory
