#include "code/shell/LcdApplet.h"

#include "code/main/TestGameData.h"
#include "common/code/ui/BFStrMgr.h"

#include <gmock/gmock.h>

namespace {

using testing::ElementsAre;

class LcdAppletTest : public testing::Test {
protected:
    LcdAppletTest()
    {
        BFStrMgr::Create();
        mData.state.SetState(
            BFGameStateMgr::MakeState(BFGameStateMgr::kTypePlaying, BFGameStateMgr::kHost, 0));
        for (std::uint8_t i = 0; i < 18; ++i) {
            OzePlayerInfo& player = mData.state.GetPlayer(2u * i);
            player.mIsOccupied = true;
            player.mDetails.mDisplayName = std::to_string(i);
            mData.state.GetGameInfo().SetSlotTeam(1 + i % 2, std::uint8_t(2 * i));
        }
        mData.state.GetPlayer(26).mDetails.mIsOut = 1;
    }
    ~LcdAppletTest() override { BFStrMgr::Destroy(); }
    std::vector<std::string> GetNames() // names on the display
    {
        std::vector<std::string> names;
        for (const KeyboardDisplay::Object& object : mApplet.GetDisplay()->GetPage()) {
            if (object.kind == KeyboardDisplay::Kind::ScrollingText && object.visible) {
                names.push_back(object.text);
            }
        }
        return names;
    }

    TestGameData mData;
    LcdApplet mApplet{[](std::string_view, const std::string& applet, int width, int height) {
                          return KeyboardDisplay::Open("memory", applet, width, height);
                      },
                      ""};
};

TEST_F(LcdAppletTest, EachButtonShowsAPageOfPlayers)
{
    mApplet.Update();
    EXPECT_THAT(GetNames(), ElementsAre("*0", "1", "2", "3"));
    mApplet.GetDisplay()->SetButton(3, true);
    mApplet.Update();
    EXPECT_THAT(GetNames(), ElementsAre("12", "-13", "14", "15"));
}

TEST_F(LcdAppletTest, MenusShowOnlyTheLogo)
{
    mApplet.Update();
    mData.state.SetState(BFGameStateMgr::MakeState(BFGameStateMgr::kTypeFrontEnd, BFGameStateMgr::kAlone));
    mApplet.Update();
    EXPECT_THAT(GetNames(), ElementsAre());
}

} // namespace
