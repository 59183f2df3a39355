#pragma once

#include "engine/jobs/NativeArray.h"
#include "engine/scene/Component.h"

namespace Quillory {

/// Records how long each frame of a battle took, for the last 10000 frames, and writes them to a file.
class FrameAnalyzer final : public Component {
public:
    /// Switches the recording.
    bool m_bStartRecord = false;

    /// Records the current frame.
    void DetermineResolution();
    /// The next frame is the first again.
    void ResetFrame();
    /// Into "Log/FrameData_SCENE_NUMBER.txt" of the persistent data: a line "seconds,frames per second" a frame.
    void DumpFrameDataToLog(const std::string& kSceneName);

protected:
    void Start() override;
    void Update() override;

private:
    struct FrameData {
        float fFrameTime;
        uint32_t nFPSRaw;
    };

    NativeArray<FrameData> m_FrameData;
    uint32_t m_frameCount = 0;
    size_t mRecorded = 0;
    int32_t m_nLogCount = 0;
};

}  // namespace Quillory
