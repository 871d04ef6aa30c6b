/*
 * Plays a small animation from a temporary folder into a picture in memory and checks what is
 * drawn, when, and where the play position ends up. The fixture writes a good and a damaged file
 * and makes the resource registry look in that folder. The tests then load a file by property,
 * advance the player by seconds and find the square in the pixels.
 */
#include "Canvas/UI/Meters/AnimationPlayer.h"

#include "Canvas/UI/Meters/MeterFixture.h"
#include "VyxBase/Util/ResourceRegistry.h"
#include "support/ProjectFolder.h"
#include "support/TemporaryFolder.h"

#include <fstream>

namespace {

// Two seconds of a square that goes from left to right.
constexpr const char* MovingSquare =
    R"({"v":"5.5.2","fr":30,"ip":0,"op":60,"w":100,"h":100,"layers":[{"ty":4,"ip":0,
    "op":60,"st":0,"ks":{"o":{"a":0,"k":100},"r":{"a":0,"k":0},"p":{"a":1,"k":[{"t":0,"s":[10,50,0],"e":[90,50,0],"i":
    {"x":1,"y":1},"o":{"x":0,"y":0}},{"t":60}]},"a":{"a":0,"k":[0,0,0]},"s":{"a":0,"k":[100,100,100]}},"shapes":[{"ty":
    "gr","it":[{"ty":"rc","p":{"a":0,"k":[0,0]},"s":{"a":0,"k":[20,20]},"r":{"a":0,"k":0}},{"ty":"fl","c":{"a":0,"k":
    [1,1,1,1]},"o":{"a":0,"k":100}},{"ty":"tr","p":{"a":0,"k":[0,0]},"a":{"a":0,"k":[0,0]},"s":{"a":0,"k":[100,100]},"r":
    {"a":0,"k":0},"o":{"a":0,"k":100}}]}]}]})";

class AnimationPlayerTest : public MeterTest {
protected:
    // The files are complete before the folder is announced, as each stream closes at the end of
    // its statement. The view is 22 points wide and the context has scale 2, so the picture
    // measures 44 by 44 pixels.
    AnimationPlayerTest() {
        std::ofstream(folder / "square.json") << MovingSquare;
        std::ofstream(folder / "damaged.json") << "{\"v\":";
        Util::ResourceRegistry::Instance().SetOverrideFolder(String(folder.GetPath()));
        player.SetWindowRect(0, 0, 22, 22);
        context.SetSize({22, 22}, 2);
    }

    // The registry is shared by the whole process, so it must let go of the folder before the
    // member that owns it is destroyed.
    ~AnimationPlayerTest() override { Util::ResourceRegistry::Instance().SetOverrideFolder({}); }

    void Load(const char* name) { player.SetProperty<String>("Animation File", name); }

    bool Draw(float elapsed) {
        return !player.DrawAnimationFrame(context, elapsed, Hint::Between).regions.empty();
    }

    // Searches the middle row, which the square crosses all the time. Pixels at half opacity or
    // less count as outside, and an empty row gives -1.
    int FindLeftEdge() const {
        const auto& buffer = *context.GetPixelBuffer();
        for (int x = 0; x < buffer.GetWidth(); ++x)
            if (buffer.GetRow(buffer.GetHeight() / 2)[x] >> 24 > 128)
                return x;
        return -1;
    }

    const TemporaryFolder folder;
    UI::OffscreenMemoryDrawContext context{"Test"};
    UI::AnimationPlayer player{canvas->GetOffscreenFrame(), nullptr, ""};
};

} // namespace

TEST_F(AnimationPlayerTest, PlaysInALoop) {
    EXPECT_FALSE(Draw(1));
    Load("square.json");
    EXPECT_TRUE(Draw(0));
    EXPECT_EQ(FindLeftEdge(), 0);
    // No time has passed since the last picture, so there is nothing new to draw.
    EXPECT_FALSE(Draw(0));
    for (int i = 0; i < 60; ++i)
        Draw(1.0F / 60);
    EXPECT_NEAR(player.GetPosition(), 0.5F, 0.001F);
    // The picture shows the position before the step: the square's left edge is at 40 of 100,
    // which is 17.6 of 44 pixels. Then 1.5 of 2 seconds are added, and 0.5 + 0.75 wraps to 0.25.
    const auto update = player.DrawAnimationFrame(context, 1.5F, Hint::Draw);
    EXPECT_EQ(update.regions[0].size, (UI::Size{44, 44}));
    EXPECT_NEAR(FindLeftEdge(), 18, 1);
    EXPECT_NEAR(player.GetPosition(), 0.25F, 0.001F);
}

TEST_F(AnimationPlayerTest, FollowsItsProperties) {
    Load("square.json");
    // At speed 0 the first picture is still drawn, but later ones would be the same until the
    // layer is cleared.
    player.SetProperty<float>("Playback Speed", 0);
    EXPECT_TRUE(Draw(1));
    EXPECT_FALSE(Draw(1));
    player.OnLayerCleared();
    EXPECT_TRUE(Draw(1));
    Load("");
    EXPECT_TRUE(Draw(1));
    for (const char* name : {"missing.json", "damaged.json"}) {
        Load("square.json");
        Load(name);
        // The square was loaded but not drawn, so after the failed load there is neither a picture
        // to show nor an old one to wipe away.
        EXPECT_FALSE(Draw(1)) << name;
    }
}
