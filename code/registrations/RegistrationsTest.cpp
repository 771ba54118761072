#include "common/code/core/BFConsole.h"

#include <algorithm>
#include <gtest/gtest.h>
#include <span>

namespace {

// All console variables, with their initial values.
constexpr struct {
    const char *name, *type, *value;
} kVariables[] = {
    {"corpseReactionDelay_Corvale", "float", "1.0000"},
    {"corpseReactionDelay_Terrorist", "float", "1.0000"},
    {"corpseReactionDelay_Mercenary", "float", "1.0000"},
    {"corpseReactionDelay_Mob", "float", "1.0000"},
    {"corpseReactionDelay_Neutral", "float", "1.0000"},
    {"corpseReportDelay_Corvale", "float", "1.0000"},
    {"corpseReportDelay_Terrorist", "float", "3.0000"},
    {"corpseReportDelay_Mercenary", "float", "5.0000"},
    {"corpseReportDelay_Mob", "float", "10.0000"},
    {"corpseReportDelay_Neutral", "float", "20.0000"},
    {"smokeBlockScale", "float", "0.0300"},
    {"intScalerVel", "float", "0.4000"},
    {"testscale", "float", "1.0000"},
    {"uScrollRate", "float", "0.0000"},
    {"vScrollRate", "float", "0.0750"},
    {"heatTile", "float", "2.0000"},
    {"vHeatScale", "float", "1.0000"},
    {"heatScale", "float", "0.0050"},
    {"alphaMod", "float", "0.0000"},
    {"remapOverride", "bool", "false"},
    {"remapRow1", "int", "0"},
    {"remapRow2", "int", "0"},
    {"remapBlendAmt", "float", "0.0000"},
    {"remapScale", "float", "1.0000"},
    {"remapBias", "float", "0.0000"},
    {"remapDesat", "float", "0.0000"},
    {"bloomRow1", "int", "7"},
    {"bloomRow2", "int", "0"},
    {"bloomBlendAmt", "float", "0.0000"},
    {"bloomScale", "float", "1.0000"},
    {"bloomBias", "float", "0.0000"},
    {"bloomDesat", "float", "0.0000"},
    {"remapCombineBlendAmt", "float", "0.0000"},
    {"remapCombineAddAmt", "float", "1.0000"},
    {"bloomKernelType", "int", "1"},
    {"bloomPasses", "int", "8"},
    {"bloomModifier", "float", "0.3400"},
    {"renderBloom", "bool", "false"},
    {"renderColorRemap", "bool", "false"},
    {"remapViewport", "BFVector4", ""},
    {"gammaOverride", "bool", "false"},
    {"gammaBias", "float", "0.8000"},
    {"gammaDarkClamp", "float", "0.3000"},
    {"gammaLightClamp", "float", "0.4000"},
    {"debugGamma", "bool", "false"},
    {"shadowMapLightScale", "float", "0.8000"},
    {"showShadowMap", "bool", "false"},
    {"showPlayerTracers", "bool", "false"},
    {"CorvaleReconSoundMod", "float", "0.5000"},
    {"CorvaleReconSightMod", "float", "0.7000"},
    {"shadowMapBias", "float", "0.0100"},
    {"shadowMapSlopeBias", "float", "0.0000"},
    {"shadowMapLevelMediumDim", "float", "1.2000"},
    {"shadowMapLevelLowDim", "float", "0.5000"},
    {"parallaxBias", "float", "0.1200"},
    {"oceanOverride", "bool", "false"},
    {"oceanTransU", "float", "0.0000"},
    {"oceanTransV", "float", "0.0000"},
    {"oceanFresnelBias", "float", "0.1000"},
    {"oceanFresnelExponent", "float", "4.0000"},
    {"oceanWaveAmp", "float", "0.4500"},
    {"oceanWaveFreq", "float", "0.2160"},
    {"oceanWaveDirection", "float", "0.0000"},
    {"oceanBumpScale", "float", "0.2000"},
    {"oceanEnvOpacity", "float", "0.5400"},
    {"oceanDeepWaterColor", "int", "-16777170"},
    {"oceanShallowWaterColor", "int", "-16156303"},
};

constexpr const char* kCommands[] = {"Rem",
                                     "Echo",
                                     "Help",
                                     "Exec",
                                     "Alias",
                                     "Listvars",
                                     "Listcmds",
                                     "Listtypes",
                                     "toggleSpotlightChase",
                                     "toggleLOSNudge",
                                     "exagerrateDangerAreas",
                                     "suicidesp",
                                     "water1",
                                     "god",
                                     "JournalRecordStart",
                                     "JournalRecordStop",
                                     "JournalPlayStart",
                                     "JournalPlayStop",
                                     "screenshot",
                                     "counters",
                                     "timers",
                                     "flushtexture",
                                     "dynamicgamma",
                                     "saveluminance",
                                     "boom",
                                     "spewprop",
                                     "spewpropai",
                                     "spewproppath",
                                     "spewobs",
                                     "play_voice_cue",
                                     "togglebreathing",
                                     "oceanShader1_1",
                                     "oceanShader2_0"};
constexpr const char* kMatchCommands[] = {"suicide", "rcon"};

// Ignores those registered by other tests.
std::ptrdiff_t CountOwn(const auto& records)
{
    return std::ranges::count_if(records, [](const auto& entry) {
        return !std::string_view(entry.second->mName).starts_with("Test");
    });
}

class Registrations : public testing::Test {
protected:
    Registrations() { mConsole.Initialize(); }
    ~Registrations() override { mConsole.Shutdown(); }

    BFConsole& mConsole = BFConsole::Get();
};

TEST_F(Registrations, HoldEveryVariableWithItsTypeAndValue)
{
    for (const auto& c : kVariables) {
        const auto found = mConsole.GetVariables().find(BFConsole::Lower(c.name));
        ASSERT_NE(found, mConsole.GetVariables().end()) << c.name;
        EXPECT_STREQ(found->second->mTypeName, c.type) << c.name;
        EXPECT_EQ(found->second->mAccessValue, 0) << c.name;
        if (mConsole.FindType(c.type)) {
            mConsole.Execute(false, "%s", c.name);
            EXPECT_STREQ(mConsole.GetLine(0), (std::string(" ") + c.name + " = " + c.value).c_str());
        }
    }
    EXPECT_EQ(CountOwn(mConsole.GetVariables()), std::ssize(kVariables));
}

TEST_F(Registrations, MatchCommandsHaveTheirOwnAccessLevel)
{
    const auto check = [this](std::span<const char* const> names, int level) {
        for (const char* name : names) {
            const auto found = mConsole.GetCommands().find(BFConsole::Lower(name));
            ASSERT_NE(found, mConsole.GetCommands().end()) << name;
            EXPECT_EQ(found->second->mAccessValue, level) << name;
        }
    };
    check(kCommands, 0);
    check(kMatchCommands, 1);
    EXPECT_EQ(CountOwn(mConsole.GetCommands()), std::ssize(kCommands) + std::ssize(kMatchCommands));
}

} // namespace
