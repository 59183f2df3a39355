#include "engine/scene/ComponentClass.h"
#include "engine/scene/Methods.h"
#include "engine/time/Time.h"
#include "engine/ui/Masks.h"
#include "engine/ui/StencilMaterial.h"
#include "engine/ui/graphics/Image.h"

namespace Quillory {

namespace {

/// An image that is only visible outside the stencil masks of its ancestors.
class ReverseImage : public Image {
    std::shared_ptr<Material> MaskedMaterial(Material& base, int depth) const override {
        return StencilMaterial::Variant(base, StencilMaterial::Outside(depth));
    }
};

class RevertUIMask final : public ReverseImage {};

/// A mask whose children can only be clicked outside its rectangle.
class ReverseMask final : public StencilMask {
    bool IsRaycastLocationValid(Vector2 pixel, const Camera* camera) override {
        return !IsActiveAndEnabled() || !StencilMask::IsRaycastLocationValid(pixel, camera);
    }
};

/// Sweeps the texture offsets of the image's shader from one limit to the other, pausing after each sweep.
class UGUI_ImageUVAnimator final : public Component {
public:
    struct Setting {
        /// The texture offset moves from one limit to the other, pauses for `Interval` seconds, and then starts again.
        /// `AnimationRate` is the change of the offset per second.
        float Interval = 0, AnimationRate = 0;
        float OffsetMin = 0, OffsetMax = 0;

        FIELDS(Setting, Interval, AnimationRate, OffsetMin, OffsetMax)
    };

    FIELDS(UGUI_ImageUVAnimator, AnimXCfg, AnimYCfg)

private:
    struct Sweep {
        /// Moves the texture offset by one frame. Returns false while the movement is paused.
        bool Advance(const Setting& setting) {
            pauseLeft -= Time::DeltaTime();
            if (pauseLeft > 0) return false;
            offset += setting.AnimationRate * Time::DeltaTime();
            if (offset > setting.OffsetMax) *this = {setting.OffsetMin, setting.Interval};
            if (offset < setting.OffsetMin) *this = {setting.OffsetMax, setting.Interval};
            return true;
        }
        float Wrapped() const { return offset > 0 ? Repeat(offset, 1) : offset; }

        float offset = 0, pauseLeft = 0;
    };

    void Start() override {
        image = GetComponent<Image>();
        const Rect uv = need(image->ActiveSprite(), "sprite to animate").UvRect();
        mMaterial = std::make_shared<Material>(image->GetMaterial());
        mMaterial->SetVector("_TextureClip", {uv.x, uv.y, uv.width, uv.height});
        image->SetMaterial(mMaterial);
    }

    void LateUpdate() override {
        mX.Advance(AnimXCfg);
        const bool sweeps = mY.Advance(AnimYCfg);
        if (!mMaterial) return;
        mMaterial->SetFloat("_EnableMask", sweeps);
        mMaterial->SetFloat("_OffsetX", mX.Wrapped());
        mMaterial->SetFloat("_OffsetY", mY.Wrapped());
    }

    void OnDestroy() override {
        if (image && mMaterial) image->SetMaterial(nullptr);
    }

    Setting AnimXCfg, AnimYCfg;
    Sweep mX, mY;
    Ref<Image> image;
    std::shared_ptr<Material> mMaterial;
};

/// Writes `scale` and `offset` to the material of this object's image. The material isn't copied, so this also changes
/// other images that use it.
class UI_MaskScreenPos final : public Component {
public:
    FIELDS(UI_MaskScreenPos, scale, offset)

private:
    void Start() override {
        if (const auto* image = GetComponent<Image>()) mMaterial = &image->GetMaterial();
    }
    void Update() override {
        if (!mMaterial) return;
        const Vector4 matUV = mMaterial->GetVector("_Tex");
        mMaterial->SetFloat("_Scale", std::max(0.0001f, scale));
        mMaterial->SetVector("_Tex", {offset.x * 0.05f, offset.y * -0.05f, matUV.z, matUV.w});
    }

    float scale = 1;
    Vector2 offset;
    AssetRef<Material> mMaterial;
};

/// Passes the sprite's left and right edges to the image's material, in metres from the pivot.
class ImageProgressBar final : public Component {
public:
    METHODS(ImageProgressBar, FreshPosition)

    void FreshPosition() {
        const auto* image = GetComponent<Image>();
        const Sprite* sprite = image ? image->ActiveSprite() : nullptr;
        if (!sprite) return;
        const float width = sprite->Size().x / Sprite::kPixelsPerMetre;
        image->GetMaterial().SetFloat("_minX", -sprite->Pivot().x * width);
        image->GetMaterial().SetFloat("_maxX", (1 - sprite->Pivot().x) * width);
    }
};

}  // namespace

REGISTER_COMPONENT(ReverseImage)
REGISTER_COMPONENT(RevertUIMask)
REGISTER_COMPONENT(ReverseMask)
REGISTER_COMPONENT(UGUI_ImageUVAnimator)
REGISTER_COMPONENT(UI_MaskScreenPos)
REGISTER_COMPONENT(ImageProgressBar)

}  // namespace Quillory
