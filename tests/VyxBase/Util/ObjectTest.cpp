/*
 * Checks who deletes an Object and when its end is announced. Children append their names to a
 * shared log as they die, so the log shows both order and moment. The other tests count the
 * destroyed signal, and let one child be held by another as well as by the owner.
 */
#include "VyxBase/Util/Object.h"

#include "VyxBase/Util/DestructorObserver.h"

#include <gtest/gtest.h>

#include <memory>
#include <string>

namespace {

struct Child : Object {
    Child(const char* childName, std::string& deathLog) : Object(childName), deaths(deathLog) {}

    ~Child() override { deaths += GetName().GetBytes(); }

    std::string& deaths;
};

TEST(Object, DeletesTheChildrenItStillHasInOrder) {
    std::string deaths;
    {
        Object owner("owner");
        auto other = std::make_unique<Object>("other");
        Child* children[] = {new Child("a", deaths), new Child("b", deaths), new Child("c", deaths)};
        for (Child* child : children) {
            child->SetOwner(nullptr);
            child->SetOwner(&owner);
            // The first owner stays in charge: resetting "other" logs nothing before the bar, and
            // "a" and "c" die with "owner" after it.
            child->SetOwner(other.get()); // adopted already
        }
        // A child deleted by hand must leave its owner's list, or the owner would delete it a
        // second time.
        delete children[1];
        other.reset();
        deaths += '|';
    }
    EXPECT_EQ(deaths, "b|ac");
}

TEST(DestructorObserver, AnnouncesItsEndOnceAndThenItsSlotsAreSilent) {
    struct Observed : Object, DestructorObserver {
        Observed() : Object("observed") {}
    };

    Signal<> outer;
    Tracker tracker;
    int ends = 0;
    {
        Observed observed;
        outer.Connect(observed, [] { FAIL() << "the object is gone"; });
        // The tracker outlives the observed object, so this slot still runs while that object is
        // being destroyed.
        observed.GetDestroyedSignal().Connect(tracker, [&] { ++ends; });
    }
    outer();
    EXPECT_EQ(ends, 1);
}

TEST(Object, DeletesOnlyOnceWhatOneChildHoldsOfAnother) {
    struct Holder : Object {
        using Object::Object;
        std::unique_ptr<Object> held = std::make_unique<Object>("held");
    };

    Object owner("owner");
    auto* const holder = new Holder("holder");
    holder->SetOwner(&owner);
    // "held" now belongs to the owner and to the holder's pointer. When the owner deletes the
    // holder, "held" dies with it and has to drop out of the list that the owner is working
    // through.
    holder->held->SetOwner(&owner);
}

} // namespace
