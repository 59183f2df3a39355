#include "battle/actors/skins/SkinTexts.h"

#include "core/strings/ParseNumber.h"
#include "engine/base/Debug.h"
#include "protocol/messages/TablesGToP.h"
#include "protocol/profile/TableValues.h"

namespace Quillory {

namespace SkinTexts {

namespace {

/// Parses a set of skins and its effects, for example "101|102&GFX/Aura|0|1.5|0|0|90|0". If the text is malformed,
/// returns nothing.
std::optional<SuitSkinGfxInfo> SuitOf(std::string_view text) {
    // The first group contains the IDs of the skins. Each further group describes an effect.
    const auto groups = SplitFields(text, '&');
    SuitSkinGfxInfo suit;
    for (const std::string& skin : SplitText(groups.front(), "|")) {
        const auto id = ParseInteger<int32_t>(skin);
        if (!id) return std::nullopt;
        suit.suitSkinIdList.push_back(*id);
    }

    for (const std::string_view effect : std::span(groups).subspan(1)) {
        // PATH|X|Y|Z|PITCH|YAW|ROLL
        const auto fields = SplitFields(effect, '|');
        if (fields.size() < 7) return std::nullopt;
        const auto offset = ParseVector(std::span(fields).subspan(1));
        const auto angles = ParseVector(std::span(fields).subspan(4));
        if (!offset || !angles) return std::nullopt;
        suit.effects.push_back({.path = std::string(fields[0]), .offset = *offset, .rotateAngle = *angles});
    }
    return suit;
}

}  // namespace

std::string_view Config(std::string_view name) {
    auto* tables = Manager::Get<ProfileManager>();
    const auto* row = tables ? tables->GetGameConfigDataByName(name) : nullptr;
    return row ? std::string_view(row->valueStr) : std::string_view();
}

std::optional<Vector3> ParseVector(std::span<const std::string_view> fields) {
    if (fields.size() < 3) return std::nullopt;
    const auto x = ParseDecimal<float>(fields[0]);
    const auto y = ParseDecimal<float>(fields[1]);
    const auto z = ParseDecimal<float>(fields[2]);
    if (!x || !y || !z) return std::nullopt;
    return Vector3{*x, *y, *z};
}

std::vector<Color> ParseColors(std::string_view text) {
    std::vector<Color> colors;
    if (text.empty()) return colors;
    for (const std::string_view entry : SplitFields(text, '&')) {
        const auto bytes = ParseVector(SplitFields(entry, '|'));
        if (!bytes) Debug::LogError("The colour \"{0}\" of a head decoration is malformed", entry);
        colors.push_back(bytes ? Color{bytes->x / 255, bytes->y / 255, bytes->z / 255, 1} : Color::White());
    }
    return colors;
}

std::vector<SuitSkinGfxInfo> ParseSuits(std::string_view text) {
    std::vector<SuitSkinGfxInfo> suits;
    for (const std::string& entry : SplitText(text, ",")) {
        if (auto suit = SuitOf(entry)) suits.push_back(std::move(*suit));
        else Debug::LogError("The suit \"{0}\" is malformed", entry);
    }
    return suits;
}

}  // namespace SkinTexts

}  // namespace Quillory
