#pragma once

#include "engine/ui/graphics/Image.h"

namespace Quillory {

/// Fills its child "Foreground". A sliced one is cut by its shader, so that its borders are not stretched.
class ProgressBar final : public Component {
public:
    Image* foreground() const;
    /// This bar's own copy; only a sliced one has it.
    Material* mtrlForeground() const { return foreground() ? mMaterial.get() : nullptr; }
    /// 0 to 1.
    float value() const { return mValue; }
    void SetValue(float value);
    /// From the left edge to the end of the fill.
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
