#pragma once

#include "engine/text/Label.h"
#include "engine/text/SpriteSet.h"

namespace Quillory {

/// A label that supports all tags and inline sprites. Its material can thicken the letters ("_FaceDilate") and set an
/// outline ("_OutlineWidth" and "_OutlineColor"). "_FaceDilate" and "_OutlineWidth" are fractions of their maximum.
class RichText : public Label {
public:
    const AssetRef<SpriteSet>& Sprites() const { return mSprites; }
    void SetSprites(AssetRef<SpriteSet> sprites);
    /// Whether only sprite tags are interpreted. Used for text written by players.
    bool OnlySpriteTags() const { return mOnlySpriteTags; }
    void SetOnlySpriteTags(bool only) { Change(mOnlySpriteTags, only); }
    /// Margins around the text: left, top, right, bottom.
    const Vector4& Margin() const { return mMargin; }
    void SetMargin(const Vector4& margin) { Change(mMargin, margin); }
    /// Additional line spacing, as a percentage of the line height.
    float ExtraLineSpacing() const { return mExtraLineSpacing; }
    void SetExtraLineSpacing(float percent) { Change(mExtraLineSpacing, percent); }
    /// How much automatic sizing may narrow the characters before it reduces the font size, in percent. At most 50.
    float WidthAdjustment() const { return mWidthAdjustment; }
    void SetWidthAdjustment(float percent) { Change(mWidthAdjustment, percent); }

    /// Returns the target of the link at a position on the screen; nothing if there is no link.
    std::optional<std::string> LinkAt(Vector2 pixel, const Camera* camera) const;

    TextSettings Settings() const override;
    const Texture* MainTexture() const override;

    /// If the label comes from a pool: the component that is using it.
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
