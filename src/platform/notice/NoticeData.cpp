#include "platform/notice/NoticeData.h"

#include "core/strings/ParseNumber.h"
#include "engine/base/Debug.h"
#include "engine/base/Error.h"
#include "engine/content/JsonText.h"
#include "platform/notice/HtmlNode.h"

namespace Quillory {

namespace {

/// A field of `NoticeData`, which is either a number or a string. The member pointer for the other type is null.
struct NoticeField {
    const char* name;
    int32_t NoticeData::*number;
    std::string NoticeData::*text;
};

constexpr NoticeField kNoticeFields[] = {{"app_id", &NoticeData::app_id},
                                         {"notice_id", &NoticeData::notice_id},
                                         {"last_oper", nullptr, &NoticeData::last_oper},
                                         {"notice_info", nullptr, &NoticeData::notice_info},
                                         {"notice_content", nullptr, &NoticeData::notice_content},
                                         {"notice_title", nullptr, &NoticeData::notice_title},
                                         {"start_time", &NoticeData::start_time},
                                         {"end_time", &NoticeData::end_time},
                                         {"last_optime", nullptr, &NoticeData::last_optime},
                                         {"platform_id", nullptr, &NoticeData::platform_id},
                                         {"notice_ty", &NoticeData::notice_ty},
                                         {"weight", &NoticeData::weight},
                                         {"pgName", nullptr, &NoticeData::pgName}};

std::string RichTextOf(const std::string& html) {
    try {
        const auto root = Html2VellicRich::Html2VellicRichMgr::CreateHtmlRootNode(html);
        std::string rich = root->ToPropNode()->ToVellicRichNode()->ToTextProRichText();
        if (!rich.empty()) return rich;
    } catch (const Error& error) {
        Debug::LogError("A notice is shown as it came: {0}", error.what());
    }
    return html;
}

}  // namespace

NoticeData NoticeData::Read(const Json& json) {
    NoticeData notice;
    for (const NoticeField& field : kNoticeFields) {
        const std::string text = MemberText(json, field.name).value_or("");
        if (field.text) notice.*field.text = text;
        if (field.number) notice.*field.number = ParseInteger<int32_t>(text).value_or(0);
    }
    const Json* languages = json.Find("NOTICE_INFO");
    if (!languages || !languages->Array()) return notice;
    for (const Json& entry : *languages->Array()) {
        notice.NOTICE_INFO.push_back(
            {MemberText(entry, "notice_title").value_or(""), MemberText(entry, "notice_content").value_or("")});
    }
    return notice;
}

std::string NoticeData::Print() const {
    Json::Members members;
    for (const NoticeField& field : kNoticeFields) {
        members.emplace_back(field.name, field.text ? Json(this->*field.text) : Json(int64_t{this->*field.number}));
    }
    Json::List languages;
    for (const LanguageNotice& entry : NOTICE_INFO) {
        languages.emplace_back(
            Json::Members{{"notice_title", entry.notice_title}, {"notice_content", entry.notice_content}});
    }
    members.emplace_back("NOTICE_INFO", std::move(languages));
    return PrintCompact(std::move(members));
}

void NoticeData::ChooseLanguage(size_t index) {
    if (index >= NOTICE_INFO.size()) return;
    notice_title = NOTICE_INFO[index].notice_title;
    notice_content = RichTextOf(NOTICE_INFO[index].notice_content);
}

void NoticeData::UnescapeLineBreaks() {
    const auto mend = [](std::string& text) { text = ReplaceAll(text, "\\r\\n", "\n"); };
    mend(notice_content);
    for (LanguageNotice& entry : NOTICE_INFO) mend(entry.notice_content);
}

}  // namespace Quillory
