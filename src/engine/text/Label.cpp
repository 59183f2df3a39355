/*
 * Turns a label's text and settings into a mesh, and measures the text for the layout system.
 * Setters only invalidate cached results: `SetVerticesDirty` drops the text layout, and
 * `SetLayoutDirty` drops the preferred sizes. `Layout` and the measuring functions rebuild them on
 * demand. `OnPopulateMesh` adds the characters, and `OnFinishMesh` then applies the thickening and
 * outline and adds the edit marks.
 */
#include "engine/text/Label.h"

#include "engine/base/FormatInto.h"
#include "engine/base/Runtime.h"
#include "engine/render/materials/Material.h"
#include "engine/text/TextMesh.h"

namespace Quillory {

namespace {

// Shared between labels: a change to this material shows on each label that draws with it, and the
// string is overwritten by the next formatted text.
struct LabelState {
    std::shared_ptr<Material> material = std::make_shared<Material>("UI/Text");
    std::string formatted;
};

}  // namespace

void Label::SetText(std::string_view text) {
    if (mText == text) return;
    mText = text;
    Changed();
}

void Label::SetFormatted(std::string_view format, std::span<const FormatArgument> arguments) {
    // Format into a separate string, because an argument may be part of the current text. This also lets `SetText`
    // detect that nothing has changed.
    std::string& formatted = Runtime::State<LabelState>().formatted;
    FormatInto(formatted, format, arguments);
    SetText(formatted);
}

const Font& Label::GetFont() const {
    const Font* font = mFont.Get();
    return font ? *font : Font::Default();
}

void Label::SetFont(AssetRef<Font> font) {
    mFont = std::move(font);
    Changed();
}

void Label::SetSizeRange(float smallest, float largest) {
    Change(mMinSize, smallest);
    Change(mMaxSize, largest);
}

void Label::SetOutline(float width, const Color& color) {
    Change(mOutline, width);
    Change(mOutlineColor, color);
}

void Label::SetEditMarks(const std::optional<EditMarks>& marks) {
    // The marks don't influence how much space the text needs, so the preferred sizes stay valid.
    if (std::exchange(mEditMarks, marks) != marks) SetVerticesDirty();
}

void Label::Changed() {
    SetVerticesDirty();
    SetLayoutDirty();
}

void Label::SetVerticesDirty() {
    mLayoutValid = false;
    Graphic::SetVerticesDirty();
}

void Label::SetMaterialDirty() {
    // Rebuild the mesh, too: the material may define an outline.
    SetVerticesDirty();
    Graphic::SetMaterialDirty();
}

void Label::SetLayoutDirty() {
    mPreferredWidth = mPreferredHeight = std::nullopt;
    Graphic::SetLayoutDirty();
}

TextSettings Label::Settings() const {
    return {.font = &GetFont(),
            .size = mFontSize,
            .style = mFontStyle,
            .color = GetColor(),
            .tags = mRichText ? TagSet::Basic : TagSet::None,
            .box = Rectangle().GetRect(),
            .alignment = PivotOf(mAlignment),
            .wrap = mWrap,
            .overflow = mOverflow,
            .lineSpacing = mLineSpacing,
            .autoSize = mAutoSize,
            .smallest = mMinSize,
            .largest = mMaxSize};
}

const TextLayout& Label::Layout() const {
    const TextSettings settings = Settings();
    // The flag covers changes that are reported through `SetVerticesDirty`. Comparing the boxes
    // also catches a rectangle that was resized or moved without such a report.
    if (!mLayoutValid || settings.box != mLayout.Settings().box) mLayout.Build(ShownText(), settings);
    mLayoutValid = true;
    return mLayout;
}

const TextLayout& Label::LayoutOf(std::string_view text) const {
    TextLayout& layout = TextLayout::Scratch();
    layout.Build(text, Settings());
    return layout;
}

Vector2 Label::PreferredSize(std::string_view text, float width) const {
    TextSettings settings = Settings();
    // The padding is taken off before wrapping and added back to the result: at a width of 200
    // with a horizontal padding of 20, lines wrap at 180. The box has no height, so the overflow
    // mode below must let the text extend beyond it.
    settings.box = {0, 0, width - Padding().x, 0};
    settings.overflow = TextOverflow::Overflow;
    TextLayout& layout = TextLayout::Scratch();
    layout.Build(text, settings);
    return layout.Size() + Padding();
}

float Label::PreferredWidth() const {
    if (!mPreferredWidth) mPreferredWidth = PreferredSize().x;
    return *mPreferredWidth;
}

float Label::PreferredHeight() const {
    const float width = Rectangle().Size().x;
    // Wrapping makes the height depend on the width, so a height measured at 200 isn't reused once
    // the rectangle is 150 wide.
    if (!mPreferredHeight || mMeasuredAt != width) mPreferredHeight = PreferredSize(ShownText(), width).y;
    mMeasuredAt = width;
    return *mPreferredHeight;
}

LayoutSizes Label::Measure(Axis axis) {
    // The preferred height uses the rectangle's current width, so the width must be assigned
    // before the vertical axis is measured.
    return {.min = 0, .preferred = axis == Axis::Horizontal ? PreferredWidth() : PreferredHeight()};
}

void Label::OnPopulateMesh(VertexStream& mesh) {
    TextMesh::Add(Layout(), mesh);
}

void Label::OnFinishMesh(VertexStream& mesh) {
    // This works on the whole mesh, so it must come before the edit marks, which would otherwise
    // be thickened and outlined too.
    ThickenAndOutline(mesh);
    if (mEditMarks) AddEditMarks(mesh);
}

void Label::ThickenAndOutline(VertexStream& mesh) const {
    // Relative to the font size.
    float outlineWidth = mOutline / Layout().FontSize();
    Color outlineColor = mOutlineColor;

    // The values in the material are fractions of the maximum. If it defines an outline, that replaces the label's own.
    if (const Material* material = OwnMaterial().Get()) {
        const float thickening = material->GetFloat("_FaceDilate");
        // The check for finite values is needed because NaN also compares unequal to 0.
        if (std::isfinite(thickening) && thickening != 0) {
            TextMesh::Thicken(thickening * TextMesh::kMaxThickening, mesh);
        }
        const float materialOutline = material->GetFloat("_OutlineWidth");
        if (materialOutline > 0) {
            outlineWidth = materialOutline * TextMesh::kMaxThickening;
            if (material->HasProperty("_OutlineColor")) outlineColor = material->GetColor("_OutlineColor");
        }
    }
    if (outlineWidth > 0) TextMesh::AddOutline(outlineWidth, outlineColor, mesh);
}

// While an input field uses this label, draws the field's selection and caret.
void Label::AddEditMarks(VertexStream& mesh) const {
    const TextLayout& layout = Layout();
    // Adds a rectangle that is as high as the line.
    const auto mark = [&](const TextLine& line, float left, float width, const Color& color) {
        TextMesh::AddSolid({left, line.origin.y - line.descent, width, line.ascent + line.descent}, color, mesh);
    };

    // Mark the part of each line that is selected.
    const auto [from, to] = std::minmax(mEditMarks->caret, mEditMarks->anchor);
    // The selection excludes its end, and the caret may be on either side of the anchor. With the
    // caret at 7 and the anchor at 3, a line with characters 0 to 4 marks 3 and 4, and the next
    // line marks 5 and 6.
    for (const TextLine& line : layout.Lines()) {
        const size_t first = std::max(from, line.first), end = std::min(to, line.end);
        // This skips lines outside the selection, and also ensures that `end - 1` can't wrap
        // around below.
        if (first >= end) continue;
        const PlacedCharacter& last = layout.Characters()[end - 1];
        const float left = layout.Characters()[first].position.x;
        mark(line, left, last.position.x + last.advance - left, mEditMarks->selection);
    }

    if (!mEditMarks->caretVisible) return;
    // The caret grows with the text, but only above size 28: it is 2 units wide at size 14, and 4
    // at size 56.
    const float width = std::max(2.0f, layout.FontSize() / 14);
    mark(layout.LineOfCaret(mEditMarks->caret), layout.CaretPosition(mEditMarks->caret).x, width, GetColor());
}

Material& Label::DefaultMaterial() const {
    return *Runtime::State<LabelState>().material;
}

}  // namespace Quillory
