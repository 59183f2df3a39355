#include "engine/text/GlyphAtlas.h"

#include "engine/base/Runtime.h"
#include "engine/render/materials/ShaderGlobals.h"
#include "engine/scene/FrameLoop.h"
#include "engine/text/Label.h"
#include "engine/time/Time.h"

namespace Quillory {

namespace {

constexpr int kSolidSide = 8, kShelfStep = 4, kFirstHeight = 256;
/// Minimum time between rebuilds of a full atlas.
constexpr double kRenewalSeconds = 10;

}  // namespace

GlyphAtlas& GlyphAtlas::Get() {
    return Runtime::State<GlyphAtlas>();
}

GlyphAtlas::GlyphAtlas() {
    Clear();
    FrameLoop::Add(FrameStage::Input, Bind<&GlyphAtlas::RenewIfFull>(this));
}

GlyphAtlas::~GlyphAtlas() = default;

void GlyphAtlas::Clear() {
    mPlaces.clear();
    mUnpainted.clear();
    mShelves.assign(1, {0, kSolidSide + 1, kWidth});
    mFull = false;
    mWiped = true;
}

void GlyphAtlas::RenewIfFull() {
    if (!mFull || Time::UnscaledNow() < mNextRenewal) return;
    mNextRenewal = Time::UnscaledNow() + kRenewalSeconds;
    Clear();
    for (Label* label : SceneObject::FindObjectsOfType<Label>(true)) label->SetVerticesDirty();
}

const GlyphAtlas::Place* GlyphAtlas::Prepare(const std::shared_ptr<const FontFace>& face, uint32_t glyph) {
    const uint64_t key = uint64_t(face->Id()) << 32 | glyph;
    auto known = mPlaces.find(key);
    if (known == mPlaces.end()) {
        Place place{.box = face->BoxOf(glyph)};
        if (place.box.width > 0) {
            if (!FindRoom(place)) return nullptr;
            mUnpainted.push_back({face, glyph, place});
        }
        known = mPlaces.emplace(key, place).first;
    }
    return known->second.box.width > 0 ? &known->second : nullptr;
}

bool GlyphAtlas::FindRoom(Place& place) {
    // Leave one texel free between fields.
    const int width = place.box.width + 1, height = (place.box.height / kShelfStep + 1) * kShelfStep;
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
    place.x = std::exchange(shelf->used, shelf->used + width);
    place.y = shelf->y;
    return true;
}

void GlyphAtlas::Grow() {
    int height = kFirstHeight;
    while (height < mShelves.back().y + mShelves.back().height) height *= 2;
    if (!mWiped && height == mTexture->Height()) return;
    auto larger = std::make_shared<Texture>(kWidth, height, GraphicsFormat::R8_UNorm);
    larger->wrap = TextureWrap::Clamp;
    uint8_t* pixels = larger->WritePixels().data();
    if (!std::exchange(mWiped, false)) std::ranges::copy(Pixels(), pixels);
    for (int y = 0; y < kSolidSide; ++y) std::fill_n(pixels + y * kWidth, kSolidSide, 255);
    mTexture = std::move(larger);
    ShaderGlobals::Values().SetTexture("_GlyphAtlas", mTexture);
}

void GlyphAtlas::Paint() {
    Grow();
    for (const auto& [face, glyph, place] : mUnpainted) {
        face->PaintField(glyph, place.box, &mTexture->WritePixels()[size_t(place.y) * kWidth + place.x], kWidth);
    }
    mUnpainted.clear();
}

std::span<const uint8_t> GlyphAtlas::Pixels() const {
    return mTexture ? mTexture->Pixels() : std::span<const uint8_t>();
}

}  // namespace Quillory
