#pragma once

#include "engine/text/Label.h"

namespace Quillory {

/// A pooled text in the scene that rises for a while and then goes back by itself.
class FloatTextView final : public Component {
public:
    static constexpr const char* kPath = "Prefab/UI/Ingame/FloatText";

    /// The texts for a hit on the head, and for any other. An `Animation` beside one plays when it shows.
    std::vector<Ref<Label>> textView;
    /// The size of the text, which grows by `scaleRate` for each metre from the local player.
    float baseScale = 1, scaleRate = 0, minScale = 0.5f, maxScale = 2;

    FIELDS(FloatTextView, textView, baseScale, scaleRate, minScale, maxScale)

    /// Shows the text for so many seconds.
    void Show(const std::string& str, float time, bool head);
    void CalculateScaleByDistance();

protected:
    void Update() override;

private:
    bool _enable = false;
    float _lifetime = 2, _elapsedTime = 0;
};

}  // namespace Quillory
