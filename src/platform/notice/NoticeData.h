#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace Quillory {

struct Json;

struct LanguageNotice {
    std::string notice_title;
    /// HTML.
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
    /// The higher comes first.
    int32_t weight = 0;
    std::string pgName;
    /// Chinese, traditional Chinese, all others.
    std::vector<LanguageNotice> NOTICE_INFO;

    /// What is missing or of another kind stays empty.
    static NoticeData Read(const Json& json);
    std::string Print() const;
    /// Takes title and content from that language, if it has it. HTML becomes rich text, or else stays as it is.
    void ChooseLanguage(size_t index);
    /// The service writes them as backslashes and letters.
    void MendLineEnds();
};

}  // namespace Quillory
