#pragma once

#include <optional>
#include <span>
#include <string>
#include <vector>

#include "engine/math/Color.h"
#include "engine/math/Vector.h"

namespace Quillory {

/// A set of skins (a suit), and the effects that a character shows if it wears the complete set. If the list of skins
/// is empty, every character shows the effects.
struct SuitSkinGfxInfo {
    struct Gfx {
        std::string path;
        /// Position and Euler angles of the effect, relative to the character.
        Vector3 offset, rotateAngle;
    };

    std::vector<int32_t> suitSkinIdList;
    std::vector<Gfx> effects;
};

/// Parses the skin settings in the tables. Malformed entries are logged and skipped.
namespace SkinTexts {

/// Returns a string from the table GameConfig. Empty if there is no row with this name.
std::string_view Config(std::string_view name);
/// Parses colours of the form "255|0|0&0|128|0". Replaces a malformed colour with white, so that the others keep their
/// indices.
std::vector<Color> ParseColors(std::string_view text);
/// Parses sets of skins and their effects. Each set has the form "ID|ID&PATH|X|Y|Z|PITCH|YAW|ROLL&...". The sets are
/// separated by commas.
std::vector<SuitSkinGfxInfo> ParseSuits(std::string_view text);
/// Parses the first three fields as x, y and z. Returns nothing if one of them isn't a number. Doesn't log an error.
std::optional<Vector3> ParseVector(std::span<const std::string_view> fields);

}  // namespace SkinTexts

}  // namespace Quillory
