#pragma once

namespace Quillory {

/// Set by a developer command, but not used: `OperatorControllerNew` determines how fast the view turns.
struct ViewRotationSpeeds {
    float RotSpeedX_ = 15;
    float RotSpeedY_ = 20;
};

}  // namespace Quillory
