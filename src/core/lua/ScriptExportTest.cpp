/*
 * Exports a small set of classes and functions, then runs script snippets against them and
 * compares the results or error messages as text. The fixture puts a TrapDoor into the global
 * `theDoor`, and tests also use the same object natively through `door`, so changes can be checked
 * from both sides.
 */
#include "core/lua/ScriptExport.h"

#include "core/lua/ScriptTest.h"

namespace Quillory {

namespace {

enum class Colour { Red = 1, Blue = 4 };

struct Lock {
    int code = 0;
};

/// One of each thing that can be exported.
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

private:
    float mWidth = 0;
    Colour mColour = Colour::Red;
};

/// Nobody exports it: scripts see a door.
class TrapDoor : public Door {};

struct Shared {
    int count = 3;
};

// Each overload returns a different word, so a test can see which one a call picked.
std::string Choose(int) { return "int"; }
std::string Choose(float) { return "float"; }
std::string Choose(std::string_view) { return "text"; }
std::string Choose(const Vector3&) { return "vector"; }
std::string Choose(const Door*) { return "door"; }
std::string Choose(const std::vector<int>&) { return "list"; }
std::string Choose(int, int) { return "two"; }

// The two int references only carry results out, so scripts may leave them off the call.
void Measure(const std::string& text, int& width, int& height) {
    width = static_cast<int>(text.size());
    height = 1;
}

SCRIPT_CLASS(Lock) {
    exports.Constructor<>();
    exports.Property<&Lock::code>();
}

SCRIPT_CLASS(Door) {
    exports.BaseClass<Component>();
    exports.Function<&Door::Open>();
    exports.Function<&Door::Self>();
    exports.Function<&Door::AsManager>();
    exports.Function<&Door::Paint>();
    // The getter returns a plain float, so there is nothing to assign to, and scripts can't write
    // `width`.
    exports.Property<&Door::Width>("width");
    exports.Property<&Door::label>();
    exports.Property<&Door::lock>();
    exports.Property<&Door::onOpen>();
    exports.StateProperty<&Shared::count>();
    exports.Constant<Colour::Blue>();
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
    exports.Function<[](std::vector<int>& list, int value) { list.push_back(value); }>("Add");
    exports.Function<[](int64_t value) { return value; }>("Echo64");
    exports.Function<[](int64_t value) { return std::to_string(value); }>("Print64");
    exports.Function<[](std::map<std::string, int> map) { return map; }>("EchoMap");
    exports.Function<[](const ScriptValue& value) { return value; }>("Echo");
    // Calls the callback once, whatever the name suggests: a function that doubles gets 20,
    // returns 40, and the script sees 41.
    exports.Function<[](const Delegate<int(int)>& call) { return call(20) + 1; }>("CallTwice");
    exports.Function<[](const Delegate<void()>& a, const Delegate<void()>& b) { return a == b; }>("SameCallback");
    exports.Function<[](const std::string& what) { throw Error(what); }>("Fail");
    exports.Function<[](const Color& colour) { return Color{colour.b, colour.g, colour.r, colour.a}; }>("Turn");
}

}  // namespace

class ScriptExportTest : public ScriptTest {
protected:
    ScriptExportTest() {
        // The concrete type is not exported, so every test here also checks that scripts can use
        // it through Door.
        door = &SceneObject::Create("Door").AddComponent<TrapDoor>();
        Start();
        SetGlobal("theDoor", door);
    }

    Door* door;
};

TEST_F(ScriptExportTest, MembersOfAClass) {
    EXPECT_EQ(Eval("theDoor:Open(2.5) return theDoor.width, theDoor:Paint(Door.Blue)"), "2.5 4");
    EXPECT_EQ(Eval("theDoor.label = theDoor.label .. 's' return theDoor.label"), "doors");
    EXPECT_EQ(Eval("theDoor.lock.code = 7 return theDoor.lock.code"), "7") << "a member is no copy";
    // The count starts at 3 and belongs to the class, so the name, the object and the native state
    // must all show 4.
    EXPECT_EQ(Eval("Door.count = Door.count + 1 return Door.count, theDoor.count"), "4 4");
    EXPECT_EQ(Runtime::State<Shared>().count, 4);
    EXPECT_EQ(Eval("return theDoor.gameObject.name, theDoor.enabled"), "Door true") << "from the base class";
    // Assigning to a property copies the value into the field, so changing the script's own lock
    // to 4 afterwards leaves the door's at 3.
    EXPECT_EQ(Eval("local lock = Lock.New() lock.code = 3 theDoor.lock = lock lock.code = 4 return theDoor.lock.code"),
              "3");
}

TEST_F(ScriptExportTest, SameObjectIsTheSameValue) {
    // A table lookup goes by identity, so it finds 'known' only if Self() comes back as the very
    // same script value.
    EXPECT_EQ(Eval("local set = {[theDoor] = 'known'} return theDoor == theDoor:Self(), set[theDoor:Self()]"),
              "true known");
    // AsManager returns a pointer to the IManager part of the door, which must still lead to the
    // same script value.
    EXPECT_EQ(Eval("return theDoor.gameObject:GetComponent('Door') == theDoor, theDoor:AsManager() == theDoor"),
              "true true");
}

TEST_F(ScriptExportTest, DestroyedObjectReadsAsGone) {
    door->Object().DestroyImmediate();
    // A pointer parameter still accepts the gone door, whereas the method call below, which needs
    // the object itself, fails.
    EXPECT_EQ(Eval("return IsNull(theDoor), IsNull(nil), tostring(theDoor), Tools.Choose(theDoor)"),
              "true true Door (gone) door");
    EXPECT_EQ(Eval("return theDoor.label"), "Eval:1: Door.label: Door is gone");
    EXPECT_EQ(Eval("theDoor:Open(1)"), "Eval:1: Door.Open: argument 1: Door expected, got TrapDoor that is gone");
}

TEST_F(ScriptExportTest, OverloadsByNumberAndKind) {
    // Whole numbers pick int and fractions float. Braces make one list argument, while a bare "1,
    // 2" makes two arguments.
    const std::pair<const char*, const char*> cases[] = {
        {"1", "int"},       {"1.5", "float"},         {"'a'", "text"}, {"Vector3.New(1)", "vector"},
        {"theDoor", "door"}, {"{1, 2}", "list"}, {"1, 2", "two"}};
    for (const auto& [arguments, chosen] : cases) {
        EXPECT_EQ(Eval(std::string("return Tools.Choose(") + arguments + ")"), chosen) << arguments;
    }
    EXPECT_EQ(Eval("Tools.Choose(true, {})"), "Eval:1: Tools.Choose: no form takes (boolean, table)");
}

TEST_F(ScriptExportTest, ValuesCrossBothWays) {
    EXPECT_EQ(Eval("return Tools.Measure('abc')"), "3 1") << "references come back as results";
    EXPECT_EQ(Eval("local list = {1} Tools.Add(list, 5) return #list, list[2]"), "2 5");
    // Eight bytes of text stand for a 64-bit number, lowest byte first. Here that is -2^63 + 1,
    // which a script number, being a double, can't hold exactly.
    EXPECT_EQ(Eval("return #Tools.Echo64('\\1\\0\\0\\0\\0\\0\\0\\128'), Tools.Print64('\\1\\0\\0\\0\\0\\0\\0\\128')"),
              "8 -9223372036854775807");
    EXPECT_EQ(Eval("return Tools.Print64(12345678901)"), "12345678901");
    // The map has text keys, so the number 2 comes back as '2'.
    EXPECT_EQ(Eval("return Tools.EchoMap({a = 1, [2] = 3})['2']"), "3");
    EXPECT_EQ(Eval("local t = {} return Tools.Echo(t) == t, Tools.Echo(print) == print, #Tools.Echo('a\\0b')"),
              "true true 3");
    EXPECT_EQ(Eval("local c = Tools.Turn(Color.New(1, 0.5, 0)) return c.r, c.g, c.b, c.a"), "0 0.5 1 1");
}

TEST_F(ScriptExportTest, CallbacksBothWays) {
    EXPECT_EQ(Eval("return Tools.CallTwice(function(n) return n * 2 end)"), "41");
    EXPECT_EQ(Eval("local function f() end return Tools.SameCallback(f, f), Tools.SameCallback(f, function() end)"),
              "true false");
    int heard = 0;
    door->onOpen = [&](int value) { heard = value; };
    // Assigning the callback to itself must keep the native one, and the surplus 'more' must be
    // dropped before the call.
    EXPECT_EQ(Eval("theDoor.onOpen(5) theDoor.onOpen = theDoor.onOpen theDoor.onOpen(6, 'more')"), "");
    EXPECT_EQ(heard, 6);
    // This `heard` is a global of the script, not the local variable above.
    Eval("theDoor.onOpen = function(value) heard = value end");
    door->onOpen(9);
    EXPECT_EQ(Eval("return heard"), "9");
    // The error must not reach the native caller: ScriptReference::CallBack catches and logs it.
    Eval("theDoor.onOpen = function(value) error('broken') end");
    door->onOpen(9);
    EXPECT_THAT(TakeErrors(), ::testing::ElementsAre(::testing::HasSubstr("Eval:1: broken\nstack traceback:")));
}

TEST_F(ScriptExportTest, WrongUseIsAnErrorOfTheScript) {
    // Called with "." instead of ":", a method takes its object as argument 1, which is why the
    // messages count from there.
    const std::pair<const char*, const char*> cases[] = {
        {"Tools.Fail('why')", "Tools.Fail: why"},
        {"Tools.Measure({})", "Tools.Measure: argument 1: string expected, got table"},
        {"Tools.Measure('a', 1, 2, 3)", "Tools.Measure: takes 3 arguments"},
        {"Tools.Turn({r = 1})", "Tools.Turn: argument 1: Color expected, got table"},
        {"theDoor.width = 3", "Door.width: may only be read"},
        {"theDoor.wide = 3", "Door.wide: there is no such field"},
        {"Door.Open(5, 3)", "Door.Open: argument 1: Door expected, got number"},
        {"Door.Open(theDoor.gameObject, 3)", "Door.Open: argument 1: Door expected, got SceneObject"},
        {"theDoor.lock.code = 'x'", "Lock.code: number expected, got string"}};
    for (const auto& [code, message] : cases) EXPECT_EQ(Eval(code), std::string("Eval:1: ") + message);
}

}  // namespace Quillory
