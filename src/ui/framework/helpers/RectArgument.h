#pragma once

#include "core/lua/binding/ScriptExport.h"
#include "engine/ui/RectTransform.h"

namespace Quillory {

/// A parameter of an export that takes a rectangle, for which a script may pass its transform. None for nil.
struct RectArgument {
    RectTransform& operator*() const { return need(rect, "rectangle"); }

    RectTransform* rect = nullptr;
};

template <>
struct ScriptType<RectArgument> {
    static Fit Fits(ScriptStack stack, int position) {
        const Fit asRectangle = ScriptType<RectTransform*>::Fits(stack, position);
        return asRectangle != Fit::No ? asRectangle : ScriptType<Transform*>::Fits(stack, position);
    }
    static RectArgument Read(ScriptStack stack, int position) {
        if (ScriptType<RectTransform*>::Fits(stack, position) != Fit::No) {
            return {ScriptType<RectTransform*>::Read(stack, position)};
        }
        const Transform* place = ScriptType<Transform*>::Read(stack, position);
        return {place ? RectTransform::Of(*place) : nullptr};
    }
};

}  // namespace Quillory
