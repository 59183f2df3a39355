#pragma once

#include "engine/text/TextLayout.h"
#include "engine/ui/Alignment.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/LayoutElement.h"

namespace Quillory {

ENUM_NAMES(FontStyle, "normal", "bold", "italic", "bold-italic")
ENUM_NAMES(TextOverflow, "overflow", "ellipsis", "cut")

/// What `Text` and `RichText` have in common: a text in a rectangle.
class Label : public Graphic, public ILayoutElement {
public:
    /// What an input field shows on its label; carets count the characters of the label's text.
    struct EditMarks {
        size_t caret = 0, anchor = 0;
        bool caretShows = false;
        Color selection;

        bool operator==(const EditMarks&) const = default;
    };

    const std::string& GetText() const { return mText; }
    void SetText(std::string_view text);
    /// `SetText(Format(...))` without a string in between.
    template <class... Arguments>
    void SetTextFormat(std::string_view format, const Arguments&... arguments) {
        SetFormatted(format, std::array<FormatArgument, sizeof...(Arguments)>{FormatArgument(arguments)...});
    }
    void SetFormatted(std::string_view format, std::span<const FormatArgument> arguments);

    /// Its own, or else the default.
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
    /// From one line to the next, in line heights.
    float LineSpacing() const { return mLineSpacing; }
    /// Whether it reads tags.
    bool IsRichText() const { return mRichText; }
    void SetRichText(bool rich) { Change(mRichText, rich); }
    bool AutoSize() const { return mAutoSize; }
    void SetAutoSize(bool automatic) { Change(mAutoSize, automatic); }
    float MinSize() const { return mMinSize; }
    float MaxSize() const { return mMaxSize; }
    void SetSizeRange(float smallest, float largest);
    /// In the units of the rectangle, up to an eighth of the font size. An outline of its material holds over it.
    void SetOutline(float width, const Color& color);
    float OutlineWidth() const { return mOutline; }
    const Color& OutlineColor() const { return mOutlineColor; }
    void SetEditMarks(const std::optional<EditMarks>& marks);

    /// The label's own, in its rectangle.
    virtual TextSettings Settings() const;
    /// Of the label's text as it is now.
    const TextLayout& Layout() const;
    /// Any text as the label would show it; good until the next measurement. The label stays as it is.
    const TextLayout& LayOut(std::string_view text) const;
    /// What a text needs when it is wrapped at `width`; with 0, when it is not wrapped.
    Vector2 PreferredSize(std::string_view text, float width = 0) const;
    Vector2 PreferredSize() const { return PreferredSize(ShownText()); }
    float PreferredWidth() const;
    /// At the width of its rectangle.
    float PreferredHeight() const;

    LayoutSizes Measure(Axis axis) override;
    void SetVerticesDirty() override;
    void SetLayoutDirty() override;
    void SetMaterialDirty() override;

    FIELDS_AND_BASE(Label, Graphic, mText, mFont, mFontSize, mFontStyle, mAlignment, mWrap, mOverflow, mLineSpacing,
                    mRichText, mAutoSize, mMinSize, mMaxSize, mOutline, mOutlineColor)

protected:
    /// What is laid out; a class that shows something else than its text keeps that and marks itself when it changes.
    virtual const std::string& ShownText() const { return mText; }
    /// The room around the text, both sides together.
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
    void AddOutline(VertexStream& mesh) const;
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
    mutable bool mLayoutHolds = false;
    mutable std::optional<float> mPreferredWidth, mPreferredHeight;
    /// The width of the rectangle for which the height was found.
    mutable float mMeasuredAt = 0;
};

}  // namespace Quillory
