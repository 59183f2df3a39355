#pragma once

#include <vector>

#include "engine/math/Bounds.h"

namespace Quillory {

/// Stores boxes, each with a number, and finds those that overlap a given box. Boxes outside the bounds of the tree are
/// found, too. Several threads may query at the same time, as long as none inserts.
class BoxOctree {
public:
    static constexpr int kMaxDepth = 16;

    explicit BoxOctree(const Bounds& bounds = {}, int boxesPerNode = 16, int maxDepth = 8);

    /// Removes all boxes, but keeps the allocated memory.
    void Reset(const Bounds& bounds);
    /// Adds a box. Does nothing if its coordinates are infinite or NaN.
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
    /// A node of the tree. Each box is stored in the leaf that contains the box's centre. `reach` encloses all boxes in
    /// the node and its descendants.
    struct Node {
        Bounds cell;
        Span reach{};
        int32_t count = 0;
        int32_t firstItem = kNone;
        /// Index of the first of eight consecutive children.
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
