#include "engine/text/GlyphAtlas.h"

#include "engine/base/Runtime.h"
#include "engine/render/materials/ShaderGlobals.h"
#include "engine/scene/FrameLoop.h"
#include "engine/text/Label.h"
#include "engine/time/Time.h"

namespace Quillory {

namespace {

/// Side length of the opaque square that contains `GlyphAtlas::kSolid`.
constexpr int kSolidSide = 8;
/// The heights of shelves are multiples of this, so that glyphs with similar heights share a shelf.
constexpr int kShelfStep = 4;
constexpr int kMinHeight = 256;
/// Minimum number of seconds before the atlas is cleared again when it is full.
constexpr double kMinClearInterval = 10;

}  // namespace

GlyphAtlas& GlyphAtlas::Get() {
    return Runtime::State<GlyphAtlas>();
}

GlyphAtlas::GlyphAtlas() {
    Clear();
    FrameLoop::Add(FrameStage::Input, Bind<&GlyphAtlas::ClearIfFull>(this));
}

GlyphAtlas::~GlyphAtlas() = default;

void GlyphAtlas::Clear() {
    mSlots.clear();
    mUnpainted.clear();
    // The first shelf contains the opaque square. Mark it as full.
    mShelves.assign(1, {.y = 0, .height = kSolidSide + 1, .used = kWidth});
    mFull = false;
    mWasCleared = true;
}

void GlyphAtlas::ClearIfFull() {
    if (!mFull || Time::UnscaledNow() < mNextClear) return;
    mNextClear = Time::UnscaledNow() + kMinClearInterval;
    Clear();
    for (Label* label : SceneObject::FindObjectsOfType<Label>(/*withInactive=*/true)) label->SetVerticesDirty();
}

const GlyphAtlas::Slot* GlyphAtlas::Prepare(const std::shared_ptr<const FontFace>& face, uint32_t glyph) {
    const uint64_t key = uint64_t(face->Id()) << 32 | glyph;
    auto known = mSlots.find(key);
    if (known == mSlots.end()) {
        Slot slot{.box = face->BoxOf(glyph)};
        if (slot.box.width > 0) {
            if (!AllocateSlot(slot)) return nullptr;
            mUnpainted.push_back({face, glyph, slot});
        }
        known = mSlots.emplace(key, slot).first;
    }
    return known->second.box.width > 0 ? &known->second : nullptr;
}

bool GlyphAtlas::AllocateSlot(Slot& slot) {
    // Leave one texel free between the distance fields of neighbouring glyphs.
    const int width = slot.box.width + 1, height = (slot.box.height / kShelfStep + 1) * kShelfStep;
    auto shelf = std::ranges::find_if(
        mShelves, [&](const Shelf& shelf) { return shelf.height == height && shelf.used + width <= kWidth; });
    if (shelf == mShelves.end()) {
        // Start a new shelf below the others.
        const int y = UsedHeight();
        if (y + height > kMaxHeight) {
            mFull = true;
            return false;
        }
        shelf = mShelves.insert(mShelves.end(), {.y = y, .height = height});
    }
    slot.x = shelf->used;
    slot.y = shelf->y;
    shelf->used += width;
    return true;
}

void GlyphAtlas::UpdateTexture() {
    int height = kMinHeight;
    while (height < UsedHeight()) height *= 2;
    if (!mWasCleared && height == mTexture->Height()) return;

    auto texture = std::make_shared<Texture>(kWidth, height, GraphicsFormat::R8_UNorm);
    texture->wrap = TextureWrap::Clamp;
    uint8_t* pixels = texture->WritePixels().data();
    // If the texture only grows, keep the glyphs that have already been painted.
    if (!mWasCleared) std::ranges::copy(Pixels(), pixels);
    mWasCleared = false;
    // Fill the opaque square in the corner, which is used to draw underlines and carets.
    for (int y = 0; y < kSolidSide; ++y) std::fill_n(pixels + y * kWidth, kSolidSide, 255);

    mTexture = std::move(texture);
    ShaderGlobals::Values().SetTexture("_GlyphAtlas", mTexture);
}

void GlyphAtlas::Paint() {
    UpdateTexture();
    for (const auto& [face, glyph, slot] : mUnpainted) {
        face->PaintField(glyph, slot.box, &mTexture->WritePixels()[size_t(slot.y) * kWidth + slot.x], kWidth);
    }
    mUnpainted.clear();
}

std::span<const uint8_t> GlyphAtlas::Pixels() const {
    return mTexture ? mTexture->Pixels() : std::span<const uint8_t>();
}

}  // namespace Quillory
