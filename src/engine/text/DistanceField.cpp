#include "engine/text/DistanceField.h"

namespace Quillory {

namespace {

/// Value of the field on the outline.
constexpr int kEdge = 128;
/// Distances are measured in steps of the field's values, which reach 0 at the distance `kSpread`.
constexpr int kStepsPerTexel = kEdge / DistanceField::kSpread;

/// For each texel, the squared distance from the nearest point of the outline that has been added.
struct SquaredDistances {
    SquaredDistances(int width, int height) : width(width), values(size_t(width) * height, kEdge * kEdge) {}

    /// Adds a point of the outline. Its position is relative to the centre of the top left texel, in steps.
    void AddPoint(int x, int y) {
        // Only the texels in this square can be less than `kSpread` away from the point. Thanks to the fixed size and
        // the 16-bit numbers, the compiler can process eight texels at once.
        constexpr int kSide = 2 * DistanceField::kSpread;
        const int left = x / kStepsPerTexel + 1 - kSide / 2, top = y / kStepsPerTexel + 1 - kSide / 2;
        const auto square = [](int distance) { return uint16_t(distance * distance); };
        uint16_t across[kSide];
        for (int i = 0; i < kSide; ++i) across[i] = square((left + i) * kStepsPerTexel - x);
        for (int row = top; row < top + kSide; ++row) {
            const uint16_t down = square(row * kStepsPerTexel - y);
            uint16_t* texels = &values[size_t(row) * width + left];
            for (int i = 0; i < kSide; ++i) texels[i] = std::min<uint16_t>(texels[i], across[i] + down);
        }
    }

    int width;
    std::vector<uint16_t> values;
};

/// Returns whether the shape covers at least half of a pixel.
bool IsInside(uint8_t coverage) {
    return coverage >= 128;
}

/// Returns where the outline passes between the centres of two neighbouring pixels, from 0 to 1. Exactly one of them
/// must be inside.
float CrossingBetween(uint8_t first, uint8_t second) {
    // The shape covers everything from the far side of the inner pixel, half a pixel before its centre, to the outline.
    const float distanceFromInner = float(first + second) / 255 - 0.5f;
    return IsInside(first) ? distanceFromInner : 1 - distanceFromInner;
}

}  // namespace

void DistanceField::Paint(std::span<const uint8_t> drawing, int width, int height, uint8_t* corner, size_t stride) {
    const int drawingWidth = width * kDetail, drawingHeight = height * kDetail;
    // Each texel is a square of `kDetail` x `kDetail` pixels. This is the pixel in its middle.
    constexpr int kMiddle = kDetail / 2;
    const auto toSteps = [](float pixel) { return int(std::lround((pixel - kMiddle) * kStepsPerTexel / kDetail)); };

    // Find all points where the outline passes between two pixels in the same row or column. Skip the margin, because
    // `AddPoint` would write outside the field.
    SquaredDistances distances(width, height);
    constexpr int kMargin = kSpread * kDetail;
    for (int y = kMargin - 1; y < drawingHeight - kMargin; ++y) {
        for (int x = kMargin - 1; x < drawingWidth - kMargin; ++x) {
            const uint8_t* pixel = &drawing[size_t(y) * drawingWidth + x];
            const uint8_t here = pixel[0], right = pixel[1], below = pixel[drawingWidth];
            if (IsInside(here) != IsInside(right)) {
                distances.AddPoint(toSteps(x + CrossingBetween(here, right)), toSteps(y));
            }
            if (IsInside(here) != IsInside(below)) {
                distances.AddPoint(toSteps(x), toSteps(y + CrossingBetween(here, below)));
            }
        }
    }

    for (int y = 0; y < height; ++y) {
        const uint8_t* middles = &drawing[size_t(y * kDetail + kMiddle) * drawingWidth + kMiddle];
        for (int x = 0; x < width; ++x) {
            const int distance = int(std::lround(std::sqrt(float(distances.values[size_t(y) * width + x]))));
            const int value = IsInside(middles[x * kDetail]) ? kEdge + distance : kEdge - distance;
            corner[y * stride + x] = uint8_t(std::min(value, 255));
        }
    }
}

}  // namespace Quillory
