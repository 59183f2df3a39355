#include "devtools/console/LogFilter.h"

#define PCRE2_CODE_UNIT_WIDTH 8
#include <pcre2.h>

namespace Quillory {

struct LogFilter::Expression {
    static constexpr uint32_t kMaxSteps = 100'000, kMaxKilobytes = 16'000;

    explicit Expression(pcre2_code* compiled) : code(compiled, &pcre2_code_free) {
        pcre2_set_match_limit(limits.get(), kMaxSteps);
        pcre2_set_heap_limit(limits.get(), kMaxKilobytes);
    }

    template <class T>
    using Owned = std::unique_ptr<T, void (*)(T*)>;
    Owned<pcre2_code> code;
    Owned<pcre2_match_data> match{pcre2_match_data_create(1, nullptr), &pcre2_match_data_free};
    Owned<pcre2_match_context> limits{pcre2_match_context_create(nullptr), &pcre2_match_context_free};
};

LogFilter::LogFilter(std::string pattern) : mPattern(std::move(pattern)) {
    if (mPattern.empty()) return;
    int error = 0;
    PCRE2_SIZE errorOffset = 0;
    pcre2_code* code = pcre2_compile(reinterpret_cast<PCRE2_SPTR>(mPattern.data()), mPattern.size(),
                                     PCRE2_UTF | PCRE2_MATCH_INVALID_UTF, &error, &errorOffset, nullptr);
    if (code) mExpression = std::make_shared<Expression>(code);
}

bool LogFilter::Matches(std::string_view text) const {
    if (!mExpression) return text.find(mPattern) != text.npos;
    return pcre2_match(mExpression->code.get(), reinterpret_cast<PCRE2_SPTR>(text.data()), text.size(), 0, 0,
                       mExpression->match.get(), mExpression->limits.get()) >= 0;
}

}  // namespace Quillory
