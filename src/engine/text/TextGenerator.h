#pragma once

#include "engine/text/TextLayout.h"
#include "engine/ui/VertexStream.h"

namespace Quillory {

/// A layout told by the UTF-16 units of its text, for classes that build or read the mesh of a `Text`.
class TextGenerator {
public:
    struct CharacterInfo {
        /// The pen, at the top of its line.
        Vector2 cursorPosition;
        float width = 0;
    };

    void Populate(const TextLayout& layout);
    void Populate(std::string_view text, const TextSettings& settings);

    /// Four a unit, also for spaces and tags, up to where the text was cut; then four more.
    std::span<const UIVertex> Vertices() const { return mVertices; }
    /// One for every four vertices.
    std::span<const CharacterInfo> Characters() const { return mCharacters; }

private:
    void AddEmpty(size_t upToUnit, Vector2 pen, float ascent);

    std::vector<UIVertex> mVertices;
    std::vector<CharacterInfo> mCharacters;
};

}  // namespace Quillory
