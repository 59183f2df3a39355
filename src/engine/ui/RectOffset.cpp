#include "engine/ui/RectOffset.h"

namespace Quillory {

bool FieldValue<RectOffset>::Read(const Json& json, RectOffset& value, FieldContext& context) {
    if (float all = 0; FieldValue<float>::Read(json, all, context)) {
        value = {all, all, all, all};
    } else if (Vector2 pair; FieldValue<Vector2>::Read(json, pair, context)) {
        value = {pair.x, pair.y, pair.x, pair.y};
    } else if (Vector4 each; FieldValue<Vector4>::Read(json, each, context)) {
        value = {each.x, each.y, each.z, each.w};
    } else {
        return false;
    }
    return true;
}

Json FieldValue<RectOffset>::Write(const RectOffset& value, const FieldContext& context) {
    return FieldValue<Vector4>::Write({value.left, value.top, value.right, value.bottom}, context);
}

}  // namespace Quillory
