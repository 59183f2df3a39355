#include "core/managers/GlobalConst.h"

#include "engine/files/Preferences.h"

namespace Quillory {

namespace {

constexpr QualityEnum kQualities[] = {QualityEnum::LOW, QualityEnum::MIDDLE, QualityEnum::HIGH, QualityEnum::ULTRA};
constexpr FPSEnum kFrameRates[] = {FPSEnum::LOW, FPSEnum::MEDIUM, FPSEnum::STD, FPSEnum::HIGH, FPSEnum::ULTRA};

template <class T, size_t N>
T At(const T (&list)[N], int32_t index) {
    return index >= 0 && index < static_cast<int32_t>(N) ? list[index] : list[0];
}

template <class T, size_t N>
int32_t IndexOf(const T (&list)[N], T value, int32_t absent) {
    const auto* found = std::ranges::find(list, value);
    return found == std::end(list) ? absent : static_cast<int32_t>(found - list);
}

}  // namespace

void GlobalConst::LoadGraphicsSettingsFromPerfData() {
    CurQuality = GetQualityEnumFromLv(Preferences::GetInt(PLAYER_PREFS_GRAPHIC));
    CurFPS = GetFPSEnumFromInt(Preferences::GetInt(PLAYER_PREFS_GRAPHIC_FPS));
    CurShadow = Preferences::GetInt(PLAYER_PREFS_GRAPHIC_SHADOW);
    CurPP = Preferences::GetInt(PLAYER_PREFS_GRAPHIC_PP);
    CurSSAO = Preferences::GetInt(PLAYER_PREFS_GRAPHIC_SSAO);
    CurFSR = Preferences::GetInt(PLAYER_PREFS_GRAPHIC_FSR);
}

void GlobalConst::SetGraphicsSettingsToPerfData() const {
    Preferences::SetInt(PLAYER_PREFS_GRAPHIC, GetQualityLvFromEnum(CurQuality));
    Preferences::SetInt(PLAYER_PREFS_GRAPHIC_FPS, GetFPSIntFromEnum(CurFPS));
    Preferences::SetInt(PLAYER_PREFS_GRAPHIC_SHADOW, CurShadow);
    Preferences::SetInt(PLAYER_PREFS_GRAPHIC_PP, CurPP);
    Preferences::SetInt(PLAYER_PREFS_GRAPHIC_SSAO, CurSSAO);
    Preferences::SetInt(PLAYER_PREFS_GRAPHIC_FSR, CurFSR);
}

QualityEnum GlobalConst::GetQualityEnumFromLv(int32_t level) {
    return At(kQualities, level);
}

int32_t GlobalConst::GetQualityLvFromEnum(QualityEnum quality) {
    return IndexOf(kQualities, quality, -1);
}

FPSEnum GlobalConst::GetFPSEnumFromInt(int32_t index) {
    return At(kFrameRates, index);
}

int32_t GlobalConst::GetFPSIntFromEnum(FPSEnum fps) {
    return IndexOf(kFrameRates, fps, 0);
}

}  // namespace Quillory
