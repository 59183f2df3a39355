#pragma once

#include "engine/text/Label.h"
#include "engine/text/SpriteSet.h"

namespace Quillory {

/// The label with all tags and with inline sprites. Its material is its font material: "_OutlineWidth" and
/// "_FaceDilate" (0 to 1 of what is possible) and "_OutlineColor".
class RichText : public Label {
public:
    const AssetRef<SpriteSet>& Sprites() const { return mSprites; }
    void SetSprites(AssetRef<SpriteSet> sprites);
    /// For texts of players: of all tags only those of sprites are read.
    bool OnlySpriteTags() const { return mOnlySpriteTags; }
    void SetOnlySpriteTags(bool only) { Change(mOnlySpriteTags, only); }
    /// Left, top, right, bottom.
    const Vector4& Margin() const { return mMargin; }
    void SetMargin(const Vector4& margin) { Change(mMargin, margin); }
    /// Added to the line spacing, in hundredths of a line.
    float ExtraLineSpacing() const { return mExtraLineSpacing; }
    void SetExtraLineSpacing(float percent) { Change(mExtraLineSpacing, percent); }
    /// By how many hundredths, at most 50, the automatic size makes characters narrower before it makes them smaller.
    float WidthAdjustment() const { return mWidthAdjustment; }
    void SetWidthAdjustment(float percent) { Change(mWidthAdjustment, percent); }

    /// The target of the link under a pixel of the screen.
    std::optional<std::string> LinkAt(Vector2 pixel, const Camera* camera) const;

    TextSettings Settings() const override;
    const Texture* MainTexture() const override;

    /// The placeholder that has borrowed this label from a pool.
    Ref<Component> m_kProxyInstanceRef;

    FIELDS_AND_BASE(RichText, Label, mSprites, mOnlySpriteTags, mMargin, mExtraLineSpacing, mWidthAdjustment)

protected:
    Vector2 Padding() const override { return {mMargin.x + mMargin.z, mMargin.y + mMargin.w}; }

private:
    AssetRef<SpriteSet> mSprites;
    bool mOnlySpriteTags = false;
    Vector4 mMargin;
    float mExtraLineSpacing = 0;
    float mWidthAdjustment = 0;
};

}  // namespace Quillory
