#include "engine/scenery/BoxOctree.h"

#include <algorithm>

namespace Quillory {

/// Returns the index of the child that contains a point: bits 0, 1 and 2 are set for the upper half in x, y and z.
static int OctantOf(const Vector3& fromCentre) {
    return (fromCentre.x >= 0) + 2 * (fromCentre.y >= 0) + 4 * (fromCentre.z >= 0);
}

BoxOctree::BoxOctree(const Bounds& bounds, int boxesPerNode, int maxDepth)
    : mBoxesPerNode(std::max(boxesPerNode, 1)), mMaxDepth(std::min(maxDepth, kMaxDepth)) {
    Reset(bounds);
}

void BoxOctree::Reset(const Bounds& bounds) {
    mItems.clear();
    mNodes.assign(1, {bounds});
}

void BoxOctree::Insert(const Bounds& box, int32_t value) {
    if (!box.Min().Finite() || !box.Max().Finite()) return;
    mItems.push_back({{box.center, Abs(box.extents)}, value});
    Place(static_cast<int32_t>(mItems.size() - 1), 0, 0);
}

/// Adds an item to the node or, if the node has children, to the one that contains the item's centre.
void BoxOctree::Place(int32_t item, int32_t index, int depth) {
    const Bounds& box = mItems[item].box;
    Node& node = mNodes[index];
    const bool isFirst = node.count == 0;
    ++node.count;
    node.reach =
        isFirst ? Span{box.Min(), box.Max()} : Span{Min(node.reach.min, box.Min()), Max(node.reach.max, box.Max())};

    const bool isLeaf = node.firstChild == kNone;
    if (!isLeaf) {
        const int32_t child = node.firstChild + OctantOf(box.center - node.cell.center);
        return Place(item, child, depth + 1);
    }

    // Insert the item at the start of the leaf's linked list.
    mItems[item].next = node.firstItem;
    node.firstItem = item;
    if (node.count > mBoxesPerNode && depth < mMaxDepth) Split(index, depth);
}

/// Gives the node eight children, one for each octant, and moves its items to them.
void BoxOctree::Split(int32_t index, int depth) {
    const Bounds cell = mNodes[index].cell;
    const auto firstChild = static_cast<int32_t>(mNodes.size());
    mNodes[index].firstChild = firstChild;
    for (int octant = 0; octant < 8; ++octant) {
        const Vector3 side{octant & 1 ? 0.5f : -0.5f, octant & 2 ? 0.5f : -0.5f, octant & 4 ? 0.5f : -0.5f};
        mNodes.push_back({{cell.center + Scale(cell.extents, side), cell.extents / 2}});
    }

    // Move the node's items to its children.
    int32_t item = mNodes[index].firstItem;
    mNodes[index].firstItem = kNone;
    while (item != kNone) {
        // `Place` inserts the item into another list, which changes `next`.
        const int32_t next = mItems[item].next;
        Place(item, firstChild + OctantOf(mItems[item].box.center - cell.center), depth + 1);
        item = next;
    }
}

}  // namespace Quillory
