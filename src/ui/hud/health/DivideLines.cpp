#include "ui/hud/health/DivideLines.h"

#include "engine/ui/RectTransform.h"
#include "engine/ui/graphics/Image.h"
#include "ui/hud/common/HudUtil.h"

namespace Quillory {

std::vector<PooledUIObject> CreateDivideLine(Image* bar, int32_t max) {
    constexpr const char* divideLinePath = "Prefab/UI/Sub_Prefab/Dividing_line";
    // Maximum number of lines. If the bar needs more, draw none: a boss with millions of health would fill the bar, and
    // the memory, with lines.
    constexpr int64_t kMaxLines = 200;

    std::vector<PooledUIObject> lines;
    const int64_t step = HudUtil::ConfigInt("blood_divide_line_num");
    if (!bar || step <= 0 || max / step > kMaxLines) return lines;
    const float width = bar->Rectangle().Size().x;
    for (int64_t value = step; value < max; value += step) {
        PooledUIObject line(divideLinePath, &bar->GetTransform());
        if (!line) break;
        line->GetTransform().SetLocalPosition({width * HudUtil::Ratio(value, max) - width / 2, 0, 0});
        lines.push_back(std::move(line));
    }
    return lines;
}

}  // namespace Quillory
