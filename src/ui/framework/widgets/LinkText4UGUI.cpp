#include "ui/framework/widgets/LinkText4UGUI.h"

#include "core/strings/Utf16.h"
#include "engine/render/Camera.h"
#include "engine/scene/ComponentClass.h"
#include "engine/ui/RectTransform.h"
#include "platform/store/AppOpener.h"

namespace Quillory {

namespace {

std::vector<Rect> LinkAreas(const LinkText4UGUI::HyperlinkInfo& link, const std::vector<UIVertex>& vertices) {
    std::vector<Rect> boxes;
    const int end = std::min(std::max(link.endIndex, link.startIndex + 1), static_cast<int>(vertices.size()));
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
            mesh.vertices[i].position.x += static_cast<float>(i / 4 + 1) * spacing;
    }
};

}  // namespace

std::string LinkText4UGUI::GetOutputText(std::string_view text) {
    constexpr std::string_view kOpen = "<a href=", kClose = "</a>";
    std::string output;
    int units = 0;
    const auto show = [&](std::string_view piece) {
        output += piece;
        return units += static_cast<int>(ToUtf16(piece).size());
    };
    m_HrefInfos.clear();
    for (size_t open; (open = text.find(kOpen)) != text.npos;) {
        const size_t target = open + kOpen.size();
        const size_t targetEnd = text.find_first_of("> \t\n\r\f\v", target);
        if (targetEnd == text.npos) break;
        if (targetEnd == target || text[targetEnd] != '>') {
            show(text.substr(0, targetEnd));
            text.remove_prefix(targetEnd);
            continue;
        }
        const size_t close = text.find(kClose, targetEnd);
        if (close == text.npos) break;
        const int first = show(text.substr(0, open));
        const int last = show(text.substr(targetEnd + 1, close - targetEnd - 1));
        m_HrefInfos.push_back({first * 4, last * 4 - 1, std::string(text.substr(target, targetEnd - target))});
        text.remove_prefix(close + kClose.size());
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
