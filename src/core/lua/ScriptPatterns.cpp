#include "core/lua/ScriptPatterns.h"

#include <cstring>
#include <lua.hpp>

#include "core/lua/binding/NativeScope.h"

namespace Quillory {

namespace {

/// Whether a byte belongs to the character class `name`, such as 'a' for "%a" or 'D' for "%D". A letter that doesn't
/// name a class only matches itself.
bool InLetterClass(unsigned char byte, unsigned char name) {
    const bool lower = byte >= 'a' && byte <= 'z', upper = byte >= 'A' && byte <= 'Z';
    const bool digit = byte >= '0' && byte <= '9', visible = byte > ' ' && byte < 127;
    const bool hexLetter = (byte >= 'a' && byte <= 'f') || (byte >= 'A' && byte <= 'F');
    const bool isNegated = name >= 'A' && name <= 'Z';
    bool isInClass = false;
    switch (isNegated ? name - 'A' + 'a' : name) {
        case 'a': isInClass = lower || upper; break;
        case 'c': isInClass = byte < ' ' || byte == 127; break;
        case 'd': isInClass = digit; break;
        case 'g': isInClass = visible; break;
        case 'l': isInClass = lower; break;
        case 'p': isInClass = visible && !lower && !upper && !digit; break;
        case 's': isInClass = byte == ' ' || (byte >= '\t' && byte <= '\r'); break;
        case 'u': isInClass = upper; break;
        case 'w': isInClass = lower || upper || digit; break;
        case 'x': isInClass = digit || hexLetter; break;
        case 'z': isInClass = byte == 0; break;
        default: return byte == name;
    }
    return isNegated ? !isInClass : isInClass;
}

/// Matches a Lua pattern against a text. Both are strings of the interpreter. These are NUL-terminated, so the code may
/// read the byte after their end.
///
/// A pattern is a sequence of items. Most items match a single character: a letter, "." for any character, a class such
/// as "%d", or a set such as "[^%a_]". They can be followed by "*", "+", "-" or "?", which say how often they match.
class PatternMatcher {
public:
    /// If `anchors` is true, a "^" at the start of the pattern anchors the match to the start of the search.
    PatternMatcher(lua_State* lua, int text, int pattern, bool anchors) : mLua(lua) {
        size_t length;
        begin = luaL_checklstring(lua, text, &length);
        end = begin + length;
        mPattern = luaL_checklstring(lua, pattern, &length);
        mPatternEnd = mPattern + length;
        anchored = anchors && *mPattern == '^';
        mPattern += anchored;
    }

    /// Returns the end of a match that begins at `at`, or null.
    const char* MatchAt(const char* at) {
        mCount = 0;
        return Match(at, mPattern);
    }

    /// Pushes a capture. If the pattern has no captures, pushes the whole match as the first one.
    void PushCapture(int index, const char* from, const char* to) const {
        if (index >= mCount) {
            if (index > 0) Fail("invalid capture index");
            return lua_pushlstring(mLua, from, to - from);
        }
        const Capture& capture = mCaptures[index];
        if (capture.length == kOpen) Fail("unfinished capture");
        if (capture.length == kPosition) return lua_pushinteger(mLua, capture.start - begin + 1);
        lua_pushlstring(mLua, capture.start, capture.length);
    }

    /// Pushes all captures, and returns their number.
    int PushCaptures() const {
        luaL_checkstack(mLua, mCount, "too many captures");
        for (int i = 0; i < mCount; ++i) PushCapture(i, nullptr, nullptr);
        return mCount;
    }

    /// Pushes all captures or, if the pattern has none, the whole match. Returns the number of pushed values.
    int PushCapturesOrMatch(const char* from, const char* to) const {
        if (mCount > 0) return PushCaptures();
        luaL_checkstack(mLua, 1, "too many captures");
        PushCapture(0, from, to);
        return 1;
    }

    /// Raises a script error if the script has exceeded its time limit. To save time, only checks this once every
    /// `kStepsPerCheck` steps. `steps` is the number of steps since the last call.
    void CheckTimeout(ptrdiff_t steps) {
        constexpr ptrdiff_t kStepsPerCheck = 1 << 14;
        mSteps += steps;
        if (mSteps < kStepsPerCheck) return;
        mSteps = 0;
        if (ScriptState::Of(mLua).HasTimedOut()) Fail("the script ran for too long");
    }

    [[noreturn]] void Fail(const char* message) const {
        luaL_where(mLua, 1);
        lua_pushstring(mLua, message);
        lua_concat(mLua, 2);
        RaiseError(mLua);
    }

    const char* begin;
    const char* end;
    bool anchored;

private:
    static constexpr int kMaxCaptures = 32, kMaxDepth = 200;
    /// Special lengths of a capture. `kOpen`: its end isn't known yet. `kPosition`: it captures only the position, for
    /// "()" in the pattern.
    static constexpr ptrdiff_t kOpen = -1, kPosition = -2;

    struct Capture {
        const char* start;
        ptrdiff_t length;
    };

    /// Returns the end of an item that matches a single character. Doesn't include a "*", "+", "-" or "?" after the
    /// item.
    const char* EndOfItem(const char* item) const {
        if (*item == '%') {
            if (item + 1 == mPatternEnd) Fail("malformed pattern (ends with '%')");
            return item + 2;
        }
        if (*item != '[') return item + 1;

        // Find the "]" that ends the set. At the start of the set, "]" is an ordinary character, so skip the first one.
        const char* first = item[1] == '^' ? item + 2 : item + 1;
        const char* at = SkipCharacterInSet(first);
        while (*at != ']') at = SkipCharacterInSet(at);
        return at + 1;
    }

    /// Returns the position after a character in a set, or after a class or an escaped character such as "%]".
    const char* SkipCharacterInSet(const char* at) const {
        if (at >= mPatternEnd) Fail("malformed pattern (missing ']')");
        const bool isEscape = *at == '%' && at + 1 < mPatternEnd;
        return at + (isEscape ? 2 : 1);
    }

    /// Returns whether a byte matches an item. `itemEnd` is the result of `EndOfItem`.
    bool InItem(unsigned char byte, const char* item, const char* itemEnd) {
        // Raise an error if the script runs for too long. An item counts as one step per character, because comparing a
        // byte with a long set takes time.
        CheckTimeout(/*steps=*/itemEnd - item);
        if (*item == '.') return true;
        if (*item == '%') return InLetterClass(byte, item[1]);
        if (*item != '[') return byte == static_cast<unsigned char>(*item);

        return InSet(byte, item, itemEnd);
    }

    /// Returns whether a byte matches a set such as "[a-c%d]" or "[^x]". `setEnd` is the position after the closing
    /// bracket.
    static bool InSet(unsigned char byte, const char* set, const char* setEnd) {
        const bool negated = set[1] == '^';
        const auto* first = reinterpret_cast<const unsigned char*>(set) + (negated ? 2 : 1);
        const auto* closing = reinterpret_cast<const unsigned char*>(setEnd) - 1;
        for (const auto* at = first; at < closing; ++at) {
            const bool isClass = *at == '%', isRange = at[1] == '-' && at + 2 < closing;
            if (isClass) {
                ++at;
                if (InLetterClass(byte, *at)) return !negated;
            } else if (isRange) {
                if (at[0] <= byte && byte <= at[2]) return !negated;
                at += 2;
            } else if (*at == byte) {
                return !negated;
            }
        }
        return negated;
    }

    // The functions below try to match a part of the pattern against the text at `at`. They return the end of the
    // match, or null if there is none. If a function has a parameter `rest`, it also matches this rest of the pattern.
    // Null then means that the caller may try another way, so the function must undo its changes.

    /// Matches "(" or, if `kind` is `kPosition`, "()", and then the rest of the pattern.
    const char* OpenCapture(const char* at, const char* rest, ptrdiff_t kind) {
        if (mCount == kMaxCaptures) Fail("too many captures");
        mCaptures[mCount++] = {at, kind};
        const char* found = Match(at, rest);
        if (!found) --mCount;
        return found;
    }

    /// Matches ")", which ends the last open capture at this position of the text, and then the rest of the pattern.
    const char* CloseCapture(const char* at, const char* rest) {
        int index = mCount - 1;
        while (index >= 0 && mCaptures[index].length != kOpen) --index;
        if (index < 0) Fail("invalid pattern capture");
        Capture& capture = mCaptures[index];
        capture.length = at - capture.start;
        const char* found = Match(at, rest);
        // The caller may try another position, so open the capture again.
        if (!found) capture.length = kOpen;
        return found;
    }

    /// Matches "%b()": everything up to the matching closing bracket. `pair` contains the two brackets, which can be
    /// any characters.
    const char* SkipBalanced(const char* at, const char* pair) {
        if (pair + 1 >= mPatternEnd) Fail("unbalanced pattern");
        const char opening = pair[0], closing = pair[1];
        if (at == end || *at != opening) return nullptr;
        int depth = 1;
        for (++at; at < end; ++at) {
            // Check for the closing bracket first, because both may be the same character.
            if (*at == closing) --depth;
            else if (*at == opening) ++depth;
            if (depth == 0) return at + 1;
            CheckTimeout(1);
        }
        return nullptr;
    }

    /// Checks "%f[set]", which matches an empty text between a character that isn't in the set and one that is. The
    /// text is treated as if there were a NUL before and after it.
    bool IsFrontier(const char* at, const char* set, const char* setEnd) {
        const char before = at == begin ? '\0' : at[-1];
        return !InItem(before, set, setEnd) && InItem(*at, set, setEnd);
    }

    /// Matches "%1": the text of an earlier capture.
    const char* SkipCapture(const char* at, int index) {
        if (index < 0 || index >= mCount || mCaptures[index].length == kOpen) Fail("invalid capture index");
        const auto [start, length] = mCaptures[index];
        if (length < 0 || length > end - at) return nullptr;
        CheckTimeout(length);
        return std::memcmp(start, at, length) == 0 ? at + length : nullptr;
    }

    /// Matches an item followed by "*": as many characters as possible.
    const char* MatchGreedy(const char* at, const char* item, const char* itemEnd) {
        ptrdiff_t count = 0;
        while (at + count < end && InItem(at[count], item, itemEnd)) ++count;
        for (; count >= 0; --count) {
            if (const char* found = Match(at + count, itemEnd + 1)) return found;
        }
        return nullptr;
    }

    /// Matches an item followed by "-": as few characters as possible.
    const char* MatchLazy(const char* at, const char* item, const char* itemEnd) {
        for (;; ++at) {
            if (const char* found = Match(at, itemEnd + 1)) return found;
            if (at == end || !InItem(*at, item, itemEnd)) return nullptr;
        }
    }

    /// Matches the given rest of the pattern.
    const char* Match(const char* at, const char* pattern) {
        if (++mDepth > kMaxDepth) Fail("pattern too complex");
        CheckTimeout(1);
        const char* found = MatchItems(at, pattern);
        --mDepth;
        return found;
    }

    /// Matches one item after another, from `item` to the end of the pattern. Where there are several ways to continue,
    /// calls a function that tries them with `Match`.
    const char* MatchItems(const char* at, const char* item) {
        while (item < mPatternEnd) {
            if (item[0] == '(' && item[1] == ')') return OpenCapture(at, item + 2, kPosition);
            if (item[0] == '(') return OpenCapture(at, item + 1, kOpen);
            if (item[0] == ')') return CloseCapture(at, item + 1);
            if (item[0] == '$' && item + 1 == mPatternEnd) return at == end ? at : nullptr;

            // Items that can match more or less than one character.
            const char escaped = item[0] == '%' ? item[1] : 0;
            if (escaped == 'b') {
                at = SkipBalanced(at, item + 2);
                if (!at) return nullptr;
                item += 4;
                continue;
            }
            if (escaped == 'f') {
                const char* set = item + 2;
                if (*set != '[') Fail("missing '[' after '%f' in pattern");
                item = EndOfItem(set);
                if (!IsFrontier(at, set, item)) return nullptr;
                continue;
            }
            if (escaped >= '0' && escaped <= '9') {
                at = SkipCapture(at, escaped - '1');
                if (!at) return nullptr;
                item += 2;
                continue;
            }

            // The item matches a single character. The character after the item says how often.
            const char* itemEnd = EndOfItem(item);
            const char repetition = *itemEnd;
            if (repetition == '*') return MatchGreedy(at, item, itemEnd);
            if (repetition == '-') return MatchLazy(at, item, itemEnd);
            // `InItem` is also called at the end of the text, where it reads the terminating NUL: it counts the steps
            // for `CheckTimeout`.
            const bool matchesOnce = InItem(*at, item, itemEnd) && at < end;
            if (repetition == '?') {
                const char* found = matchesOnce ? Match(at + 1, itemEnd + 1) : nullptr;
                if (found) return found;
                item = itemEnd + 1;
                continue;
            }
            if (!matchesOnce) return nullptr;
            if (repetition == '+') return MatchGreedy(at + 1, item, itemEnd);
            ++at;
            item = itemEnd;
        }
        return at;
    }

    lua_State* mLua;
    const char* mPattern;
    const char* mPatternEnd;
    Capture mCaptures[kMaxCaptures];
    int mCount = 0;
    int mDepth = 0;
    ptrdiff_t mSteps = 0;
};

/// Stack positions of the arguments of `find`, `match`, `gmatch` and `gsub`. The third argument of `gsub` is the
/// replacement.
constexpr int kText = 1, kPattern = 2, kReplacement = 3;

/// Returns the position where the search starts, which scripts can pass as the third argument. A position outside the
/// text is moved to its start or end.
const char* StartOfSearch(lua_State* lua, const PatternMatcher& matcher) {
    const int64_t length = matcher.end - matcher.begin, start = ToInt(luaL_optnumber(lua, 3, 1));
    return matcher.begin + std::clamp<int64_t>(start < 0 ? length + start : start - 1, 0, length);
}

/// Finds the next match. Returns its end, and moves `from` to its start. Returns null if nothing matches.
const char* FindMatch(PatternMatcher& matcher, const char*& from) {
    const char* to = matcher.MatchAt(from);
    while (!to && !matcher.anchored && from < matcher.end) {
        ++from;
        to = matcher.MatchAt(from);
    }
    return to;
}

/// Implements `find` if `kIsFind` is true, otherwise `match`. `find` returns the first and last position of the match,
/// followed by the captures. `match` returns the captures or, if there are none, the whole match. Both return nil if
/// nothing matches. Arguments: the text, the pattern, the start position and, for `find`, whether the pattern is plain
/// text.
template <bool kIsFind>
int SearchPattern(lua_State* lua) {
    // A "^" at the start of the pattern means that the match must begin where the search starts.
    PatternMatcher matcher(lua, kText, kPattern, /*anchors=*/true);
    const char* from = StartOfSearch(lua, matcher);
    const char* to = nullptr;
    const std::string_view pattern(lua_tostring(lua, kPattern), lua_objlen(lua, kPattern));
    constexpr int kIsPlain = 4;
    const bool hasSpecialCharacters = pattern.find_first_of("^$*+?.([%-") != pattern.npos;
    const bool isPlainText = kIsFind && (lua_toboolean(lua, kIsPlain) || !hasSpecialCharacters);
    if (isPlainText) {
        from = static_cast<const char*>(::memmem(from, matcher.end - from, pattern.data(), pattern.size()));
        if (from) to = from + pattern.size();
    } else {
        to = FindMatch(matcher, from);
    }
    if (!to) {
        lua_pushnil(lua);
        return 1;
    }

    if (!kIsFind) return matcher.PushCapturesOrMatch(from, to);
    lua_pushinteger(lua, from - matcher.begin + 1);
    lua_pushinteger(lua, to - matcher.begin);
    return 2 + matcher.PushCaptures();
}

/// The iterator of `gmatch`. Its upvalues are the text, the pattern and the next position to try.
int NextMatch(lua_State* lua) {
    // In `gmatch`, a "^" at the start of the pattern is an ordinary character.
    PatternMatcher matcher(lua, lua_upvalueindex(1), lua_upvalueindex(2), /*anchors=*/false);
    for (ptrdiff_t position = lua_tointeger(lua, lua_upvalueindex(3)); position <= matcher.end - matcher.begin;
         ++position) {
        const char* to = matcher.MatchAt(matcher.begin + position);
        if (!to) continue;
        // Continue after the match. After an empty match, move on by one character.
        lua_pushinteger(lua, std::max(to - matcher.begin, position + 1));
        lua_replace(lua, lua_upvalueindex(3));
        return matcher.PushCapturesOrMatch(matcher.begin + position, to);
    }
    return 0;
}

/// Implements `gmatch`: returns an iterator over all matches.
int AllMatches(lua_State* lua) {
    luaL_checkstring(lua, kText);
    luaL_checkstring(lua, kPattern);
    lua_settop(lua, 2);
    lua_pushinteger(lua, 0);
    lua_pushcclosure(lua, &NextMatch, 3);
    return 1;
}

/// Appends the replacement for a match. The third argument of `gsub` is the replacement string, or a table or function
/// that provides it.
void AddReplacement(lua_State* lua, luaL_Buffer& result, PatternMatcher& matcher, const char* from, const char* to) {
    if (lua_isstring(lua, kReplacement)) {
        size_t length;
        const char* text = lua_tolstring(lua, kReplacement, &length);
        matcher.CheckTimeout(length);
        // In the replacement, "%0" stands for the whole match, and "%1" to "%9" for the captures.
        for (size_t i = 0; i < length; ++i) {
            const bool escaped = text[i] == '%';
            if (escaped) ++i;
            const char letter = text[i];
            if (!escaped || letter < '0' || letter > '9') {
                luaL_addchar(&result, letter);
            } else if (letter == '0') {
                luaL_addlstring(&result, from, to - from);
            } else {
                matcher.PushCapture(letter - '1', from, to);
                luaL_addvalue(&result);
            }
        }
        return;
    }
    if (lua_istable(lua, kReplacement)) {
        matcher.PushCapture(0, from, to);
        lua_gettable(lua, kReplacement);
    } else {
        lua_pushvalue(lua, kReplacement);
        const int arguments = matcher.PushCapturesOrMatch(from, to);
        lua_call(lua, arguments, 1);
    }
    // If the table or function returns nil or false, keep the matched text.
    if (!lua_toboolean(lua, -1)) {
        lua_pop(lua, 1);
        lua_pushlstring(lua, from, to - from);
    }
    if (!lua_isstring(lua, -1)) luaL_error(lua, "invalid replacement value (a %s)", luaL_typename(lua, -1));
    luaL_addvalue(&result);
}

/// Implements `gsub`. Arguments: the text, the pattern, the replacement and the maximum number of replacements. Returns
/// the new text and the number of replacements.
int ReplaceMatches(lua_State* lua) {
    PatternMatcher matcher(lua, kText, kPattern, /*anchors=*/true);
    luaL_argcheck(
        lua, lua_isstring(lua, kReplacement) || lua_istable(lua, kReplacement) || lua_isfunction(lua, kReplacement),
        kReplacement, "string/function/table expected");
    constexpr int kMaxCount = 4;
    const int maxCount = ToInt(luaL_optnumber(lua, kMaxCount, std::numeric_limits<int>::max()));
    luaL_Buffer result;
    luaL_buffinit(lua, &result);
    const char* at = matcher.begin;
    int count = 0;
    while (count < maxCount) {
        const char* to = matcher.MatchAt(at);
        if (to) {
            ++count;
            AddReplacement(lua, result, matcher, at, to);
        }
        // Continue after the match. Without a match, or after an empty one, copy a character and move on.
        if (to && to > at) {
            at = to;
        } else if (at < matcher.end) {
            luaL_addchar(&result, *at);
            ++at;
        } else {
            break;
        }
        if (matcher.anchored) break;
    }
    luaL_addlstring(&result, at, matcher.end - at);
    luaL_pushresult(&result);
    lua_pushinteger(lua, count);
    return 2;
}

}  // namespace

void OpenPatterns(lua_State* lua) {
    const luaL_Reg functions[] = {{"find", &SearchPattern<true>},
                                  {"match", &SearchPattern<false>},
                                  {"gmatch", &AllMatches},
                                  {"gsub", &ReplaceMatches},
                                  {}};
    lua_getglobal(lua, LUA_STRLIBNAME);
    luaL_setfuncs(lua, functions, 0);
    lua_pop(lua, 1);
}

}  // namespace Quillory
