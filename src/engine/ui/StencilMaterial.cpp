#include "engine/ui/StencilMaterial.h"

#include "engine/base/Runtime.h"
#include "engine/render/materials/Material.h"

namespace Quillory {

namespace {

struct StencilVariants {
    struct Entry {
        Ref<Material> base;
        StencilMaterial::Settings settings;
        std::weak_ptr<Material> variant;
    };
    std::vector<Entry> entries;

    void DropUnused() {
        std::erase_if(entries, [](const Entry& entry) { return entry.variant.expired(); });
    }
};

int BitsOfMasks(int depth) {
    return (1 << std::clamp(depth, 0, StencilMaterial::kMaxDepth)) - 1;
}

}  // namespace

StencilMaterial::Settings StencilMaterial::Inside(int depth) {
    return {BitsOfMasks(depth), Operation::Keep, Comparison::Equal, BitsOfMasks(depth), 0};
}

StencilMaterial::Settings StencilMaterial::Outside(int depth) {
    return {BitsOfMasks(depth), Operation::Keep, Comparison::NotEqual, BitsOfMasks(depth), 0};
}

StencilMaterial::Settings StencilMaterial::Push(int depth, bool visible) {
    const int with = BitsOfMasks(depth + 1);
    return {with, Operation::Replace, Comparison::Equal, BitsOfMasks(depth), with, visible ? 15 : 0};
}

StencilMaterial::Settings StencilMaterial::Pop(int depth) {
    return {BitsOfMasks(depth), Operation::Replace, Comparison::Equal, BitsOfMasks(depth), BitsOfMasks(depth + 1), 0};
}

std::shared_ptr<Material> StencilMaterial::Variant(Material& base, const Settings& settings) {
    auto& variants = Runtime::State<StencilVariants>();

    // Share an equal copy if it is still in use. The list itself doesn't keep copies alive.
    for (const auto& entry : variants.entries) {
        if (entry.base != &base || entry.settings != settings) continue;
        if (std::shared_ptr<Material> existing = entry.variant.lock()) return existing;
    }

    auto variant = std::make_shared<Material>(base);
    variant->SetFloat("_Stencil", float(settings.reference));
    variant->SetFloat("_StencilOp", float(settings.operation));
    variant->SetFloat("_StencilComp", float(settings.comparison));
    variant->SetFloat("_StencilReadMask", float(settings.readMask));
    variant->SetFloat("_StencilWriteMask", float(settings.writeMask));
    variant->SetFloat("_ColorMask", float(settings.colorMask));

    // The graphic of a mask writes to the stencil buffer, but its transparent parts must not.
    const bool writesStencil = settings.operation != Operation::Keep && settings.writeMask != 0;
    if (writesStencil) variant->EnableKeyword("UI_ALPHA_CLIP");

    variants.DropUnused();
    variants.entries.push_back({&base, settings, variant});
    return variant;
}

size_t StencilMaterial::Count() {
    auto& variants = Runtime::State<StencilVariants>();
    variants.DropUnused();
    return variants.entries.size();
}

}  // namespace Quillory
