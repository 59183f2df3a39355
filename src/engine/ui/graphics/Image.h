#pragma once

#include "engine/content/EnumNames.h"
#include "engine/render/materials/Sprite.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/LayoutElement.h"

namespace Quillory {

enum class ImageType { Simple, Sliced, Tiled, Filled };
ENUM_NAMES(ImageType, "simple", "sliced", "tiled", "filled")

enum class FillMethod { Horizontal, Vertical, Radial };
ENUM_NAMES(FillMethod, "horizontal", "vertical", "radial")

/// The edge where a filling begins. One that does not lie on a bar's axis stands for its left or lower end.
enum class FillOrigin { Bottom, Right, Top, Left };
ENUM_NAMES(FillOrigin, "bottom", "right", "top", "left")

/// Shows a sprite; without one, a rectangle of its colour.
class Image : public Graphic, public ILayoutElement {
public:
    const AssetRef<Sprite>& GetSprite() const { return mSprite; }
    void SetSprite(AssetRef<Sprite> sprite) { Replace(mSprite, std::move(sprite)); }
    /// Shown in place of its own; none when there is none.
    const AssetRef<Sprite>& OverrideSprite() const { return mOverrideSprite; }
    void SetOverrideSprite(AssetRef<Sprite> sprite) { Replace(mOverrideSprite, std::move(sprite)); }
    Sprite* ActiveSprite() const;
    const Texture* MainTexture() const override;

    /// Where none was given: sliced for a sprite with a border, else simple.
    ImageType Type() const;
    /// For sliced and tiled images.
    bool FillCenter() const { return mFillCenter; }
    bool HasBorder() const;
    /// Of the sprite's pixels, in a unit of the rectangle: above 1, borders and tiles are smaller. Above 0.
    float PixelsPerUnit() const { return mPixelsPerUnit >= 0.01f ? mPixelsPerUnit : 0.01f; }

    float FillAmount() const { return Clamp01(mFillAmount); }
    /// The part of a filled image that shows, 0 to 1.
    void SetFillAmount(float amount) { Set(mFillAmount, Clamp01(amount)); }

    /// Gives the rectangle the size of the sprite, if there is one; stretched anchors fall onto the lower one.
    void SetNativeSize();
    /// The sprite's size; of a sliced or tiled one, its borders.
    LayoutSizes Measure(Axis axis) override;

    FIELDS_AND_BASE(Image, Graphic, mSprite, mOverrideSprite, mType, mPreserveAspect, mFillCenter, mPixelsPerUnit,
                    mFillAmount, mFillMethod, mFillOrigin, mClockwise)

protected:
    void OnPopulateMesh(VertexStream& mesh) override;

private:
    template <class T>
    void Set(T& field, const T& value) {
        if (std::exchange(field, value) != value) SetVerticesDirty();
    }
    void Replace(AssetRef<Sprite>& field, AssetRef<Sprite> sprite);
    Rect DrawnRect() const;

    AssetRef<Sprite> mSprite;
    AssetRef<Sprite> mOverrideSprite;
    std::optional<ImageType> mType;
    bool mPreserveAspect = false;
    bool mFillCenter = true;
    float mPixelsPerUnit = 1;
    float mFillAmount = 1;
    FillMethod mFillMethod = FillMethod::Horizontal;
    FillOrigin mFillOrigin = FillOrigin::Bottom;
    bool mClockwise = true;
};

}  // namespace Quillory
