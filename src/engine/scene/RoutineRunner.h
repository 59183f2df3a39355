#pragma once

namespace Quillory {

/// The places of a frame at which routines go on.
struct RoutineRunner {
    static void ResumeFixedStep();
    static void ResumeFrame();
    static void ResumeFrameEnd();
};

}  // namespace Quillory
