#include "engine/ui/RectOffset.h"

namespace Quillory {

// Reads one number for all four sides, two for the horizontal and vertical ones, or four in the order left, top, right,
// bottom.
bool FieldValue<RectOffset>::Read(const Json& json, RectOffset& value, FieldContext& context) {
    // Try one format after another. If none of them matches, the caller reports the error.
    if (float all = 0; FieldValue<float>::Read(json, all, context)) {
        value = {.left = all, .top = all, .right = all, .bottom = all};
    } else if (Vector2 pair; FieldValue<Vector2>::Read(json, pair, context)) {
        value = {.left = pair.x, .top = pair.y, .right = pair.x, .bottom = pair.y};
    } else if (Vector4 each; FieldValue<Vector4>::Read(json, each, context)) {
        value = {.left = each.x, .top = each.y, .right = each.z, .bottom = each.w};
    } else {
        return false;
    }
    return true;
}

Json FieldValue<RectOffset>::Write(const RectOffset& value, const FieldContext& context) {
    return FieldValue<Vector4>::Write({value.left, value.top, value.right, value.bottom}, context);
}

}  // namespace Quillory
