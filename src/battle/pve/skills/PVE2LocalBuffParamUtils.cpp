/*
 * Turns the text in a buff's table row into typed parameters, one list element per level. Each
 * `Init...` function passes `FillLevels` a lambda that picks fields by index from a `LevelFields`,
 * which splits one level at "|". The indices in these lambdas define the text format, so they must
 * change together with the table.
 */
#include "battle/pve/skills/PVE2LocalBuffParamUtils.h"

#include "core/strings/ParseNumber.h"
#include "core/strings/StringUtility.h"
#include "engine/base/Error.h"
#include "engine/base/Format.h"
#include "engine/math/Numbers.h"
#include "protocol/messages/TablesAToF.h"
#include "protocol/profile/TableValues.h"

namespace Quillory {

namespace PVE2LocalBuffParamUtils {

namespace {

/// Parses the fields of one level in `buff_params`.
class LevelFields {
public:
    // Keeps only a reference to `text`, for the error message, so the object must not outlive it.
    LevelFields(int32_t skillId, const std::string& text)
        : mSkillId(skillId), mText(text), mFields(StringUtility::StringSplit(text, "|")) {}

    float AsFloat(size_t index) const { return Checked(ParseDecimal<float>(At(index))); }
    int32_t AsInt(size_t index) const { return Checked(ParseInteger<int32_t>(At(index))); }

private:
    // An index past the end gives an empty text, so that a missing field fails in `Checked` with
    // the same `Error` as an invalid one.
    std::string_view At(size_t index) const { return index < mFields.size() ? mFields[index] : std::string_view(); }

    template <class Number>
    Number Checked(std::optional<Number> number) const {
        if (!number) throw Error(Format("Buff {0} has the malformed level \"{1}\"", mSkillId, mText));
        return *number;
    }

    int32_t mSkillId;
    const std::string& mText;
    std::vector<std::string> mFields;
};

template <class Params, class Read>
void FillLevels(int32_t skillId, std::vector<Params>& list, Read read) {
    const auto* row = BuffRow(skillId);
    // Skipping a filled list keeps repeated calls from appending the levels twice.
    if (!row || !list.empty()) return;
    for (const std::string& text : ValuesOf(row->buff_params)) list.push_back(read(LevelFields(skillId, text)));
}

}  // namespace

void InitMainWeaponEvolutionBuffParamsList(int32_t skillId, std::vector<BuffParamsMainWeapon>& list) {
    FillLevels(skillId, list, [](const LevelFields& level) { return BuffParamsMainWeapon{level.AsInt(0)}; });
}

void InitBuffParamsList(int32_t skillId, std::vector<BuffParams>& list) {
    FillLevels(skillId, list, [](const LevelFields& level) { return BuffParams{level.AsFloat(0), level.AsFloat(1)}; });
}

// The order in the text differs from that of the members: "8|0.5|3|2" gives a search radius of 8,
// an interval of 0.5, 3 bullets and an explosive radius of 2.
void InitBulletParamsList(int32_t skillId, std::vector<BuffBulletParams>& list) {
    FillLevels(skillId, list, [](const LevelFields& level) {
        return BuffBulletParams{.fireInterval = level.AsFloat(1),
                                .bulletCount = level.AsInt(2),
                                .explosiveRadius = level.AsFloat(3),
                                .searchTargetRadius = level.AsFloat(0)};
    });
}

// The repeat count comes before the bullet count: "0.5|2|3" gives an interval of 0.5, 2 repeats
// and 3 bullets.
void InitBulletParamsList2(int32_t skillId, std::vector<BuffBulletParams2>& list) {
    FillLevels(skillId, list, [](const LevelFields& level) {
        return BuffBulletParams2{
            .fireInterval = level.AsFloat(0), .bulletCount = level.AsInt(2), .repeatCount = level.AsInt(1)};
    });
}

void InitAutoAimParamsList(int32_t skillId, std::vector<BuffAutoAimParams>& list) {
    FillLevels(skillId, list, [](const LevelFields& level) {
        return BuffAutoAimParams{level.AsFloat(0), level.AsFloat(1), level.AsInt(2), level.AsInt(3)};
    });
}

int32_t ParseBuffTriggerInterval(int32_t buffId) {
    const auto* row = BuffRow(buffId);
    // Converts seconds to milliseconds, for example 0.25 to 250.
    return row ? ToInt(row->buff_trigger_interval * 1000.0) : 0;
}

}  // namespace PVE2LocalBuffParamUtils

}  // namespace Quillory
