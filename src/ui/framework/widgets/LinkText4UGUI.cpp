#include "ui/framework/widgets/LinkText4UGUI.h"

#include "core/strings/Utf16.h"
#include "engine/render/Camera.h"
#include "engine/scene/ComponentClass.h"
#include "engine/ui/RectTransform.h"
#include "platform/store/AppOpener.h"

namespace Quillory {

namespace {

/// Each letter is a rectangle with four vertices.
constexpr int kVerticesPerLetter = 4;

/// Returns the clickable areas of a link, one for each line of text that it occupies.
std::vector<Rect> LinkAreas(const LinkText4UGUI::HyperlinkInfo& link, const std::vector<UIVertex>& vertices) {
    std::vector<Rect> boxes;
    // `endIndex` is the last vertex. It can be omitted, because the other three vertices of its letter have the same
    // bounds. A link without any text gets an empty box at the position of its first vertex.
    const int lastNeeded = std::max(link.endIndex - 1, link.startIndex);
    const int end = std::min(lastNeeded + 1, static_cast<int>(vertices.size()));
    for (int i = link.startIndex; i < end; ++i) {
        const Vector2 point{vertices[i].position.x, vertices[i].position.y};
        // Start a new box if the vertex is to the left of the current one: the link has wrapped onto the next line.
        if (boxes.empty() || point.x < boxes.back().x) boxes.push_back({point.x, point.y, 0, 0});
        Rect& box = boxes.back();
        box = Rect::MinMax({box.x, std::min(box.y, point.y)},
                           {std::max(box.XMax(), point.x), std::max(box.YMax(), point.y)});
    }
    return boxes;
}

/// A `Text` with additional space between its letters. The width of this space is the integer part of the line spacing.
class ArtNumText final : public Text {
    void OnPopulateMesh(VertexStream& mesh) override {
        Text::OnPopulateMesh(mesh);
        const float spacing = std::trunc(LineSpacing());
        for (size_t i = 0; i < mesh.vertices.size(); ++i)
            mesh.vertices[i].position.x += static_cast<float>(i / kVerticesPerLetter + 1) * spacing;
    }
};

}  // namespace

std::string LinkText4UGUI::GetOutputText(std::string_view text) {
    constexpr std::string_view kOpen = "<a href=", kClose = "</a>";
    std::string output;
    // Number of letters in `output`, in UTF-16 code units.
    int letters = 0;
    const auto append = [&](std::string_view piece) {
        output += piece;
        letters += static_cast<int>(ToUtf16(piece).size());
    };

    // `text` is the remaining part of the text. Each round of the loop handles one tag.
    m_HrefInfos.clear();
    while (true) {
        const size_t open = text.find(kOpen);
        if (open == text.npos) break;
        const size_t address = open + kOpen.size();
        const size_t addressEnd = text.find_first_of("> \t\n\r\f\v", address);
        if (addressEnd == text.npos) break;

        // If the address is empty or contains a space, the tag is shown as normal text.
        const bool isLink = addressEnd > address && text[addressEnd] == '>';
        if (!isLink) {
            append(text.substr(0, addressEnd));
            text.remove_prefix(addressEnd);
            continue;
        }

        const size_t words = addressEnd + 1;
        const size_t wordsEnd = text.find(kClose, addressEnd);
        if (wordsEnd == text.npos) break;

        append(text.substr(0, open));
        const int firstLetter = letters;
        append(text.substr(words, wordsEnd - words));
        m_HrefInfos.push_back({.startIndex = firstLetter * kVerticesPerLetter,
                               .endIndex = letters * kVerticesPerLetter - 1,
                               .name = std::string(text.substr(address, addressEnd - address)),
                               .boxes = {}});
        text.remove_prefix(wordsEnd + kClose.size());
    }
    return output.append(text);
}

void LinkText4UGUI::SetVerticesDirty() {
    m_OutputText = GetOutputText(GetText());
    Text::SetVerticesDirty();
}

void LinkText4UGUI::OnPopulateMesh(VertexStream& mesh) {
    Text::OnPopulateMesh(mesh);
    for (HyperlinkInfo& link : m_HrefInfos) link.boxes = LinkAreas(link, mesh.vertices);
}

void LinkText4UGUI::OnPointerClick(PointerEventData& data) {
    const auto point = Rectangle().ScreenToLocalPoint(data.position, data.pressCamera.Get());
    if (!point) return;
    for (const HyperlinkInfo& link : m_HrefInfos) {
        if (std::ranges::none_of(link.boxes, [&](const Rect& box) { return box.Contains(*point); })) continue;
        AppOpener::Open(link.name);
        return;
    }
}

REGISTER_COMPONENT(LinkText4UGUI)
REGISTER_COMPONENT(ArtNumText)

}  // namespace Quillory
