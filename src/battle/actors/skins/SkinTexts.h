#pragma once

#include <optional>
#include <span>
#include <string>
#include <vector>

#include "engine/math/Color.h"
#include "engine/math/Vector.h"

namespace Quillory {

/// The effects that a character shows who wears all skins of a suit; without ids, every character.
struct SuitSkinGfxInfo {
    struct Gfx {
        std::string path;
        /// The effect's place at its bone; the rotation in Euler angles.
        Vector3 offset, rotateAngle;
    };

    std::vector<int32_t> suitSkinIdList;
    std::vector<Gfx> effects;
};

/// Reads the tables' texts about skins. A malformed entry is an error line, and left out.
namespace SkinTexts {

/// A text of the game config; empty without that row.
std::string_view Config(std::string_view name);
/// Reads colours like "255|0|0&0|128|0". A malformed one is white, so that the later ones keep their places.
std::vector<Color> Colors(std::string_view text);
/// Reads suits like "ID|ID&PATH|X|Y|Z|PITCH|YAW|ROLL&...", with a comma between them.
std::vector<SuitSkinGfxInfo> Suits(std::string_view text);
/// Reads the first three fields; none, without a line, unless they are numbers.
std::optional<Vector3> VectorOf(std::span<const std::string_view> fields);

}  // namespace SkinTexts

}  // namespace Quillory
