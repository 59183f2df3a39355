#pragma once

#include <vector>

#include "engine/math/Bounds.h"

namespace Quillory {

/// Boxes with a number each, found again by what they overlap. Boxes beyond its bounds are found too. Any thread may
/// ask while none inserts.
class BoxOctree {
public:
    static constexpr int kDeepest = 16;

    explicit BoxOctree(const Bounds& bounds = {}, int boxesPerNode = 16, int maxDepth = 8);

    /// Empties it and keeps its memory.
    void Reset(const Bounds& bounds);
    /// A box that is not finite is left out.
    void Insert(const Bounds& box, int32_t value);
    size_t Count() const { return mItems.size(); }

    /// Calls `visit(value, box)` once for each box that overlaps or touches the range.
    template <class Visitor>
    void Query(const Bounds& range, Visitor&& visit) const {
        Query(0, {range.Min(), range.Max()}, visit);
    }

private:
    static constexpr int32_t kNone = -1;

    struct Span {
        Vector3 min, max;

        bool Touches(const Span& b) const {
            return min.x <= b.max.x && b.min.x <= max.x && min.y <= b.max.y && b.min.y <= max.y && min.z <= b.max.z &&
                   b.min.z <= max.z;
        }
    };
    struct Item {
        Bounds box;
        int32_t value;
        int32_t next = kNone;
    };
    /// A box goes by its centre to a leaf, and the nodes on its way grow around it.
    struct Node {
        Bounds cell;
        Span reach{};
        int32_t count = 0;
        int32_t firstItem = kNone;
        /// Eight in a row.
        int32_t firstChild = kNone;
    };

    void Place(int32_t item, int32_t node, int depth);
    void Split(int32_t node, int depth);

    template <class Visitor>
    void Query(int32_t index, const Span& range, Visitor& visit) const {
        const Node& node = mNodes[index];
        if (node.count == 0 || !node.reach.Touches(range)) return;
        for (int32_t i = node.firstItem; i != kNone; i = mItems[i].next) {
            const Item& item = mItems[i];
            if (range.Touches({item.box.Min(), item.box.Max()})) visit(item.value, item.box);
        }
        for (int child = 0; node.firstChild != kNone && child < 8; ++child)
            Query(node.firstChild + child, range, visit);
    }

    int mBoxesPerNode, mMaxDepth;
    std::vector<Node> mNodes;
    std::vector<Item> mItems;
};

}  // namespace Quillory
