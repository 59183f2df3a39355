#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace Quillory {

struct Json;

struct LanguageNotice {
    std::string notice_title;
    /// The text of the announcement, in HTML.
    std::string notice_content;
};

/// One announcement, as the service sends it and as the scripts get it.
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
    /// The weight of the announcement: the higher comes first.
    int32_t weight = 0;
    std::string pgName;
    /// Title and text in Chinese, in traditional Chinese, and for all other languages.
    std::vector<LanguageNotice> NOTICE_INFO;

    /// Reads an announcement. What is missing or of another kind stays empty.
    static NoticeData Read(const Json& json);
    std::string Print() const;
    /// Takes title and content from that language, if it has it. HTML becomes rich text, or else stays as it is.
    void ChooseLanguage(size_t index);
    /// Puts in line ends, which the service writes as backslashes and letters.
    void MendLineEnds();
};

}  // namespace Quillory
