#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace Quillory {

struct Json;

struct LanguageNotice {
    std::string notice_title;
    /// The notice's text in HTML.
    std::string notice_content;
};

/// A notice. The service sends it, and scripts receive it, as JSON with these field names.
struct NoticeData {
    int32_t app_id = 0;
    int32_t notice_id = 0;
    std::string last_oper;
    std::string notice_info;
    std::string notice_content;
    std::string notice_title;
    int32_t start_time = 0;
    int32_t end_time = 0;
    std::string last_optime;
    std::string platform_id;
    int32_t notice_ty = 0;
    /// Notices with a higher weight come first.
    int32_t weight = 0;
    std::string pgName;
    /// Title and text in simplified Chinese, in traditional Chinese, and for all other languages, in this order.
    std::vector<LanguageNotice> NOTICE_INFO;

    /// Parses a notice. Missing and invalid fields stay empty.
    static NoticeData Read(const Json& json);
    std::string Print() const;
    /// Uses the title and text from the given entry of `NOTICE_INFO`, if it exists. Converts the text from HTML to rich
    /// text, or leaves it as HTML if that fails.
    void ChooseLanguage(size_t index);
    /// Replaces each `\r\n` with a line break, because the service sends these four characters literally.
    void UnescapeLineBreaks();
};

}  // namespace Quillory
