#pragma once

#include "engine/render/materials/RenderTexture.h"

namespace Quillory {

/// A render texture that is recreated when its size changes.
class ResizableTarget {
public:
    explicit ResizableTarget(int depthBits = 0, GraphicsFormat format = GraphicsFormat::R8G8B8A8_UNorm)
        : mDepthBits(depthBits), mFormat(format) {}

    /// Don't request several sizes for the same `FramePlan`: a new size destroys the old texture, which the plan may
    /// still use.
    RenderTexture& Resized(int width, int height) {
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
