#pragma once

namespace Quillory {

/// The two places of a frame at which routines go on.
struct RoutineRunner {
    static void ResumeFrame();
    static void ResumeFrameEnd();
};

}  // namespace Quillory
