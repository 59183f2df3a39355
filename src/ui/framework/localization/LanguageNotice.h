#pragma once

#include "engine/content/FieldList.h"

namespace Quillory {

/// A notice of the server in one language.
struct LanguageNotice {
    std::string notice_title;
    std::string notice_content;

    FIELDS(LanguageNotice, notice_title, notice_content)
};

}  // namespace Quillory
