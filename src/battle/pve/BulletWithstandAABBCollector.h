#pragma once

#include <vector>

#include "engine/math/Bounds.h"

namespace Quillory {

/// Notes the entities whose boxes overlap or touch the range of a query.
struct BulletWithstandAABBCollector {
    std::vector<int32_t>& entityIndexes;

    /// Always true: the query goes on.
    bool OnVisit(int32_t obj, const Bounds& objBounds, const Bounds& queryRange) {
        if (objBounds.Intersects(queryRange)) entityIndexes.push_back(obj);
        return true;
    }
};

}  // namespace Quillory
