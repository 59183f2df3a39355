#include "engine/text/GlyphAtlas.h"

#include "engine/base/Runtime.h"
#include "engine/render/materials/ShaderGlobals.h"
#include "engine/scene/FrameLoop.h"
#include "engine/text/Label.h"
#include "engine/time/Time.h"

namespace Quillory {

namespace {

constexpr int kSolidSide = 8, kShelfStep = 4, kFirstHeight = 256;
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
    mShelves.assign(1, {0, kSolidSide + 1, kWidth});
    mFull = false;
    mWasCleared = true;
}

void GlyphAtlas::ClearIfFull() {
    if (!mFull || Time::UnscaledNow() < mNextClear) return;
    mNextClear = Time::UnscaledNow() + kMinClearInterval;
    Clear();
    for (Label* label : SceneObject::FindObjectsOfType<Label>(true)) label->SetVerticesDirty();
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
        const int y = mShelves.back().y + mShelves.back().height;
        if (y + height > kMaxHeight) {
            mFull = true;
            return false;
        }
        shelf = mShelves.insert(shelf, {y, height});
    }
    slot.x = std::exchange(shelf->used, shelf->used + width);
    slot.y = shelf->y;
    return true;
}

void GlyphAtlas::Grow() {
    int height = kFirstHeight;
    while (height < mShelves.back().y + mShelves.back().height) height *= 2;
    if (!mWasCleared && height == mTexture->Height()) return;
    auto larger = std::make_shared<Texture>(kWidth, height, GraphicsFormat::R8_UNorm);
    larger->wrap = TextureWrap::Clamp;
    uint8_t* pixels = larger->WritePixels().data();
    if (!std::exchange(mWasCleared, false)) std::ranges::copy(Pixels(), pixels);
    for (int y = 0; y < kSolidSide; ++y) std::fill_n(pixels + y * kWidth, kSolidSide, 255);
    mTexture = std::move(larger);
    ShaderGlobals::Values().SetTexture("_GlyphAtlas", mTexture);
}

void GlyphAtlas::Paint() {
    Grow();
    for (const auto& [face, glyph, slot] : mUnpainted) {
        face->PaintField(glyph, slot.box, &mTexture->WritePixels()[size_t(slot.y) * kWidth + slot.x], kWidth);
    }
    mUnpainted.clear();
}

std::span<const uint8_t> GlyphAtlas::Pixels() const {
    return mTexture ? mTexture->Pixels() : std::span<const uint8_t>();
}

}  // namespace Quillory
