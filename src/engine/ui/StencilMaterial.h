#pragma once

#include <memory>

namespace Quillory {

class Material;

/// Creates copies of materials for use with stencil masks. Equal copies are shared, and deleted when no longer in use.
class StencilMaterial {
public:
    /// Maximum number of nested masks. Each mask uses one bit of the stencil buffer; further masks have no effect.
    static constexpr int kMaxDepth = 8;

    // Shaders rely on these numbers.
    enum class Comparison { Equal = 3, NotEqual = 6, Always = 8 };
    enum class Operation { Keep = 0, Zero = 1, Replace = 2 };

    struct Settings {
        int reference = 0;
        Operation operation = Operation::Keep;
        Comparison comparison = Comparison::Always;
        int readMask = 255;
        int writeMask = 255;
        /// The colour channels to write, with one bit for each.
        int colorMask = 15;

        bool operator==(const Settings&) const = default;
    };

    /// Returns settings for drawing only what is inside all masks that contain an object. `depth` is the number of
    /// masks.
    static Settings Inside(int depth);
    /// Returns settings for drawing only what is outside at least one of the masks. `depth` is the number of masks.
    static Settings Outside(int depth);
    /// Returns settings for drawing a mask, which sets the mask's stencil bit. `depth` is the number of masks that
    /// contain it. If `visible` is true, the mask's graphic is also visible.
    static Settings Push(int depth, bool visible);
    /// Returns settings for clearing the stencil bit that `Push` sets.
    static Settings Pop(int depth);

    /// Returns a copy of the material that reads and writes the stencil buffer with these settings. Later changes to
    /// `base` don't affect existing copies.
    static std::shared_ptr<Material> Variant(Material& base, const Settings& settings);
    /// Returns the number of materials created by `Variant` that are in use.
    static size_t Count();
};

}  // namespace Quillory
