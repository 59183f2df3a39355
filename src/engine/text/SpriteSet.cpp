/*
 * Looks up the sprites of a set and calculates the space they take up in a line, in proportion to
 * the font size.
 */
#include "engine/text/SpriteSet.h"

namespace Quillory {

const Sprite* SpriteSet::Find(std::string_view name) const {
    const auto found = sprites.find(std::string(name));
    const Sprite* sprite = found == sprites.end() ? nullptr : found->second.Get();
    return sprite && sprite->GetTexture() == GetTexture() ? sprite : nullptr;
}

const Texture* SpriteSet::GetTexture() const {
    for (const auto& [name, sprite] : sprites) {
        // The map is sorted by name, so the first name that has a sprite decides the texture.
        if (sprite) return sprite->GetTexture();
    }
    return nullptr;
}

float SpriteSet::AspectOf(const Sprite& sprite) {
    const Vector2 size = sprite.Size();
    return size.x > 0 && size.y > 0 ? std::min(size.x / size.y, 100.0f) : 1;
}

float SpriteSet::AdvanceOf(const Sprite& sprite, float fontSize) const {
    const auto [bottom, top] = SpanAt(fontSize);
    // With height 1.1, spacing 0 and font size 20, a square sprite spans -3.9 to 18.1 and advances
    // by 22. Strongly negative spacing gives 0, so the pen never moves back.
    return std::max(0.0f,
                    std::round((top - bottom) * AspectOf(sprite) + std::clamp(spacing, -10.0f, 10.0f) * fontSize));
}

std::pair<float, float> SpriteSet::SpanAt(float fontSize) const {
    constexpr float kMiddle = 0.355f;
    const float half = std::clamp(height, 0.0f, 10.0f) / 2;
    return {(kMiddle - half) * fontSize, (kMiddle + half) * fontSize};
}

REGISTER_ASSET(SpriteSet)

}  // namespace Quillory
