#include "render/skins/SkinTexts.h"

#include "core/strings/ParseNumber.h"
#include "engine/base/Debug.h"
#include "protocol/messages/TablesGToP.h"
#include "protocol/profile/TableValues.h"

namespace Quillory {

namespace SkinTexts {

namespace {

std::optional<SuitSkinGfxInfo> SuitOf(std::string_view text) {
    const auto groups = SplitFields(text, '&');
    SuitSkinGfxInfo suit;
    for (const std::string& field : SplitText(groups.front(), "|")) {
        const auto id = ParseInteger<int32_t>(field);
        if (!id) return std::nullopt;
        suit.suitSkinIdList.push_back(*id);
    }
    for (const std::string_view group : std::span(groups).subspan(1)) {
        const auto fields = SplitFields(group, '|');
        if (fields.size() < 7) return std::nullopt;
        const auto offset = VectorOf(std::span(fields).subspan(1)), angles = VectorOf(std::span(fields).subspan(4));
        if (!offset || !angles) return std::nullopt;
        suit.effects.push_back({std::string(fields[0]), *offset, *angles});
    }
    return suit;
}

}  // namespace

std::string_view Config(std::string_view name) {
    auto* tables = Manager::Get<ProfileManager>();
    const auto* row = tables ? tables->GetGameConfigDataByName(name) : nullptr;
    return row ? std::string_view(row->valueStr) : std::string_view();
}

std::optional<Vector3> VectorOf(std::span<const std::string_view> fields) {
    if (fields.size() < 3) return std::nullopt;
    float parts[3] = {};
    for (size_t i = 0; i < 3; ++i) {
        const std::string_view text = Trim(fields[i]);
        const auto [end, failure] = std::from_chars(text.data(), text.data() + text.size(), parts[i]);
        if (failure != std::errc() || end != text.data() + text.size() || !std::isfinite(parts[i])) return std::nullopt;
    }
    return Vector3{parts[0], parts[1], parts[2]};
}

std::vector<Color> Colors(std::string_view text) {
    std::vector<Color> colors;
    if (text.empty()) return colors;
    for (const std::string_view entry : SplitFields(text, '&')) {
        const auto bytes = VectorOf(SplitFields(entry, '|'));
        if (!bytes) Debug::LogError("The colour \"{0}\" of a head decoration is malformed", entry);
        colors.push_back(bytes ? Color{bytes->x / 255, bytes->y / 255, bytes->z / 255, 1} : Color::White());
    }
    return colors;
}

std::vector<SuitSkinGfxInfo> Suits(std::string_view text) {
    std::vector<SuitSkinGfxInfo> suits;
    for (const std::string& entry : SplitText(text, ",")) {
        if (auto suit = SuitOf(entry)) suits.push_back(std::move(*suit));
        else Debug::LogError("The suit \"{0}\" is malformed", entry);
    }
    return suits;
}

}  // namespace SkinTexts

}  // namespace Quillory
