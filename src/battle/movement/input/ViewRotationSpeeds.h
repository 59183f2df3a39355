#pragma once

namespace Quillory {

/// The view sampler's own speeds, which a developer may set: `Runtime::State<ViewRotationSpeeds>()`. The view turns by
/// those of `OperatorControllerNew`.
struct ViewRotationSpeeds {
    float RotSpeedX_ = 15;
    float RotSpeedY_ = 20;
};

}  // namespace Quillory
