#include "common/code/sound/TestSound.h"
#include "platform/os/System.h"

#include <gtest/gtest.h>

namespace {

// Plays every sound of the sample data as a player would hear it.
TEST(SampleSounds, AllAreAudibleAndNoneIsTooLoud)
{
    TestSound sound("");
    std::filesystem::remove_all("data/audio");
    std::filesystem::copy(GetProgramFolder() + "data/audio", "data/audio");
    sound.Start(TestSound::kInShell);
    SndMgr& manager = *SndMgr::Get();
    SoundEventTable events;
    std::istringstream compiled(TestFolder::Read("data/audio/quarro_evt.bin"));
    events.ReadBin(compiled);
    EXPECT_GE(events.mBanks.GetSize(), 5u);
    EXPECT_GE(events.mStreamBanks.GetSize(), 1u);

    const auto expectHeard = [&](const BFString& name) {
        SCOPED_TRACE(name);
        float loudest = 0;
        for (const float value : TestSound::Listen(6)) {
            loudest = std::max(loudest, std::abs(value));
        }
        EXPECT_GT(loudest, 0.01f);
        EXPECT_LT(loudest, 1);
        manager.GetDevice()->Stop(snd::kAllChannels);
    };
    for (const SoundBank& bank : events.mBanks) {
        if (bank.mName != "Shell") { // loaded from the start
            manager.LoadBank(bank.mName, false, false);
        }
        for (const SoundEvent& event : bank.mEvents) {
            manager.PlaySound(event.mID);
            expectHeard(event.mName);
        }
    }
    for (const SoundEvent& event : events.mStreamBanks[0].mEvents) {
        manager.PlayMusic(event.mName, 0);
        expectHeard(event.mName);
    }
    EXPECT_EQ(TestLog::Take(), "");
}

} // namespace
