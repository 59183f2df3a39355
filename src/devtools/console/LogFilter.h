#pragma once

#include <memory>
#include <string>

namespace Quillory {

/// Searches text for a regular expression. An invalid pattern is treated as plain text, and an empty one matches
/// everything.
class LogFilter {
public:
    explicit LogFilter(std::string pattern = {});

    /// Returns whether the text matches. Also returns false if the search takes too long.
    bool Matches(std::string_view text) const;

private:
    struct Expression;

    std::string mPattern;
    std::shared_ptr<Expression> mExpression;
};

}  // namespace Quillory
