#pragma once

#include "engine/text/Label.h"

namespace Quillory {

/// A label that floats upwards for a while, and then returns to its pool.
class FloatTextView final : public Component {
public:
    static constexpr const char* kPath = "Prefab/UI/Ingame/FloatText";

    /// Two labels, of which only one is visible: the first for headshots, the second for other hits. If the visible
    /// label has an `Animation`, the animation is played as well.
    std::vector<Ref<Label>> textView;
    /// Scale of the text. It grows by `scaleRate` per metre of distance from the local player.
    float baseScale = 1, scaleRate = 0, minScale = 0.5f, maxScale = 2;

    FIELDS(FloatTextView, textView, baseScale, scaleRate, minScale, maxScale)

    /// Shows the text for `time` seconds. `head` is true for a headshot.
    void Show(const std::string& str, float time, bool head);
    void CalculateScaleByDistance();

protected:
    void Update() override;

private:
    bool _enable = false;
    float _lifetime = 2, _elapsedTime = 0;
};

}  // namespace Quillory
