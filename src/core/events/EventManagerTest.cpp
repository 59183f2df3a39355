#include "core/events/EventManager.h"

#include "core/events/EventListener.h"
#include "core/events/MassEventManager.h"
#include "core/events/RaiseEvent.h"
#include "core/events/Subscriptions.h"
#include "core/managers/SimpleMgrContainer.h"
#include "engine/testing/GameTest.h"

namespace Quillory {

using ::testing::ElementsAre;

namespace {

/// Records its calls, then runs `reaction`, which a test may set. "a7" means that the listener "a" has received an
/// event with the number 7 (see `Numbered`).
struct TestListener : Tracked {
    TestListener(std::string ownName, std::vector<std::string>& calls) : name(std::move(ownName)), trace(calls) {}

    void OnEvent(const Event& evt) {
        trace.push_back(name + (evt.evtParam ? std::to_string(evt.evtParam->iParam) : ""));
        if (reaction) reaction();
    }
    void OnEventAgain(const Event&) { trace.push_back(name + " too"); }
    EventDelegate Handler() { return EventDelegate::Bind<&TestListener::OnEvent>(this); }

    std::string name;
    std::vector<std::string>& trace;
    std::function<void()> reaction;
};

/// An event record with a pointer, which is only valid until all handlers have been called.
struct Offer {
    int32_t buyer = 0;
    bool isOpen = false;
    const std::vector<int>* prices = nullptr;

    EVENT_RECORD(Quillory_ECS_UI_WeaponChange, (buyer, iParam2), (isOpen, bParam), (prices, oParam))
};

struct Buyer : Tracked {
    void OnOffer(const Offer& offer) { heard.push_back(offer); }

    std::vector<Offer> heard;
};

/// Returns event parameters that contain this number.
EvtParam* Numbered(int number) {
    EvtParam* param = EventManager::GetEventParam();
    param->iParam = number;
    return param;
}

constexpr auto kEvent = Quillory_ECS_UI_HpChange;
constexpr auto kMassEvent = Quillory_ECS_UI_DamageInfo;

}  // namespace

class EventManagerTest : public GameTest {
protected:
    EventManagerTest() { events.Init(); }
    std::vector<std::string> Taken() { return std::exchange(trace, {}); }

    EventManager events;
    std::vector<std::string> trace;
    TestListener a{"a", trace}, b{"b", trace}, c{"c", trace}, d{"d", trace};
};

TEST(EventDefine, KeepsNamesAndNumbers) {
    EXPECT_EQ(AllEvents().size(), 181u);
    EXPECT_STREQ(Name(Quillory_ECS_UI_DamageInfoIgnoreAI), "Quillory_ECS_UI_DamageInfoIgnoreAI");
    EXPECT_STREQ(Name(EventDefine(152)), "Quillory_ECS_UI_PVE2DamageInfo");
    EXPECT_STREQ(Name(EventDefine(10017)), "Quillory_ECS_GamePlay_OnGameEntityDestroy");
    EXPECT_STREQ(Name(EventDefine(159)), "");
    int32_t before = -2;
    for (const EventName& event : AllEvents()) EXPECT_LT(std::exchange(before, event.id), event.id) << event.name;
}

TEST_F(EventManagerTest, CallsHandlersInOrderOfRegistration) {
    events.AddListen(kEvent, b.Handler());
    events.AddListen(kEvent, a.Handler());
    events.AddListen(kEvent, a.Handler());      // Already added, so this has no effect.
    events.AddListen(kEvent, a.Handler(), &c);  // Another owner, so this handler is called as well.
    events.AddListen(kEvent, EventDelegate::Bind<&TestListener::OnEventAgain>(&a));
    events.AddListen(kEvent + 1, c.Handler());
    events.Dispatch(kEvent, Numbered(7));
    EXPECT_THAT(Taken(), ElementsAre("b7", "a7", "a7", "a too"));
}

TEST_F(EventManagerTest, RemovesOneOrAllHandlers) {
    events.AddListen(kEvent, b.Handler());
    events.AddListen(kEvent, a.Handler());
    events.AddListen(kEvent, a.Handler(), &c);
    events.RemoveListen(kEvent, a.Handler());
    events.Dispatch(kEvent);
    EXPECT_THAT(Taken(), ElementsAre("b", "a")) << "should only remove the first of the two equal handlers";
    events.RemoveListen(kEvent);
    events.Dispatch(kEvent);
    EXPECT_TRUE(Taken().empty());
}

TEST_F(EventManagerTest, DropsHandlersWithDestroyedTargetOrOwner) {
    auto target = std::make_unique<TestListener>("target", trace);
    auto owner = std::make_unique<TestListener>("owner", trace);
    events.AddListen(kEvent, target->Handler());
    events.AddListen(kEvent, a.Handler(), owner.get());
    a.reaction = [&] { target.reset(); };
    events.AddListen(kEvent, b.Handler());
    events.Dispatch(kEvent);
    EXPECT_THAT(Taken(), ElementsAre("target", "a", "b"));
    // The handler of "a" has destroyed "target". Without its owner, "a" isn't called either.
    owner.reset();
    events.Dispatch(kEvent);
    EXPECT_THAT(Taken(), ElementsAre("b"));
}

TEST_F(EventManagerTest, HandlersMayChangeListDuringDispatch) {
    for (TestListener* listener : {&a, &b, &c}) events.AddListen(kEvent, listener->Handler());
    a.reaction = [&] {
        events.RemoveListen(kEvent, a.Handler());
        events.RemoveListen(kEvent, b.Handler());
        events.AddListen(kEvent, d.Handler());
        events.Dispatch(kEvent, Numbered(2));
    };
    // While "a" handles event 1, it removes itself and "b", adds "d", and dispatches event 2. The others receive event
    // 2 first, and then event 1.
    events.Dispatch(kEvent, Numbered(1));
    EXPECT_THAT(Taken(), ElementsAre("a1", "c2", "d2", "c1", "d1"));

    // After `Terminate`, no handler is called any more, not even "d" for event 3.
    c.reaction = [&] { events.Terminate(); };
    events.Dispatch(kEvent, Numbered(3));
    events.AddListen(kEvent, a.Handler());
    events.Dispatch(kEvent, Numbered(4));
    EXPECT_THAT(Taken(), ElementsAre("c3"));
}

TEST_F(EventManagerTest, RejectsParametersReturnedTwice) {
    // `Dispatch` returns the parameters to their pool, even if a handler throws.
    EvtParam* param = Numbered(5);
    param->sParam = "text";
    param->oParam = &a;
    events.AddListen(kEvent, a.Handler());
    a.reaction = [] { throw Error("broken handler"); };
    EXPECT_THROW(events.Dispatch(kEvent, param), Error);
    EXPECT_FALSE(EventManager::PushEventParam(param)) << "should already be in the pool";

    // The pool lends the same object again, but cleared, and only once.
    EvtParam* again = EventManager::GetEventParam();
    EXPECT_EQ(again, param);
    EXPECT_TRUE(again->iParam == 0 && again->sParam.empty() && !again->oParam.has_value());
    EXPECT_NE(EventManager::GetEventParam(), again);
}

TEST_F(EventManagerTest, CopiedParametersCanBeReturned) {
    EvtParam *original = EventManager::GetEventParam(), *copy = EventManager::GetEventParam();
    *copy = *original;
    EXPECT_TRUE(EventManager::PushEventParam(copy));
    EXPECT_TRUE(EventManager::PushEventParam(original));
}

TEST_F(EventManagerTest, DispatchesToAttachedListeners) {
    // Attaching a listener or adding a handler again has no effect.
    const auto table = std::make_shared<EventListener>();
    events.AttachListener(table);
    events.AttachListener(table);
    table->AddListen(kEvent, a.Handler());
    table->AddListen(kEvent, a.Handler());
    table->AddListen(kEvent, b.Handler());
    events.Dispatch(kEvent, Numbered(1));
    EXPECT_THAT(Taken(), ElementsAre("a1", "b1"));

    table->RemoveListen(kEvent, a.Handler());
    events.Dispatch(kEvent, Numbered(2));
    EXPECT_THAT(Taken(), ElementsAre("b2"));

    events.DettachListener(table);
    events.Dispatch(kEvent, Numbered(3));
    EXPECT_TRUE(Taken().empty());
}

TEST(EventListener, ReturnsArgumentsWithExpectedType) {
    const std::any args[] = {7, {}};
    EXPECT_EQ(EventListener::GetArg<int>(args, 0), 7);
    EXPECT_EQ(EventListener::GetArg<int>(args, 1), std::nullopt);
    EXPECT_EQ(EventListener::GetArg<int>(args, 2), std::nullopt);
    EXPECT_THROW(EventListener::GetArg<std::string>(args, 0), std::bad_any_cast);
}

class MassEventManagerTest : public EventManagerTest {
protected:
    void Publish(int number) {
        PublishEvent(kMassEvent, [&](EvtParam& param) { param.iParam = number; });
    }

    MassEventManager& bus = MassEventManager::GetInstance();
};

TEST_F(MassEventManagerTest, RejectsHandlersBeforeBattle) {
    bus.Subscribe(kMassEvent, a.Handler());
    EXPECT_THAT(TakeErrors(), ElementsAre("Event Pool Must Init First!!!! Quillory_ECS_UI_DamageInfo"));
    Publish(1);
    EXPECT_TRUE(Taken().empty());
}

TEST_F(MassEventManagerTest, CallsHandlersAsOftenAsTheyWereAdded) {
    bus.InitObjectPool(100, 128);
    bus.Subscribe(kMassEvent, b.Handler());
    bus.Subscribe(kMassEvent, a.Handler());
    bus.Subscribe(kMassEvent, b.Handler());
    Publish(2);
    EXPECT_THAT(Taken(), ElementsAre("b2", "a2", "b2"));
    bus.Unsubscribe(kMassEvent, b.Handler());
    Publish(3);
    EXPECT_THAT(Taken(), ElementsAre("a3", "b3"));
    bus.ClearPool();
}

TEST_F(MassEventManagerTest, RejectsHandlersOfOtherEvents) {
    bus.InitObjectPool(100, 128);
    bus.Subscribe(kEvent, a.Handler());
    EXPECT_THAT(TakeErrors(), ElementsAre("Event Pool Must Init First!!!! Quillory_ECS_UI_HpChange"));
    bus.ClearPool();
}

TEST_F(MassEventManagerTest, ReportsAndRemovesHandlersLeftAfterBattle) {
    bus.InitObjectPool(100, 128);
    bus.Subscribe(kMassEvent, a.Handler());
    bus.Subscribe(kMassEvent, b.Handler());
    bus.ClearPool();
    EXPECT_THAT(TakeWarnings(), ElementsAre("Event Quillory_ECS_UI_PVE2DamageInfo , Active = 0",
                                            "Event Quillory_ECS_UI_DamageInfo , Active = 2",
                                            "Event Quillory_ECS_UI_DamageInfoIgnoreAI , Active = 0",
                                            "Event Quillory_ECS_GamePlay_OnGameEntityDestroy , Active = 0"));
    Publish(4);
    EXPECT_TRUE(Taken().empty());
}

TEST_F(MassEventManagerTest, HandlersMayChangeListDuringPublish) {
    bus.InitObjectPool(100, 128);
    auto dying = std::make_unique<TestListener>("dying", trace);
    for (TestListener* listener : {&a, &b, dying.get(), &c}) bus.Subscribe(kMassEvent, listener->Handler());
    a.reaction = [&] {
        dying.reset();
        bus.Unsubscribe(kMassEvent, a.Handler());
        bus.Subscribe(kMassEvent, d.Handler());
    };
    Publish(1);
    EXPECT_THAT(Taken(), ElementsAre("a1", "b1", "c1")) << "should only call \"d\" for later events";

    b.reaction = [&] { bus.ClearPool(); };
    Publish(2);
    EXPECT_THAT(Taken(), ElementsAre("b2")) << "should call no other handlers after `ClearPool`";
}

TEST_F(MassEventManagerTest, GrowsFullList) {
    bus.InitObjectPool(100, 1);
    constexpr size_t kInitialCapacity = 512;
    for (size_t i = 0; i < kInitialCapacity; ++i) bus.Subscribe(kMassEvent, a.Handler());
    EXPECT_TRUE(TakeErrors().empty());
    bus.Subscribe(kMassEvent, b.Handler());
    bus.Subscribe(kMassEvent, b.Handler());
    EXPECT_THAT(TakeErrors(), ElementsAre("Event Pool Overflow!!!! Quillory_ECS_UI_DamageInfo , Count = 512"));
    Publish(1);
    EXPECT_EQ(Taken().size(), kInitialCapacity + 2);
}

TEST_F(MassEventManagerTest, NeverLendsSameRecordTwice) {
    Event* event = bus.GetEvent(kMassEvent);
    bus.PushEvent(event);
    bus.PushEvent(event);
    EXPECT_EQ(TakeErrors().size(), 1u) << "should reject the second return";
    EXPECT_NE(bus.GetEvent(kMassEvent), bus.GetEvent(kMassEvent));

    // Return one record more than the pool can keep.
    constexpr size_t kCapacity = 100;
    MassObjectPool<EvtParam> pool(kCapacity);
    std::vector<EvtParam*> lent;
    for (size_t i = 0; i < kCapacity + 1; ++i) lent.push_back(pool.Rent());
    for (EvtParam* param : lent) pool.Return(param);
    EXPECT_EQ(pool.Count(), kCapacity);
    EXPECT_FALSE(pool.Return(lent.back())) << "should also detect the one returned to a full pool";
}

TEST_F(MassEventManagerTest, ReturnsRecordsToPoolOnException) {
    EvtParam* lent = nullptr;
    const auto fail = [&](EvtParam& param) {
        lent = &param;
        throw Error("broken publisher");
    };
    // The code that fills in the parameters throws.
    SceneObject::Create("Entry").AddComponent<SimpleMgrContainer>().RegisterManager(events, "global");
    EXPECT_THROW(RaiseEvent(kEvent, fail), Error);
    EXPECT_EQ(EventManager::GetEventParam(), lent) << "the pool should lend the same record again";

    // A handler throws.
    bus.InitObjectPool(100, 128);
    bus.Subscribe(kMassEvent, a.Handler());
    a.reaction = [] { throw Error("broken handler"); };
    EXPECT_THROW(PublishEvent(kMassEvent, [&](EvtParam& param) { lent = &param; }), Error);
    EXPECT_EQ(bus.GetEvent(kMassEvent)->evtParam, lent);
}

TEST_F(MassEventManagerTest, HandlersReceiveRecord) {
    SceneObject::Create("Entry").AddComponent<SimpleMgrContainer>().RegisterManager(events, "global");
    Buyer buyer;
    Subscriptions heard;
    heard.Listen(Offer::kEvent, Bind<&Buyer::OnOffer>(&buyer));
    heard.Listen(Offer::kEvent, Bind<&Buyer::OnOffer>(&buyer));  // Already added, so this has no effect.
    const std::vector<int> prices{5, 7};
    RaiseEvent(Offer{.buyer = 3, .isOpen = true, .prices = &prices});
    RaiseEvent(Offer::kEvent);
    ASSERT_EQ(buyer.heard.size(), 2u);
    EXPECT_EQ(std::tuple(buyer.heard[0].buyer, buyer.heard[0].isOpen, buyer.heard[0].prices),
              std::tuple(3, true, &prices));
    EXPECT_EQ(std::tuple(buyer.heard[1].buyer, buyer.heard[1].prices), std::tuple(0, nullptr))
        << "should keep the defaults if raised without values";
}

TEST_F(MassEventManagerTest, ScriptsReadRecordFieldsAsParameters) {
    SceneObject::Create("Entry").AddComponent<SimpleMgrContainer>().RegisterManager(events, "global");
    // `Offer` stores `buyer` in `iParam2`, and `isOpen` in `bParam`.
    events.AddListen(Offer::kEvent,
                     {&a, [&](const Event& event) {
                          trace.push_back(Format("{0} {1}", ParamOf(event).iParam2, ParamOf(event).bParam));
                      }});
    RaiseEvent(Offer{.buyer = 3, .isOpen = true});
    RaiseEvent(Offer::kEvent);
    EXPECT_THAT(Taken(), ElementsAre("3 True", "0 False"));
}

}  // namespace Quillory
