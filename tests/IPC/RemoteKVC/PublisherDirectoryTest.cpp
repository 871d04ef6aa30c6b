/*
 * Checks how a directory learns and remembers texts of publishers, such as their names, and which
 * client has which UUID. The first question for a text goes over the channel as a get message;
 * later ones are answered from memory, and changes arrive by themselves and raise the changed
 * signal. A listener counts the questions, so the tests can tell a remembered answer from a new
 * one.
 */
#include "IPC/RemoteKVC/PublisherDirectory.h"

#include "Controller/ParamMemoryStorage.h"
#include "Controller/StringParam.h"
#include "IPC/Instance.h"
#include "IPC/RemoteKVC/Publisher.h"
#include "Platform/Base/RunLoop.h"

#include <thread>

namespace {

using namespace RemoteKVC;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::Optional;
using testing::SizeIs;

struct NamedInstance : Instance {
    explicit NamedInstance(const char* text) : name(Controller::MakeParamMemoryStorage<String>(text)) {
        items->Add("name", &name);
        // The name is added first, so that it can be found from the moment others learn of the
        // publisher.
        publisher = Publisher::Create(items.get(), client, [](Publisher&) {});
    }

    Controller::Param<String> name;
    std::shared_ptr<Publisher> publisher;
};

class PublisherDirectoryTest : public ChannelTest {
protected:
    std::optional<String> GetName(const NamedInstance& other) {
        return directory.GetText(other.publisher->GetUUID(), "name");
    }

    // Keeps the client alone, while the temporary instance around it goes at once. It is declared
    // before the directory, which is initialised with it.
    const std::shared_ptr<IPC::MessageClientInterface> client = Instance().client;
    PublisherDirectory directory{client};
    MessageListener<SubscribeMsg> questions{MessageName::get};
};

TEST_F(PublisherDirectoryTest, AsksEachPublisherOnce) {
    NamedInstance one("one"), two("two");
    EXPECT_THAT(GetName(one), Optional(String("one")));
    EXPECT_THAT(GetName(two), Optional(String("two")));
    EXPECT_THAT(questions.Take(), SizeIs(2));

    int changes = 0;
    const Tracker tracker;
    directory.GetChangedSignal().Connect(tracker, [&] { ++changes; });
    // The new text arrives without a question. The final count of one covers the time since the
    // last Take and belongs to the third instance.
    two.name.Set("second");
    EXPECT_EQ(changes, 1);
    EXPECT_THAT(GetName(two), Optional(String("second")));
    const NamedInstance three("three");
    EXPECT_THAT(GetName(three), Optional(String("three")));
    EXPECT_THAT(questions.Take(), SizeIs(1));
}

TEST_F(PublisherDirectoryTest, ReportsAChangeThatComesWhileItAsksOthers) {
    NamedInstance one("one"), two("two");
    GetName(one);
    std::vector<std::optional<String>> reported;
    const Tracker tracker;
    directory.GetChangedSignal().Connect(tracker, [&] { reported.push_back(GetName(one)); });
    DestructorObserver observer;
    const Instance bystander;
    // The bystander hears the question about the second publisher's title and renames the first
    // one at that moment. The change falls into the wait for an answer and must still be reported,
    // once and with the new name.
    HandleMessage<SubscribeMsg>(*bystander.client, MessageName::get, observer,
                                [&](const SubscribeMsg&, IPC::ClientID) { one.name.Set("renamed"); });
    directory.GetText(two.publisher->GetUUID(), "title");
    EXPECT_THAT(reported, ElementsAre(Optional(String("renamed"))));
}

TEST_F(PublisherDirectoryTest, AsksAgainForWhatWasMissingWhenToldTo) {
    NamedInstance other("other");
    const auto getTitle = [&] { return directory.GetText(other.publisher->GetUUID(), "title"); };
    EXPECT_FALSE(getTitle());
    other.items->Add("title", &other.name);
    // The failure has been remembered, so the title isn't found although it exists by now.
    // CompleteTexts lifts that.
    EXPECT_FALSE(getTitle());
    directory.CompleteTexts();
    EXPECT_THAT(getTitle(), Optional(String("other")));
}

TEST_F(PublisherDirectoryTest, KnowsWhoHasAUUID) {
    const NamedInstance other("other");
    const auto& uuid = other.publisher->GetUUID();
    EXPECT_TRUE(directory.IsTaken(uuid, client->GetID()));
    EXPECT_FALSE(directory.IsTaken(uuid, other.client->GetID()));
    EXPECT_THAT(directory.GetOthers(client->GetID()), ElementsAre(uuid));
    EXPECT_THAT(directory.GetOthers(other.client->GetID()), IsEmpty());

    // Another instance has opened the same project at the same time.
    SendMessage(*Instance().client, MessageName::goodbye, UUIDMsg{uuid});
    // A goodbye counts just when it comes from the client that has the UUID. This one came from
    // another and must not remove the entry.
    EXPECT_THAT(directory.GetOthers(client->GetID()), ElementsAre(uuid));
}

// Under load all answer late now and then. Asking again at once would make it worse.
TEST_F(PublisherDirectoryTest, AsksLateAnswerersAgainWhenAllHaveCalmedDown) {
    Platform::RunLoop::Manual loop;
    NamedInstance other("other");
    EXPECT_FALSE(directory.GetText(other.publisher->GetUUID(), "title"));
    other.items->Add("title", &other.name);
    int changes = 0;
    const Tracker tracker;
    directory.GetChangedSignal().Connect(tracker, [&] { ++changes; });
    // The client offers just the connecting side of the signal; the cast gives the test the side
    // that emits.
    auto& answersAgain = static_cast<Signal<IPC::ClientID>&>(client->GetClientAnswersAgainSignal());
    for (int i = 0; i < 3; ++i) {
        answersAgain.Emit(1);
        loop.Step();
    }
    EXPECT_EQ(changes, 0);
    // Answering again starts a pause instead of a question. Three reports within it lead to a
    // single change, after which the title is asked for anew.
    std::this_thread::sleep_for(std::chrono::milliseconds(550));
    loop.Step();
    loop.Step();
    EXPECT_EQ(changes, 1);
    EXPECT_THAT(directory.GetText(other.publisher->GetUUID(), "title"), Optional(String("other")));
}

} // namespace
