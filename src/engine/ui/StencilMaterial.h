#pragma once

#include <memory>

namespace Quillory {

class Material;

/// The copies of materials that stencil masks need. Equal ones are shared, and go with their last holder.
class StencilMaterial {
public:
    /// Masks inside each other; each takes a bit of the stencil buffer, and those beyond mask nothing.
    static constexpr int kDeepest = 8;

    // The numbers are those that shaders read.
    enum class Comparison { Equal = 3, NotEqual = 6, Always = 8 };
    enum class Operation { Keep = 0, Zero = 1, Replace = 2 };

    struct Settings {
        int reference = 0;
        Operation operation = Operation::Keep;
        Comparison comparison = Comparison::Always;
        int readMask = 255;
        int writeMask = 255;
        /// A bit a channel.
        int colorMask = 15;

        bool operator==(const Settings&) const = default;
    };

    /// Draws where all of `depth` masks are, or where not.
    static Settings Inside(int depth);
    static Settings Outside(int depth);
    /// Sets the bit of a mask below `depth` others, and clears it again.
    static Settings Push(int depth, bool shown);
    static Settings Pop(int depth);

    /// A new one is copied from the base as it is now, and does not follow it.
    static std::shared_ptr<Material> Variant(Material& base, const Settings& settings);
    /// Those that somebody holds.
    static size_t Count();
};

}  // namespace Quillory
