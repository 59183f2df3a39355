#include "render/QualityLevelManager.h"

#include "engine/application/Application.h"
#include "engine/base/Runtime.h"
#include "engine/files/Preferences.h"
#include "engine/time/Time.h"

namespace Quillory {

namespace {

/// With both alike a frame makes at most one fixed step; a slower device plays in slow motion.
constexpr float kStep = 1.0f / 15;

}  // namespace

void QualityLevelManager::SetQuality(QualityEnum quality, FPSEnum fps, int32_t shadow, int32_t pp,
                                     int32_t ssao, int32_t fsr) {
    GlobalConst& settings = Runtime::State<GlobalConst>();
    settings.CurQuality = quality;
    settings.CurFPS = fps;
    settings.CurShadow = shadow;
    settings.CurPP = pp;
    settings.CurSSAO = ssao;
    settings.CurFSR = fsr;
    settings.EnableMonsterBornEffect = quality != QualityEnum::LOW;
    settings.SetGraphicsSettingsToPerfData();
    Preferences::Save();
    Time::SetFixedDeltaTime(kStep);
    Time::SetMaximumDeltaTime(kStep);
    Application::Current().verticalSync = 0;
    Application::Current().targetFrameRate = static_cast<int>(fps);
}

}  // namespace Quillory
