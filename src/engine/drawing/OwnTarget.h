#pragma once

#include "engine/render/materials/RenderTexture.h"

namespace Quillory {

/// A render texture that follows the size of something else.
class OwnTarget {
public:
    explicit OwnTarget(int depthBits = 0, GraphicsFormat format = GraphicsFormat::R8G8B8A8_UNorm)
        : mDepthBits(depthBits), mFormat(format) {}

    /// Only one size in a plan: another one ends the texture before it.
    RenderTexture& Sized(int width, int height) {
        width = std::max(width, 1);
        height = std::max(height, 1);
        if (!mTexture || mTexture->Width() != width || mTexture->Height() != height) {
            mTexture = std::make_shared<RenderTexture>(width, height, mDepthBits, mFormat);
        }
        return *mTexture;
    }

private:
    int mDepthBits;
    GraphicsFormat mFormat;
    std::shared_ptr<RenderTexture> mTexture;
};

}  // namespace Quillory
