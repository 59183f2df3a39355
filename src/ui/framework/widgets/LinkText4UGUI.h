#pragma once

#include "engine/text/Text.h"
#include "engine/ui/pointer/PointerHandlers.h"

namespace Quillory {

/// A `Text` that can contain links, written as `<a href=ADDRESS>words</a>`. Clicking a link opens its address.
class LinkText4UGUI final : public Text, public IPointerClickHandler {
public:
    struct HyperlinkInfo {
        /// First and last vertex of the link. Each UTF-16 code unit of the visible text has four vertices.
        int startIndex = 0, endIndex = 0;
        std::string name;
        /// Clickable areas of the link, one per line.
        std::vector<Rect> boxes;
    };

    /// Returns the text without its link tags. Also replaces the label's list of links.
    std::string GetOutputText(std::string_view text);
    const std::vector<HyperlinkInfo>& Links() const { return m_HrefInfos; }

    void SetVerticesDirty() override;

private:
    const std::string& ShownText() const override { return m_OutputText; }
    void OnPopulateMesh(VertexStream& mesh) override;
    void OnPointerClick(PointerEventData& data) override;

    std::string m_OutputText;
    std::vector<HyperlinkInfo> m_HrefInfos;
};

}  // namespace Quillory
