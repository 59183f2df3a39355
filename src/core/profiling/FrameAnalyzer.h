#pragma once

#include "engine/jobs/NativeArray.h"
#include "engine/scene/Component.h"

namespace Quillory {

/// Records the duration of the last 10000 frames of a battle, and writes them to a file.
class FrameAnalyzer final : public Component {
public:
    /// Whether frames are recorded.
    bool m_bStartRecord = false;

    /// Despite its name, records the duration and rate of the current frame, which `DumpFrameDataToLog` then writes.
    void DetermineResolution();
    /// Makes the next recorded frame overwrite the first one. The other frames are kept until they are overwritten,
    /// too.
    void ResetFrame();
    /// Writes "Log/FrameData_SCENE_NUMBER.txt" in the persistent data folder. Each line is "seconds,frames per second".
    void DumpFrameDataToLog(const std::string& kSceneName);

protected:
    void Start() override;
    void Update() override;

private:
    struct FrameData {
        /// Duration in seconds.
        float fFrameTime;
        /// Frames per second, calculated from this frame alone.
        uint32_t nFPSRaw;
    };

    NativeArray<FrameData> m_FrameData;
    /// Index in `m_FrameData` for the next frame.
    uint32_t m_frameCount = 0;
    /// Number of frames in `m_FrameData`.
    size_t mRecorded = 0;
    int32_t m_nLogCount = 0;
};

}  // namespace Quillory
