#include "battle/match/map/MapData.h"

#include <bit>
#include <cmath>
#include <cstring>

#include "engine/base/Error.h"
#include "engine/base/Format.h"

namespace Quillory {

namespace {

static_assert(std::endian::native == std::endian::little);

constexpr int32_t kNumberSize = 4, kVectorSize = 3 * kNumberSize;

class MapFileReader {
public:
    explicit MapFileReader(std::string_view bytes) : mRest(bytes) {}

    /// Moves to the first record of the file, and returns the number of records. `minRecordSize` is the size of a
    /// record whose strings are empty, in bytes.
    ///
    /// A file contains one object, which has an array of records as its only member. All numbers have 4 bytes:
    /// - the size of the object in bytes; -1 means that there is none
    /// - the index of its last member
    /// - the offset of each member from the start of the object; 0 means null
    /// - the number of records in the array, or -1
    /// - the records, without padding
    size_t EnterArray(size_t minRecordSize) {
        constexpr int32_t kNull = -1, kSizeAndLastMember = 2 * kNumberSize;
        const std::string_view file = mRest;
        const auto size = Next<int32_t>();
        if (size == kNull) return 0;
        if (size < kSizeAndLastMember || static_cast<size_t>(size) > file.size())
            throw Error("the object's size is invalid");
        mRest = file.substr(kNumberSize, size - kNumberSize);

        // The array is the first member.
        const auto lastMember = Next<int32_t>();
        const int64_t arrayOffset = lastMember < 0 ? 0 : Next<int32_t>();
        if (arrayOffset == 0) return 0;
        const int64_t headerSize = kSizeAndLastMember + kNumberSize * (int64_t{lastMember} + 1);
        if (arrayOffset < headerSize || arrayOffset > size) throw Error("a member is outside its object");

        mRest = file.substr(arrayOffset, size - arrayOffset);
        const size_t count = NextLength();
        if (count > mRest.size() / minRecordSize) throw Error("an array is longer than its object");
        return count;
    }

    template <class Number>
    Number Next() {
        Number number;
        std::memcpy(&number, Take(sizeof number).data(), sizeof number);
        return number;
    }
    Vector3 NextVector() {
        const auto [x, y, z] = Next<std::array<float, 3>>();
        if (!std::isfinite(x) || !std::isfinite(y) || !std::isfinite(z)) throw Error("a number is not finite");
        return {x, y, z};
    }
    std::string NextString() { return std::string(Take(NextLength())); }

private:
    size_t NextLength() {
        const auto length = Next<int32_t>();
        if (length < -1) throw Error("a length is negative");
        return std::max(length, 0);
    }
    std::string_view Take(size_t count) {
        if (count > mRest.size()) throw Error("the file is truncated");
        const std::string_view taken = mRest.substr(0, count);
        mRest.remove_prefix(count);
        return taken;
    }

    std::string_view mRest;
};

}  // namespace

std::string MapObjectInfo::ToString() const {
    return Format("prefab idx: {0}, pos({1}, {2}, {3}), rot({4}, {5}, {6}), scale({7}, {8}, {9})", prefabIndex,
                  position.x, position.y, position.z, rotation.x, rotation.y, rotation.z, scale.x, scale.y, scale.z);
}

MapSplitInfo ReadMapSplitInfo(std::string_view bytes) {
    MapFileReader file(bytes);
    MapSplitInfo cell;
    constexpr size_t kRecordSize = kNumberSize + 3 * kVectorSize;
    cell.objList.resize(file.EnterArray(kRecordSize));
    for (MapObjectInfo& object : cell.objList) {
        object = {.prefabIndex = file.Next<int32_t>(),
                  .position = file.NextVector(),
                  .rotation = file.NextVector(),
                  .scale = file.NextVector()};
    }
    return cell;
}

ColliderTransform ReadColliderTransform(std::string_view bytes) {
    MapFileReader file(bytes);
    ColliderTransform colliders;
    // Five vectors, the length of the tag, and the layer.
    constexpr size_t kMinRecordSize = 5 * kVectorSize + 2 * kNumberSize;
    colliders.boxColliderTransform.resize(file.EnterArray(kMinRecordSize));
    for (BoxColliderTransform& box : colliders.boxColliderTransform) {
        box = {.position = file.NextVector(),
               .rotation = file.NextVector(),
               .scale = file.NextVector(),
               .mStrTag = file.NextString(),
               .mLayer = file.Next<int32_t>(),
               .center = file.NextVector(),
               .size = file.NextVector()};
        if (box.mLayer < 0 || box.mLayer > 31) throw Error("a layer is invalid");
    }
    return colliders;
}

}  // namespace Quillory
