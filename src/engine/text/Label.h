#pragma once

#include "engine/text/TextLayout.h"
#include "engine/ui/Alignment.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/LayoutElement.h"

namespace Quillory {

ENUM_NAMES(FontStyle, "normal", "bold", "italic", "bold-italic")
ENUM_NAMES(TextOverflow, "overflow", "ellipsis", "cut")

/// Common base class of `Text` and `RichText`. Shows text in a rectangle.
class Label : public Graphic, public ILayoutElement {
public:
    /// Caret and selection that an input field shows on its label, as character indices in the label's layout.
    struct EditMarks {
        size_t caret = 0, anchor = 0;
        bool caretVisible = false;
        Color selection;

        bool operator==(const EditMarks&) const = default;
    };

    const std::string& GetText() const { return mText; }
    void SetText(std::string_view text);
    /// Formats the arguments and sets the result as the text, without allocating a temporary string.
    template <class... Arguments>
    void SetTextFormat(std::string_view format, const Arguments&... arguments) {
        SetFormatted(format, std::array<FormatArgument, sizeof...(Arguments)>{FormatArgument(arguments)...});
    }
    void SetFormatted(std::string_view format, std::span<const FormatArgument> arguments);

    /// Returns the label's own font or, if it has none, the default font.
    const Font& GetFont() const;
    const AssetRef<Font>& OwnFont() const { return mFont; }
    void SetFont(AssetRef<Font> font);
    float FontSize() const { return mFontSize; }
    void SetFontSize(float size) { Change(mFontSize, size); }
    FontStyle Style() const { return mFontStyle; }
    Alignment GetAlignment() const { return mAlignment; }
    void SetAlignment(Alignment alignment) { Change(mAlignment, alignment); }
    bool Wraps() const { return mWrap; }
    void SetWrap(bool wrap) { Change(mWrap, wrap); }
    TextOverflow Overflow() const { return mOverflow; }
    void SetOverflow(TextOverflow overflow) { Change(mOverflow, overflow); }
    /// Distance between lines, as a multiple of the line height.
    float LineSpacing() const { return mLineSpacing; }
    /// Whether tags in the text are interpreted.
    bool IsRichText() const { return mRichText; }
    void SetRichText(bool rich) { Change(mRichText, rich); }
    bool AutoSize() const { return mAutoSize; }
    void SetAutoSize(bool automatic) { Change(mAutoSize, automatic); }
    float MinSize() const { return mMinSize; }
    float MaxSize() const { return mMaxSize; }
    void SetSizeRange(float smallest, float largest);
    /// Sets an outline. `width` is in units of the rectangle, up to an eighth of the font size. An outline set by the
    /// label's material takes precedence.
    void SetOutline(float width, const Color& color);
    float OutlineWidth() const { return mOutline; }
    const Color& OutlineColor() const { return mOutlineColor; }
    void SetEditMarks(const std::optional<EditMarks>& marks);

    /// Returns the settings for the label's layout, with the label's rectangle as the box.
    virtual TextSettings Settings() const;
    /// Returns the layout of the label's current text.
    const TextLayout& Layout() const;
    /// Returns the layout that the label would have if it showed `text`. The next measurement of any label overwrites
    /// the result.
    const TextLayout& LayoutOf(std::string_view text) const;
    /// Returns the size that the text needs if it is wrapped at `width`. If `width` is 0, the text isn't wrapped.
    Vector2 PreferredSize(std::string_view text, float width = 0) const;
    Vector2 PreferredSize() const { return PreferredSize(ShownText()); }
    float PreferredWidth() const;
    /// Returns the height that the text needs at the rectangle's current width.
    float PreferredHeight() const;

    LayoutSizes Measure(Axis axis) override;
    void SetVerticesDirty() override;
    void SetLayoutDirty() override;
    void SetMaterialDirty() override;

    FIELDS_AND_BASE(Label, Graphic, mText, mFont, mFontSize, mFontStyle, mAlignment, mWrap, mOverflow, mLineSpacing,
                    mRichText, mAutoSize, mMinSize, mMaxSize, mOutline, mOutlineColor)

protected:
    /// Returns the text that the label shows. By default, this is `GetText`. If a derived class overrides this
    /// function, it must call `Changed` whenever the result changes.
    virtual const std::string& ShownText() const { return mText; }
    /// Returns the margins around the text: left plus right, and top plus bottom.
    virtual Vector2 Padding() const { return {}; }

    void OnPopulateMesh(VertexStream& mesh) override;
    void OnFinishMesh(VertexStream& mesh) override;
    Material& DefaultMaterial() const override;

    template <class T>
    void Change(T& field, const T& value) {
        if (field == value) return;
        field = value;
        Changed();
    }
    void Changed();

private:
    /// Thickens the letters if the label's material requests it, and adds the outline.
    void ThickenAndOutline(VertexStream& mesh) const;
    void AddEditMarks(VertexStream& mesh) const;

    std::string mText;
    AssetRef<Font> mFont;
    float mFontSize = 14;
    FontStyle mFontStyle = FontStyle::Normal;
    Alignment mAlignment = Alignment::TopLeft;
    bool mWrap = true;
    TextOverflow mOverflow = TextOverflow::Overflow;
    float mLineSpacing = 1;
    bool mRichText = true;
    bool mAutoSize = false;
    float mMinSize = 10, mMaxSize = 72;
    float mOutline = 0;
    Color mOutlineColor{0.11f, 0.13f, 0.27f, 1};

    std::optional<EditMarks> mEditMarks;
    mutable TextLayout mLayout;
    mutable bool mLayoutValid = false;
    mutable std::optional<float> mPreferredWidth, mPreferredHeight;
    /// Width of the rectangle when `mPreferredHeight` was calculated.
    mutable float mMeasuredAt = 0;
};

}  // namespace Quillory
