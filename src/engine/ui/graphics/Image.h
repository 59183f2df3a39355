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

/// The edge at which a filled image starts. If the edge doesn't match the fill method, a horizontal fill starts at the
/// left, and a vertical one at the bottom.
enum class FillOrigin { Bottom, Right, Top, Left };
ENUM_NAMES(FillOrigin, "bottom", "right", "top", "left")

/// Shows a sprite or, if none is set, a plain rectangle.
class Image : public Graphic, public ILayoutElement {
public:
    const AssetRef<Sprite>& GetSprite() const { return mSprite; }
    void SetSprite(AssetRef<Sprite> sprite) { Replace(mSprite, std::move(sprite)); }
    /// A sprite that is shown instead of the image's own sprite; null if there is none.
    const AssetRef<Sprite>& OverrideSprite() const { return mOverrideSprite; }
    void SetOverrideSprite(AssetRef<Sprite> sprite) { Replace(mOverrideSprite, std::move(sprite)); }
    Sprite* ActiveSprite() const;
    const Texture* MainTexture() const override;

    /// By default, `Sliced` for sprites with a border, and `Simple` for others.
    ImageType Type() const;
    /// Whether a sliced or tiled image also fills the area inside its border.
    bool FillCenter() const { return mFillCenter; }
    bool HasBorder() const;
    /// How many pixels of the sprite fit into one unit of the layout, always above 0. Higher values make borders and
    /// tiles smaller.
    float PixelsPerUnit() const { return mPixelsPerUnit >= 0.01f ? mPixelsPerUnit : 0.01f; }

    float FillAmount() const { return Clamp01(mFillAmount); }
    /// Sets the visible fraction of a filled image, from 0 to 1.
    void SetFillAmount(float amount) { Set(mFillAmount, Clamp01(amount)); }

    /// Resizes the rectangle to the size of the sprite, if there is one. Also sets both anchors to the same point, so
    /// that the rectangle keeps this size.
    void SetNativeSize();
    /// The preferred size is the size of the sprite or, for a sliced or tiled image with borders, the total size of the
    /// borders.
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
