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
    const bool negated = name >= 'A' && name <= 'Z';
    switch (negated ? name - 'A' + 'a' : name) {
        case 'a': return negated != (lower || upper);
        case 'c': return negated != (byte < ' ' || byte == 127);
        case 'd': return negated != digit;
        case 'g': return negated != visible;
        case 'l': return negated != lower;
        case 'p': return negated != (visible && !lower && !upper && !digit);
        case 's': return negated != (byte == ' ' || (byte >= '\t' && byte <= '\r'));
        case 'u': return negated != upper;
        case 'w': return negated != (lower || upper || digit);
        case 'x': return negated != (digit || ((byte | 32) >= 'a' && (byte | 32) <= 'f'));
        case 'z': return negated != (byte == 0);
        default: return byte == name;
    }
}

/// Matches a pattern against a text. Both are NUL-terminated strings of the interpreter.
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

    int PushCaptures(const char* from, const char* to) const {
        const int count = mCount == 0 && from ? 1 : mCount;
        luaL_checkstack(mLua, count, "too many captures");
        for (int i = 0; i < count; ++i) PushCapture(i, from, to);
        return count;
    }

    /// Counts steps, and regularly checks whether the script has exceeded its time limit.
    void CountSteps(ptrdiff_t steps) {
        constexpr ptrdiff_t kStepsPerCheck = 1 << 14;
        if ((mSteps += steps) < kStepsPerCheck) return;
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
    static constexpr ptrdiff_t kOpen = -1, kPosition = -2;
    static constexpr int kMaxCaptures = 32, kMaxDepth = 200;

    struct Capture {
        const char* start;
        ptrdiff_t length;
    };

    /// Returns the end of the pattern item that begins at `item`: a letter, a character class or a set.
    const char* EndOfItem(const char* item) const {
        if (*item == '%') {
            if (item + 1 == mPatternEnd) Fail("malformed pattern (ends with '%')");
            return item + 2;
        }
        if (*item++ != '[') return item;
        if (*item == '^') ++item;
        do {
            if (item >= mPatternEnd) Fail("malformed pattern (missing ']')");
            if (*item++ == '%' && item < mPatternEnd) ++item;
        } while (*item != ']');
        return item + 1;
    }

    bool InItem(unsigned char byte, const char* item, const char* itemEnd) {
        CountSteps(itemEnd - item);
        if (*item == '.') return true;
        if (*item == '%') return InLetterClass(byte, item[1]);
        if (*item != '[') return byte == static_cast<unsigned char>(*item);
        const bool negated = item[1] == '^';
        const auto* last = reinterpret_cast<const unsigned char*>(itemEnd) - 1;
        for (const auto* at = reinterpret_cast<const unsigned char*>(item) + 1 + negated; at < last; ++at) {
            if (*at == '%') {
                if (InLetterClass(byte, *++at)) return !negated;
            } else if (at[1] == '-' && at + 2 < last) {
                if (at[0] <= byte && byte <= at[2]) return !negated;
                at += 2;
            } else if (*at == byte) {
                return !negated;
            }
        }
        return negated;
    }

    const char* OpenCapture(const char* at, const char* rest, ptrdiff_t kind) {
        if (mCount == kMaxCaptures) Fail("too many captures");
        mCaptures[mCount++] = {at, kind};
        const char* found = Match(at, rest);
        if (!found) --mCount;
        return found;
    }

    const char* CloseCapture(const char* at, const char* rest) {
        int index = mCount - 1;
        while (index >= 0 && mCaptures[index].length != kOpen) --index;
        if (index < 0) Fail("invalid pattern capture");
        mCaptures[index].length = at - mCaptures[index].start;
        const char* found = Match(at, rest);
        if (!found) mCaptures[index].length = kOpen;
        return found;
    }

    /// Matches "%b()": everything up to the matching closing bracket.
    const char* SkipBalanced(const char* at, const char* pair) {
        if (pair + 1 >= mPatternEnd) Fail("unbalanced pattern");
        if (at == end || *at != pair[0]) return nullptr;
        for (int open = 1; ++at < end; CountSteps(1)) {
            open += *at == pair[1] ? -1 : *at == pair[0];
            if (open == 0) return at + 1;
        }
        return nullptr;
    }

    /// Matches "%1": the text of an earlier capture.
    const char* SkipCapture(const char* at, int index) {
        if (index < 0 || index >= mCount || mCaptures[index].length == kOpen) Fail("invalid capture index");
        const auto [start, length] = mCaptures[index];
        if (length < 0 || length > end - at) return nullptr;
        CountSteps(length);
        return std::memcmp(start, at, length) == 0 ? at + length : nullptr;
    }

    const char* MatchGreedy(const char* at, const char* item, const char* itemEnd) {
        ptrdiff_t count = 0;
        while (at + count < end && InItem(at[count], item, itemEnd)) ++count;
        for (; count >= 0; --count) {
            if (const char* found = Match(at + count, itemEnd + 1)) return found;
        }
        return nullptr;
    }

    const char* MatchLazy(const char* at, const char* item, const char* itemEnd) {
        for (;; ++at) {
            if (const char* found = Match(at, itemEnd + 1)) return found;
            if (at == end || !InItem(*at, item, itemEnd)) return nullptr;
        }
    }

    const char* Match(const char* at, const char* pattern) {
        if (++mDepth > kMaxDepth) Fail("pattern too complex");
        CountSteps(1);
        const char* found = MatchItems(at, pattern);
        --mDepth;
        return found;
    }

    const char* MatchItems(const char* at, const char* item) {
        while (at && item < mPatternEnd) {
            if (item[0] == '(' && item[1] == ')') return OpenCapture(at, item + 2, kPosition);
            if (item[0] == '(') return OpenCapture(at, item + 1, kOpen);
            if (item[0] == ')') return CloseCapture(at, item + 1);
            if (item[0] == '$' && item + 1 == mPatternEnd) return at == end ? at : nullptr;
            const char escaped = item[0] == '%' ? item[1] : 0;
            if (escaped == 'b') {
                at = SkipBalanced(at, item + 2);
                if (at) item += 4;
            } else if (escaped == 'f') {
                const char* set = item + 2;
                if (*set != '[') Fail("missing '[' after '%f' in pattern");
                item = EndOfItem(set);
                if (InItem(at == begin ? 0 : at[-1], set, item) || !InItem(*at, set, item)) return nullptr;
            } else if (escaped >= '0' && escaped <= '9') {
                at = SkipCapture(at, escaped - '1');
                item += 2;
            } else {
                const char* itemEnd = EndOfItem(item);
                if (*itemEnd == '*') return MatchGreedy(at, item, itemEnd);
                if (*itemEnd == '-') return MatchLazy(at, item, itemEnd);
                const bool fits = InItem(*at, item, itemEnd) && at < end;
                if (*itemEnd == '?') {
                    if (const char* found = fits ? Match(at + 1, itemEnd + 1) : nullptr) return found;
                    item = itemEnd + 1;
                    continue;
                }
                if (!fits) return nullptr;
                if (*itemEnd == '+') return MatchGreedy(at + 1, item, itemEnd);
                ++at;
                item = itemEnd;
            }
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

/// Returns the position where the search starts, which scripts can pass as the third argument.
const char* StartOfSearch(lua_State* lua, const PatternMatcher& matcher) {
    const int64_t length = matcher.end - matcher.begin, start = ToInt(luaL_optnumber(lua, 3, 1));
    return matcher.begin + std::clamp<int64_t>(start < 0 ? length + start : start - 1, 0, length);
}

template <bool kWithPositions>
int SearchPattern(lua_State* lua) {
    PatternMatcher matcher(lua, 1, 2, true);
    const char* from = StartOfSearch(lua, matcher);
    const char* to = nullptr;
    const std::string_view pattern(lua_tostring(lua, 2), lua_objlen(lua, 2));
    if (kWithPositions && (lua_toboolean(lua, 4) || pattern.find_first_of("^$*+?.([%-") == pattern.npos)) {
        from = static_cast<const char*>(::memmem(from, matcher.end - from, pattern.data(), pattern.size()));
        if (from) to = from + pattern.size();
    } else {
        while (!(to = matcher.MatchAt(from)) && !matcher.anchored && from < matcher.end) ++from;
    }
    if (!to) {
        lua_pushnil(lua);
        return 1;
    }
    if (!kWithPositions) return matcher.PushCaptures(from, to);
    lua_pushinteger(lua, from - matcher.begin + 1);
    lua_pushinteger(lua, to - matcher.begin);
    return 2 + matcher.PushCaptures(nullptr, nullptr);
}

/// The iterator of `gmatch`. Its upvalues are the text, the pattern and the next position to try.
int NextMatch(lua_State* lua) {
    PatternMatcher matcher(lua, lua_upvalueindex(1), lua_upvalueindex(2), false);
    for (ptrdiff_t position = lua_tointeger(lua, lua_upvalueindex(3)); position <= matcher.end - matcher.begin;
         ++position) {
        const char* to = matcher.MatchAt(matcher.begin + position);
        if (!to) continue;
        lua_pushinteger(lua, std::max(to - matcher.begin, position + 1));
        lua_replace(lua, lua_upvalueindex(3));
        return matcher.PushCaptures(matcher.begin + position, to);
    }
    return 0;
}

int AllMatches(lua_State* lua) {
    luaL_checkstring(lua, 1);
    luaL_checkstring(lua, 2);
    lua_settop(lua, 2);
    lua_pushinteger(lua, 0);
    lua_pushcclosure(lua, &NextMatch, 3);
    return 1;
}

/// Appends the replacement for a match. The third argument of `gsub` is the replacement string, or a table or function
/// that provides it.
void AddReplacement(lua_State* lua, luaL_Buffer& result, PatternMatcher& matcher, const char* from, const char* to) {
    if (lua_isstring(lua, 3)) {
        size_t length;
        const char* text = lua_tolstring(lua, 3, &length);
        matcher.CountSteps(length);
        for (size_t i = 0; i < length; ++i) {
            const bool escaped = text[i] == '%';
            const char letter = text[i += escaped];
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
    if (lua_istable(lua, 3)) {
        matcher.PushCapture(0, from, to);
        lua_gettable(lua, 3);
    } else {
        lua_pushvalue(lua, 3);
        lua_call(lua, matcher.PushCaptures(from, to), 1);
    }
    if (!lua_toboolean(lua, -1)) {
        lua_pop(lua, 1);
        lua_pushlstring(lua, from, to - from);
    }
    if (!lua_isstring(lua, -1)) luaL_error(lua, "invalid replacement value (a %s)", luaL_typename(lua, -1));
    luaL_addvalue(&result);
}

int ReplaceMatches(lua_State* lua) {
    PatternMatcher matcher(lua, 1, 2, true);
    luaL_argcheck(lua, lua_isstring(lua, 3) || lua_istable(lua, 3) || lua_isfunction(lua, 3), 3,
                  "string/function/table expected");
    const int maxCount = ToInt(luaL_optnumber(lua, 4, std::numeric_limits<int>::max()));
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
        if (to && to > at) {
            at = to;
        } else if (at < matcher.end) {
            luaL_addchar(&result, *at++);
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
