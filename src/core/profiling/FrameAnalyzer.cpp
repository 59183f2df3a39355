#include "core/profiling/FrameAnalyzer.h"

#include "core/log/DataLog.h"
#include "core/profiling/ProfilerFactory.h"
#include "engine/base/Format.h"
#include "engine/scene/ComponentClass.h"
#include "engine/time/Time.h"

namespace Quillory {

REGISTER_COMPONENT(FrameAnalyzer)

void FrameAnalyzer::Start() {
    if (!ProfilerFactory::DoNotProfile()) m_FrameData = NativeArray<FrameData>(10000);
}

void FrameAnalyzer::Update() {
    if (m_bStartRecord && !ProfilerFactory::DoNotProfile()) DetermineResolution();
}

void FrameAnalyzer::DetermineResolution() {
    // Only `Start` allocates the list, and only if the profiler is on.
    if (m_FrameData.Length() == 0) return;
    const float seconds = Time::UnscaledDeltaTime();
    // The rate is infinite if no time has passed.
    const float rate = 1 / seconds;
    const bool fits = rate < static_cast<float>(UINT32_MAX);
    m_FrameData[m_frameCount] = {.fFrameTime = seconds, .nFPSRaw = fits ? static_cast<uint32_t>(rate) : UINT32_MAX};

    // After the last frame of the buffer, continue with the first one.
    m_frameCount = (m_frameCount + 1) % static_cast<uint32_t>(m_FrameData.Length());
    mRecorded = std::min(mRecorded + 1, m_FrameData.Length());
}

void FrameAnalyzer::ResetFrame() {
    m_frameCount = 0;
}

void FrameAnalyzer::DumpFrameDataToLog(const std::string& kSceneName) {
    if (ProfilerFactory::DoNotProfile()) return;
    std::string lines;
    for (size_t i = 0; i < mRecorded; ++i) {
        lines += Format("{0},{1}\n", m_FrameData[i].fFrameTime, m_FrameData[i].nFPSRaw);
    }
    DataLog::Write(Format("FrameData_{0}_{1}.txt", kSceneName, m_nLogCount++), lines);
}

}  // namespace Quillory
