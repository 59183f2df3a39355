#pragma once

#include "battle/movement/Vector3Int.h"
#include "protocol/messages/Battle.h"

namespace Quillory {

inline Vector3Int FromWire(const PbProtocol::svector3& v) {
    return {v.x, v.y, v.z};
}

inline void ToWire(const Vector3Int& v, PbProtocol::svector3& wire) {
    wire.x = v.x;
    wire.y = v.y;
    wire.z = v.z;
}

}  // namespace Quillory
