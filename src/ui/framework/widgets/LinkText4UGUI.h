#pragma once

#include "engine/text/Text.h"
#include "engine/ui/pointer/PointerHandlers.h"

namespace Quillory {

/// A text with links, `<a href=ADDRESS>words</a>`, which a click opens.
class LinkText4UGUI final : public Text, public IPointerClickHandler {
public:
    struct HyperlinkInfo {
        /// The first and the last vertex of the link: four for each UTF-16 unit of the shown text.
        int startIndex = 0, endIndex = 0;
        std::string name;
        /// The areas of the link, one for each of its lines.
        std::vector<Rect> boxes;
    };

    /// The text without the tags of its links, which become the label's.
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
