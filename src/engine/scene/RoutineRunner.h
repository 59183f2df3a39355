#pragma once

namespace Quillory {

/// Resumes waiting routines; called by the frame loop.
struct RoutineRunner {
    static void ResumeFixedStep();
    static void ResumeFrame();
    static void ResumeFrameEnd();
};

}  // namespace Quillory
