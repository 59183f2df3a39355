#pragma once

#include "engine/text/TextLayout.h"
#include "engine/ui/VertexStream.h"

namespace Quillory {

/// Vertices and positions of a layout, for each UTF-16 unit of the text. Used by classes that build or read the mesh of
/// a `Text`.
class TextGenerator {
public:
    struct CharacterInfo {
        /// Position of the pen, at the top of the line.
        Vector2 cursorPosition;
        float width = 0;
    };

    void Populate(const TextLayout& layout);
    void Populate(std::string_view text, const TextSettings& settings);

    /// Four vertices for each UTF-16 unit up to where the text was cut, including spaces and tags. Four more mark the
    /// end of the text.
    std::span<const UIVertex> Vertices() const { return mVertices; }
    /// One for every four vertices.
    std::span<const CharacterInfo> Characters() const { return mCharacters; }

private:
    void AddEmpty(size_t upToUnit, Vector2 pen, float ascent);

    std::vector<UIVertex> mVertices;
    std::vector<CharacterInfo> mCharacters;
};

}  // namespace Quillory
