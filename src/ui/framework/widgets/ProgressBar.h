#pragma once

#include "engine/ui/graphics/Image.h"

namespace Quillory {

/// Controls how much of the child "Foreground" is visible. A sliced image is clipped by the shader instead of being
/// resized, so that its borders aren't distorted.
class ProgressBar final : public Component {
public:
    Image* foreground() const;
    /// The bar's own copy of the material. Null unless the image is sliced.
    Material* mtrlForeground() const { return foreground() ? mMaterial.get() : nullptr; }
    /// How full the bar is, from 0 to 1.
    float value() const { return mValue; }
    void SetValue(float value);
    /// Returns the distance from the bar's left edge to the end of the filled part.
    float CursorOffsetX() const;
    /// Shows the current value.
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
