#pragma once

#include <memory>
#include <string>

namespace Quillory {

/// Finds a regular expression in texts, or the plain text where that is none. The empty one is found in all.
class LogFilter {
public:
    explicit LogFilter(std::string pattern = {});

    /// False too when the search would take too long.
    bool Matches(std::string_view text) const;

private:
    struct Expression;

    std::string mPattern;
    std::shared_ptr<Expression> mExpression;
};

}  // namespace Quillory
