#pragma once

#include "engine/ui/Canvas.h"

namespace Quillory {

/// Creates the draw list of a root canvas from the object tree.
class DrawListBuilder {
public:
    static void Build(const Canvas& root, std::vector<DrawItem>& items);

private:
    /// State that an object passes on to its children.
    struct Inherited {
        float alpha = 1;
        std::optional<Rect> clip;
        int stencilDepth = 0;
    };

    DrawListBuilder(const Canvas& sorting, std::vector<DrawItem>& items);

    void Visit(const Transform& transform, Inherited state);
    void VisitChildren(const Transform& transform, const Inherited& state);
    void Add(Graphic& graphic, const Inherited& state, bool evenIfClear);

    const Canvas& mSorting;
    const Transform& mRoot;
    std::vector<DrawItem>& mItems;
    DrawItem mCommon;
};

}  // namespace Quillory
