#pragma once

#include <array>
#include <string>
#include <string_view>
#include <vector>

#include "engine/math/Vector.h"

namespace Quillory {

// Materials store these as numbers.
// clang-format off
enum class BlendFactor {
    Zero, One, DstColor, SrcColor, OneMinusDstColor, SrcAlpha, OneMinusSrcColor, DstAlpha, OneMinusDstAlpha,
    SrcAlphaSaturate, OneMinusSrcAlpha
};
enum class CompareMode { Off, Never, Less, Equal, LessEqual, Greater, NotEqual, GreaterEqual, Always };
enum class StencilAction { Keep, Zero, Replace, Increment, Decrement, Invert, IncrementWrap, DecrementWrap };
enum class CullSide { Off, Front, Back };

/// The settings of a pass that are no code.
enum class PassState {
    SrcBlend, DstBlend, DepthTest, DepthWrite, Cull, ColorMask,
    StencilRef, StencilTest, StencilPass, StencilReadMask, StencilWriteMask, Count
};
// clang-format on

/// A value of a shader that materials may set.
struct ShaderProperty {
    enum class Kind { Float, Vector, Color, Texture };

    Kind kind = Kind::Float;
    std::string name;
    /// A texture's default is one pixel of this colour.
    Vector4 default_;
};

/// A number of a pass's state, or the float property that holds it.
struct StateSource {
    int value = 0;
    /// Into `ShaderForm::properties`; -1 for none.
    int property = -1;
};

/// One run over the triangles, or one kernel of a compute shader.
struct ShaderPass {
    /// The pass of this name fills the shadow map, and nothing else.
    static constexpr std::string_view kShadow = "Shadow";

    std::string name;
    /// The keyword without which a renderer leaves the pass out: its index, or -1.
    int when = -1;
    std::array<StateSource, size_t(PassState::Count)> state;
    std::string vertex, fragment, compute;
    /// Whether the fragment stage may ask for `_ObjectToWorld`, which it is told once for each draw.
    bool asksForPlace = false;
};

/// The text of a shader, taken apart. `docs/drawing.md` shows the form.
struct ShaderForm {
    static constexpr size_t kMostKeywords = 24;

    int queue = 2000;
    std::vector<std::string> keywords;
    std::vector<std::pair<std::string, std::string>> tags;
    std::vector<ShaderProperty> properties;
    /// Code ahead of every stage. Here and in the stages, what was included is filled in.
    std::string common;
    std::vector<ShaderPass> passes;

    /// Throws `Error` with the line and the reason. Only the device can judge the code itself.
    static ShaderForm Parse(std::string_view text);

    /// -1 for none.
    int PassNamed(std::string_view name) const;
    /// Empty for none.
    std::string_view Tag(std::string_view key) const;
};

}  // namespace Quillory
