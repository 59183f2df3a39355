#include "Fuzz.h"
#include "engine/base/Error.h"
#include "platform/notice/HtmlNode.h"

using namespace Quillory;

/// Converts an HTML notice to rich text. The notice must either be rejected, or become at most eight times as long.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    const FuzzRun run;
    try {
        const auto root =
            Html2VellicRich::Html2VellicRichMgr::CreateHtmlRootNode({reinterpret_cast<const char*>(data), size});
        const auto rich = root->ToPropNode()->ToVellicRichNode();
        if (rich->ToTextProRichText().size() > 8 * size || rich->ToMerrowRichText().size() > 8 * size) std::abort();
    } catch (const Error&) {
    }
    return 0;
}
