#pragma once

#include "engine/ui/graphics/Image.h"

namespace Quillory {

/// Fills its child "Foreground". A sliced one is cut by its shader, so that its borders are not stretched.
class ProgressBar final : public Component {
public:
    Image* foreground() const;
    /// This bar's own copy of the material; only a sliced bar has one.
    Material* mtrlForeground() const { return foreground() ? mMaterial.get() : nullptr; }
    /// How full the bar is, from 0 to 1.
    float value() const { return mValue; }
    void SetValue(float value);
    /// The way from the left edge of the bar to the end of its fill.
    float CursorOffsetX() const;
    void Fresh();

    FIELDS(ProgressBar, mValue)
    void OnFieldsWritten() override { Fresh(); }

private:
    void Awake() override;
    void OnEnable() override { Fresh(); }

    float mValue = 1;
    mutable Ref<Image> mForeground;
    std::shared_ptr<Material> mMaterial;
};

}  // namespace Quillory
