#include "core/lua/binding/ScriptExport.h"

#include "core/lua/ScriptTest.h"

namespace Quillory {

namespace {

enum class Colour { Red = 1, Blue = 4, Gold = 5000 };
enum class Sides : uint8_t { Left = 1, Right = 2, Top = 128 };

}  // namespace

template <>
constexpr bool kScriptFlags<Sides> = true;

namespace {

struct Lock {
    int code = 0;
};

/// A class with one member of each kind that can be exported.
class Door : public Component, public IManager {
public:
    bool Init() override { return true; }
    void Terminate() override {}
    IManager* AsManager() { return this; }

    void Open(float width) { mWidth = width; }
    float Width() const { return mWidth; }
    Door* Self() { return this; }
    Colour Paint(Colour colour) { return mColour = colour; }

    std::string label = "door";
    Lock lock;
    Delegate<void(int)> onOpen;
    OwnedDelegate<void(SceneObject&)> onKnock;
    std::vector<std::string> guests;
    std::vector<Lock> locks{{1}};
    std::map<std::string, std::vector<int>> codes;
    const std::vector<int> sizes{2};

private:
    float mWidth = 0;
    Colour mColour = Colour::Red;
};

/// Not exported: scripts see it as a `Door`.
class TrapDoor : public Door {};

struct Painted {
    virtual ~Painted() = default;
    int coats = 2;
};
/// A class whose exported base class is not at the start of the object.
class Gate : public Painted, public Door {};

struct Shared {
    int count = 3;
    std::array<int, 3> money{-1, -1, -1};
};

std::string Choose(int) {
    return "int";
}
std::string Choose(float) {
    return "float";
}
std::string Choose(std::string_view) {
    return "text";
}
std::string Choose(const Vector3&) {
    return "vector";
}
std::string Choose(const Door*) {
    return "door";
}
std::string Choose(const std::vector<int>&) {
    return "list";
}
std::string Choose(int, int) {
    return "two";
}

void Measure(const std::string& text, int& width, int& height) {
    width = static_cast<int>(text.size());
    height = 1;
}

SCRIPT_CLASS(Lock) {
    exports.Constructor<>();
    exports.Property<&Lock::code>();
}

SCRIPT_CLASS(Door) {
    exports.Function<&Door::Open>();
    exports.Function<&Door::Self>();
    exports.Function<&Door::AsManager>();
    exports.Function<&Door::Paint>();
    exports.Property<&Door::Width>("width");
    exports.Property<&Door::label>();
    exports.Property<&Door::lock>();
    exports.Property<&Door::onOpen>();
    exports.GameStateProperty<&Shared::count>();
    exports.Constant<Colour::Blue>();
    exports.Constant<Colour::Gold>();
    exports.Property<&Door::onKnock>();
    exports.Property<&Door::guests>();
    exports.Property<&Door::locks>();
    exports.Property<&Door::codes>();
    exports.Property<&Door::sizes>();
    exports.GameStateProperty<&Shared::money>();
}

SCRIPT_TABLE(Tools) {
    exports.Function<Overload<std::string(int)>(&Choose)>();
    exports.Function<Overload<std::string(float)>(&Choose)>();
    exports.Function<Overload<std::string(std::string_view)>(&Choose)>();
    exports.Function<Overload<std::string(const Vector3&)>(&Choose)>();
    exports.Function<Overload<std::string(const Door*)>(&Choose)>();
    exports.Function<Overload<std::string(const std::vector<int>&)>(&Choose)>();
    exports.Function<Overload<std::string(int, int)>(&Choose)>();
    exports.Function<&Measure>();
    exports.Function<[](Component*) { return "component"; }>("Nearest");
    exports.Function<[](Door*) { return "door"; }>("Nearest");
    exports.Function<[](int a, bool b, const char* c) { return std::tuple(a, b, c); }>("Three").Defaults({true, "c"});
    exports.Function<[](Sides sides) { return sides; }>("EchoSides");
    exports.Function<[](std::vector<std::string>& list) { std::reverse(list.begin(), list.end()); }>("Reverse");
    exports.Function<[](std::vector<int>& list, int value) { list.push_back(value); }>("Add");
    exports.Function<[](int64_t value) { return value; }>("Echo64");
    exports.Function<[](int64_t value) { return std::to_string(value); }>("Print64");
    exports.Function<[](std::map<std::string, int> map) { return map; }>("EchoMap");
    exports.Function<[](const ScriptValue& value) { return value; }>("Echo");
    exports.Function<[](const Delegate<int(int)>& call) { return call.CallOr(0, 20) + 1; }>("CallTwice");
    exports.Function<[](const Delegate<void()>& a, const Delegate<void()>& b) { return a == b; }>("SameCallback");
    exports.Function<[](const std::string& what) { throw Error(what); }>("Fail");
    exports.Function<[](const Color& colour) { return Color{colour.b, colour.g, colour.r, colour.a}; }>("Turn");
}

}  // namespace

class ScriptExportTest : public ScriptTest {
protected:
    ScriptExportTest() {
        door = &SceneObject::Create("Door").AddComponent<TrapDoor>();
        Start();
        SetGlobal("theDoor", door);
    }

    /// Checks the errors of statements, without the "Eval:1: " at the start.
    void ExpectErrors(std::initializer_list<std::pair<const char*, const char*>> cases) {
        for (const auto& [code, message] : cases) EXPECT_EQ(Eval(code), std::string("Eval:1: ") + message);
    }

    Door* door;
};

TEST_F(ScriptExportTest, CallsMethods) {
    EXPECT_EQ(Eval("theDoor:Open(2.5) return theDoor.width"), "2.5");
    EXPECT_EQ(Eval("return theDoor:Paint(Door.Blue)"), std::to_string(static_cast<int>(Colour::Blue)));
}

TEST_F(ScriptExportTest, ReadsAndWritesFields) {
    door->label = "gate";
    EXPECT_EQ(Eval("theDoor.label = theDoor.label .. 's' return theDoor.label"), "gates");
    EXPECT_EQ(door->label, "gates");
    // These members belong to the base class `Component`.
    ExpectValues({{"theDoor.gameObject.name", "Door"}, {"theDoor.enabled", "true"}});
}

TEST_F(ScriptExportTest, AccessesStructsInPlaceButAssignsCopies) {
    EXPECT_EQ(Eval("theDoor.lock.code = 7 return theDoor.lock.code"), "7");
    EXPECT_EQ(Eval("local lock = Lock.New() lock.code = 3 theDoor.lock = lock lock.code = 4 return theDoor.lock.code"),
              "3");
}

TEST_F(ScriptExportTest, ClassesProvideStateOfGame) {
    Runtime::State<Shared>().count = 3;
    Eval("Door.count = Door.count + 1");
    ExpectValues({{"Door.count", "4"}, {"theDoor.count", "4"}});
    EXPECT_EQ(Runtime::State<Shared>().count, 4);
}

TEST_F(ScriptExportTest, SameObjectIsSameValue) {
    EXPECT_EQ(Eval("local set = {[theDoor] = 'known'} return theDoor == theDoor:Self(), set[theDoor:Self()]"),
              "true known");
    EXPECT_EQ(Eval("return theDoor.gameObject:GetComponent('Door') == theDoor, theDoor:AsManager() == theDoor"),
              "true true");
}

TEST_F(ScriptExportTest, DestroyedObjectIsNull) {
    door->Object().DestroyImmediate();
    EXPECT_EQ(Eval("return IsNull(theDoor), IsNull(nil), tostring(theDoor), Tools.Choose(theDoor)"),
              "true true Door (gone) door");
    EXPECT_EQ(Eval("return theDoor.label"), "Eval:1: Door.label: Door is gone");
    EXPECT_EQ(Eval("theDoor:Open(1)"), "Eval:1: Door.Open: argument 1: Door expected, got TrapDoor that is gone");
}

TEST_F(ScriptExportTest, ChoosesOverloadByArguments) {
    const std::pair<const char*, const char*> cases[] = {
        {"1", "int"},        {"1.5", "float"},   {"'a'", "text"}, {"Vector3.New(1)", "vector"},
        {"theDoor", "door"}, {"{1, 2}", "list"}, {"1, 2", "two"}};
    for (const auto& [arguments, chosen] : cases) {
        EXPECT_EQ(Eval(std::string("return Tools.Choose(") + arguments + ")"), chosen) << arguments;
    }
    EXPECT_EQ(Eval("Tools.Choose(true, {})"), "Eval:1: Tools.Choose: no overload accepts (boolean, table)");
}

TEST_F(ScriptExportTest, PassesValuesBothWays) {
    // Reference parameters become results, or change a table in place. `Measure` sets the width and height of a text.
    EXPECT_EQ(Eval("return Tools.Measure('abc')"), "3 1");
    EXPECT_EQ(Eval("local list = {1} Tools.Add(list, 5) return table.concat(list, ', ')"), "1, 5");

    // Scripts pass a 64-bit integer as a number or as 8 bytes, lowest first, and receive 8 bytes.
    Eval("int64 = '\\1\\0\\0\\0\\0\\0\\0\\128'");
    ExpectValues({{"Tools.Echo64(int64) == int64", "true"},
                  {"Tools.Print64(int64)", "-9223372036854775807"},
                  {"Tools.Print64(12345678901)", "12345678901"}});

    // `Echo` and `EchoMap` return their argument, which is converted to a native value in between.
    Eval("t = {}");
    ExpectValues({{"Tools.Echo(t) == t", "true"},
                  {"Tools.Echo(print) == print", "true"},
                  {"#Tools.Echo('a\\0b')", "3"},
                  {"Tools.EchoMap({a = 1, [2] = 3})['2']", "3"}});

    // `Turn` swaps red and blue. The missing alpha value is 1.
    EXPECT_EQ(Eval("local c = Tools.Turn(Color.New(1, 0.5, 0)) return c.r, c.g, c.b, c.a"), "0 0.5 1 1");
}

TEST_F(ScriptExportTest, NativeFunctionsReceiveScriptFunctions) {
    // `CallTwice` passes 20 to the function, and adds 1 to its result.
    EXPECT_EQ(Eval("return Tools.CallTwice(function(n) return n * 2 end)"), "41");
    EXPECT_EQ(Eval("local function f() end return Tools.SameCallback(f, f), Tools.SameCallback(f, function() end)"),
              "true false");
}

TEST_F(ScriptExportTest, ScriptsCallNativeCallbacks) {
    int heard = 0;
    door->onOpen = [&](int value) { heard = value; };
    EXPECT_EQ(Eval("theDoor.onOpen(5)"), "");
    EXPECT_EQ(heard, 5);
    EXPECT_EQ(Eval("theDoor.onOpen = theDoor.onOpen theDoor.onOpen(6, 'more')"), "");
    EXPECT_EQ(heard, 6) << "should still work after it was read and assigned again";
}

TEST_F(ScriptExportTest, NativeCodeCallsScriptCallbacks) {
    Eval("theDoor.onOpen = function(value) heard = value end");
    door->onOpen(9);
    EXPECT_EQ(Eval("return heard"), "9");
    Eval("theDoor.onOpen = function(value) error('broken') end");
    door->onOpen(9);
    EXPECT_THAT(TakeErrors(), ::testing::ElementsAre(::testing::HasSubstr("Eval:1: broken\nstack traceback:")));
}

TEST_F(ScriptExportTest, AcceptsSurplusAndMissingArguments) {
    // Surplus arguments are ignored. `Choose` returns which overload was called: there is one for two numbers, but none
    // for three, nor for the text and the number that `gsub` returns.
    ExpectValues({{"Tools.Print64(1, 2)", "1"},
                  {"Tools.Choose(1, 2, 3)", "two"},
                  {"Tools.Choose(('a b'):gsub(' ', ''))", "text"}});

    // `Three` returns its three arguments. The defaults of the last two are true and "c".
    EXPECT_EQ(Eval("return Tools.Three(1)"), "1 true c");
    EXPECT_EQ(Eval("return Tools.Three(1, false, nil, 4)"), "1 false c");

    // Numbers are accepted as enumerators: `Door.Gold` is 5000, and 131 combines all three flags of `Sides`.
    ExpectValues({{"theDoor:Paint(1)", "1"},
                  {"theDoor:Paint(Door.Gold)", "5000"},
                  {"Tools.EchoSides(131)", "131"},
                  {"Tools.EchoSides(0)", "0"}});
}

TEST_F(ScriptExportTest, UnexportedClassHasMembersOfExportedBases) {
    // The class `Gate` isn't exported, but its base class `Door` is.
    Gate& gate = SceneObject::Create("Gate").AddComponent<Gate>();
    SetGlobal("gate", &gate);
    Eval("gate:Open(4)");
    EXPECT_EQ(gate.Width(), 4);
    ExpectValues({{"gate.gameObject.name", "Gate"}, {"gate.label", "door"}, {"Util.GetFullPath(gate)", "Gate"}});
    EXPECT_EQ(Eval("return Tools.Nearest(gate)"), "door")
        << "should prefer the overload for `Door` to the one for `Component`, which is a more distant base class";
    EXPECT_EQ(gate.coats, Painted().coats) << "the script should not write to the other base class";
}

TEST_F(ScriptExportTest, CallbackReceivesReferenceAsSameHandle) {
    Eval("theDoor.onKnock = function(object) same = object == theDoor.gameObject object.name = 'Knocked' end");
    door->onKnock(door->Object());
    EXPECT_EQ(Eval("return same"), "true");
    EXPECT_EQ(door->Object().Name(), "Knocked");
}

TEST_F(ScriptExportTest, ChangesArraysInPlace) {
    // The array has three items, which are -1 at first.
    Eval("Door.money[2] = 5");
    ExpectValues({{"#Door.money", "3"}, {"Door.money[0]", "nil"}, {"Door.money[4]", "nil"}});
    EXPECT_TRUE((Runtime::State<Shared>().money == std::array{-1, 5, -1}));
}

TEST_F(ScriptExportTest, ChangesListsInPlace) {
    Eval(
        "guests = theDoor.guests theDoor.guests = {'a', 'b'} guests[3] = 'c' Util.ListAdd(guests, 'd') "
        "Util.ListRemove(guests, 'b') Tools.Reverse(guests)");
    EXPECT_TRUE((door->guests == std::vector<std::string>{"d", "c", "a"}));
    EXPECT_EQ(Eval("local lines = {} for i, name in ipairs(guests) do lines[i] = i .. ': ' .. name end "
                   "return table.concat(lines, ', ')"),
              "1: d, 2: c, 3: a");

    door->Object().DestroyImmediate();
    EXPECT_EQ(Eval("return guests[1]"), "Eval:1: container: container is gone");
}

TEST_F(ScriptExportTest, ChangesMapsOfListsInPlace) {
    Eval("codes = theDoor.codes codes.a = {1} codes.b = {2, 3} codes.c = {} codes.c = nil");
    EXPECT_EQ(door->codes.at("b").at(0), 2);
    ExpectValues({{"#codes", "2"}, {"codes.c", "nil"}, {"ToTable(codes).b[2]", "3"}});
    EXPECT_EQ(Eval("local sum = 0 for _, list in pairs(codes) do sum = sum + #list codes.a = codes.a end return sum"),
              "3")
        << "a loop should visit both lists, although it changes the map";
}

TEST_F(ScriptExportTest, CollectedHandleRefersToNothing) {
    EXPECT_EQ(Eval("weak = setmetatable({}, {__mode = 'k'}); (function() weak[Lock.New()] = true end)() "
                   "collectgarbage() return next(weak).code"),
              "Eval:1: Lock.code: Lock is gone");
}

TEST_F(ScriptExportTest, FailedConversionLeavesStackUnchanged) {
    const ScriptValue text("a");
    for (int i = 0; i < 9000; ++i) ASSERT_THROW(text.To<Vector3>(), Error);
    EXPECT_EQ(ScriptValue(1).To<std::string>(), "1");
}

TEST_F(ScriptExportTest, ReportsErrorOfNativeFunction) {
    ExpectErrors({{"Tools.Fail('why')", "Tools.Fail: why"}});
}

TEST_F(ScriptExportTest, RejectsValuesOfWrongType) {
    ExpectErrors({{"Tools.Measure({})", "Tools.Measure: argument 1: string expected, got table"},
                  {"Tools.Turn({r = 1})", "Tools.Turn: argument 1: Color expected, got table"},
                  {"Door.Open(5, 3)", "Door.Open: argument 1: Door expected, got number"},
                  {"Door.Open(theDoor.gameObject, 3)", "Door.Open: argument 1: Door expected, got SceneObject"},
                  {"theDoor.lock.code = 'x'", "Lock.code: number expected, got string"}});
}

TEST_F(ScriptExportTest, RejectsInvalidEnumerators) {
    // The values of `Colour` are 1, 4 and 5000, those of `Sides` are the flags 1, 2 and 128.
    ExpectErrors({{"theDoor:Paint(2)", "Door.Paint: 2 is not a valid Colour"},
                  {"theDoor:Paint(1.5)", "Door.Paint: 1.5 is not a valid Colour"},
                  {"Tools.EchoSides(5)", "Tools.EchoSides: 5 is not a valid Sides"},
                  {"Tools.EchoSides(256)", "Tools.EchoSides: 256 is not a valid Sides"}});
}

TEST_F(ScriptExportTest, RejectsUnknownFieldsAndIndices) {
    // `money` is an array of three numbers, and `guests` an empty list.
    ExpectErrors({{"Door.Count = 1", "Door.Count: there is no such field"},
                  {"theDoor.wide = 3", "Door.wide: there is no such field"},
                  {"Door.money[4] = 1", "container: index 4 is out of range for a list of 3"},
                  {"theDoor.guests[2] = 'a'", "container: index 2 is out of range for a list of 0"}});
}

TEST_F(ScriptExportTest, RejectsWritingToReadOnlyMembers) {
    // Scripts can replace the lists in `codes`, but not change their items.
    ExpectErrors({{"theDoor.width = 3", "Door.width: may only be read"},
                  {"theDoor.sizes[1] = 1", "container: may only be read"},
                  {"theDoor.locks[1].code = 2", "Lock.code: may only be read"},
                  {"theDoor.codes.a = {1} theDoor.codes.a[1] = 2", "container: may only be read"}});
}

}  // namespace Quillory
