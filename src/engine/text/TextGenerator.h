#pragma once

#include "engine/text/TextLayout.h"
#include "engine/ui/VertexStream.h"

namespace Quillory {

/// Vertices and positions for each UTF-16 unit of a string. Used by classes that build or read the mesh of a `Text`.
class TextGenerator {
public:
    struct CharacterInfo {
        /// Pen position, at the top of the line.
        Vector2 cursorPosition;
        float width = 0;
    };

    void Populate(const TextLayout& layout);
    void Populate(std::string_view text, const TextSettings& settings);

    /// Four vertices for each UTF-16 unit, including spaces and tags, up to where the text was truncated. Four more
    /// mark the end of the text.
    std::span<const UIVertex> Vertices() const { return mVertices; }
    /// Each entry belongs to four consecutive `Vertices`.
    std::span<const CharacterInfo> Characters() const { return mCharacters; }

private:
    /// Adds entries without an area, until there is one for each of the first `unitCount` units.
    void AddEmptyUpTo(size_t unitCount, Vector2 pen, float ascent);

    std::vector<UIVertex> mVertices;
    std::vector<CharacterInfo> mCharacters;
};

}  // namespace Quillory
