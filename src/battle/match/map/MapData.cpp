#include "battle/match/map/MapData.h"

#include <bit>
#include <cmath>
#include <cstring>

#include "engine/base/Error.h"
#include "engine/base/Format.h"

namespace Quillory {

// File format: a file contains one object. The object starts with its size, the index of its last member and the offset
// of each member. Its only member is an array, which consists of its length and the records without padding. A size or
// length of -1 and an offset of 0 mean null.

namespace {

static_assert(std::endian::native == std::endian::little);

class MapFileReader {
public:
    explicit MapFileReader(std::string_view bytes) : mRest(bytes) {}

    /// Moves to the first record and returns the number of records.
    size_t EnterArray(size_t minRecordSize) {
        const std::string_view file = mRest;
        const auto size = Next<int32_t>();
        if (size == -1) return 0;
        if (size < 8 || static_cast<size_t>(size) > file.size()) throw Error("the object's size is invalid");
        mRest = file.substr(4, size - 4);
        const auto lastMember = Next<int32_t>();
        const int64_t offset = lastMember < 0 ? 0 : Next<int32_t>();
        if (offset == 0) return 0;
        if (offset < 12 + 4 * int64_t{lastMember} || offset > size) throw Error("a member is outside its object");
        mRest = file.substr(offset, size - offset);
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
        return std::exchange(mRest, mRest.substr(count)).substr(0, count);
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
    cell.objList.resize(file.EnterArray(40));
    for (MapObjectInfo& object : cell.objList)
        object = {file.Next<int32_t>(), file.NextVector(), file.NextVector(), file.NextVector()};
    return cell;
}

ColliderTransform ReadColliderTransform(std::string_view bytes) {
    MapFileReader file(bytes);
    ColliderTransform colliders;
    colliders.boxColliderTransform.resize(file.EnterArray(68));
    for (BoxColliderTransform& box : colliders.boxColliderTransform) {
        box = {file.NextVector(),    file.NextVector(), file.NextVector(), file.NextString(),
               file.Next<int32_t>(), file.NextVector(), file.NextVector()};
        if (box.mLayer < 0 || box.mLayer > 31) throw Error("a layer is invalid");
    }
    return colliders;
}

}  // namespace Quillory
