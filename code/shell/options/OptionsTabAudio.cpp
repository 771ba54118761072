/*
 * Shows the audio options, adapted to the sound card, and passes them to the sound manager. Setup
 * recognizes two cards by name, and Refresh then enables controls, shows the stored options and
 * overrides those the card rules out. LinkBoxes makes the surround box follow the 3-D box after
 * each message and before values are stored. Restoring defaults and detection write straight into
 * the options and call Refresh to bring the controls in line.
 */
#include "code/shell/options/OptionsTabAudio.h"

#include "code/shell/ShellHelpers.h"
#include "common/code/framework/BFBaseOptions.h"
#include "common/code/sound/SndMgr.h"
#include "common/code/ui/BFDropDown.h"
#include "common/code/ui/BFStrMgr.h"
#include "platform/sound/DirectOutput.h"
#include "platform/sound/SoundDevice.h"

namespace {

enum Child : std::uint32_t {
    k3DSound = 1,
    kSurroundEffects,
    kMasterVolume = 4,
    kSfxVolume = 6,
    kMusicVolume = 8,
    kRadioVolume = 10,
    kQuality = 12,
    kSpeakers = 14,
    kDetectButton,
    kDefaultsButton
};

int GetSpeakerMode(int speakers) // converts the sound system's numbering
{
    switch (speakers) {
    case 1: // headphones
        return 0;
    case 2: // mono
        return 1;
    case 3: // quad, and surround
    case 5:
    case 6:
    case 7:
        return 3;
    default:
        return 2;
    }
}

} // namespace

void OptionsTabAudio::ResetImageSize()
{
    struct Item {
        std::uint32_t text, key;
    };
    OptionsTab::ResetImageSize();
    // Keys are the stored values and may differ from row numbers: the second speaker row has key
    // 2. Row 1 stays selected until the options are shown.
    const auto fill = [this](std::uint32_t child, std::initializer_list<Item> items) {
        if (auto* const list = dynamic_cast<BFDropDown*>(GetChild(child))) {
            std::size_t row = 0;
            for (const Item& item : items) {
                list->SetItemById(row++, item.text, item.key);
            }
            list->Select(1);
        }
    };
    fill(kQuality, {{TextId(103, 81), 0}, {TextId(103, 83), 1}});
    fill(kSpeakers, {{TextId(111, 54), 0}, {TextId(111, 55), 2}, {TextId(111, 56), 3}});
}

std::vector<OptionsTab::Link> OptionsTabAudio::GetLinks(BFBaseOptions& options) const
{
    BFAudioOptions& audio = options.mAudio;
    return {{kSurroundEffects, &audio.mEaxEnabled}, {kMasterVolume, &audio.mMasterVolume},
            {kSfxVolume, &audio.mSfxVolume},        {kMusicVolume, &audio.mMusicVolume},
            {kRadioVolume, &audio.mRadioVolume},    {kQuality, &audio.mSoundQuality},
            {kSpeakers, &audio.mSpeakerMode}};
}

void OptionsTabAudio::Setup()
{
    const std::string card = snd::Device::GetName();
    mIsExtigy = card.find("Extigy") != std::string::npos;
    // At most one flag is set, as the first name found rules out the second.
    mIsSBLive = !mIsExtigy && card.find("SB Live! Series") != std::string::npos;
    Refresh();
}

void OptionsTabAudio::Refresh()
{
    const bool hasHardware = !mIsExtigy && !mIsSBLive;
    for (const Child box : {k3DSound, kSurroundEffects}) {
        GetChild(box)->SetEnabled(hasHardware);
    }
    GetChild(kQuality)->SetEnabled(!mIsSBLive);
    ShowOptions(GetOptions());
    // mDisable3DHW has the opposite sense of its box, so it has no link and is converted here and
    // in Apply.
    SetTicked(*GetChild(k3DSound), hasHardware && !GetOptions().mAudio.mDisable3DHW);
    if (!hasHardware) {
        // This and the quality below come after ShowOptions, which would otherwise show the stored
        // values again.
        SetTicked(*GetChild(kSurroundEffects), false);
    }
    if (auto* const quality = dynamic_cast<BFDropDown*>(GetChild(kQuality)); quality && mIsSBLive) {
        quality->SelectByKey(0);
    }
    LinkBoxes();
}

void OptionsTabAudio::LinkBoxes()
{
    BFComponent& effects = *GetChild(kSurroundEffects);
    const bool has3DSound = IsTicked(*GetChild(k3DSound));
    // Runs after each message, so the box is touched only when its state has to change.
    if (has3DSound != effects.IsEnabled()) {
        effects.SetEnabled(has3DSound);
    }
    if (!has3DSound) {
        SetTicked(effects, false);
        // Cleared in the options too, so the stored value agrees with the box without waiting for
        // Apply.
        GetOptions().mAudio.mEaxEnabled = false;
    }
}

void OptionsTabAudio::Apply()
{
    // Has to come first, so that the base class stores the surround box in its corrected state.
    LinkBoxes();
    OptionsTab::Apply();
    GetOptions().mAudio.mDisable3DHW = !IsTicked(*GetChild(k3DSound));
    if (SndMgr* const sound = SndMgr::Get()) {
        sound->ApplyAudioOptions();
    }
}

void OptionsTabAudio::RestoreDefaults()
{
    BFBaseOptions defaults;
    BFAudioOptions& audio = GetOptions().mAudio;
    const std::vector<Link> from = GetLinks(defaults), to = GetLinks(GetOptions());
    for (std::size_t i = 0; i < to.size(); ++i) {
        // Both lists come from GetLinks, so entry i has the same option and pointer type in each,
        // and std::get can't throw.
        std::visit([&](auto* option) { *option = *std::get<decltype(option)>(from[i].option); },
                   to[i].option);
    }
    audio.mDisable3DHW = defaults.mAudio.mDisable3DHW;
    Refresh();
}

void OptionsTabAudio::AutoDetect()
{
    SndMgr* const sound = SndMgr::Get();
    const snd::DirectOutput* const output = sound ? sound->GetDirectsoundObject() : nullptr;
    if (!output) {
        return;
    }
    const bool hasHardware = sound->SupportsHardware() && !mIsSBLive;
    BFAudioOptions& audio = GetOptions().mAudio;
    audio.mSpeakerMode = GetSpeakerMode(output->GetSpeakers());
    audio.mSoundQuality = hasHardware;
    // With mIsExtigy and hardware support, for example, quality becomes 1 while 3-D sound and the
    // effects are turned off.
    audio.mDisable3DHW = !hasHardware || mIsExtigy;
    audio.mEaxEnabled = !audio.mDisable3DHW;
    Refresh();
    sound->ApplyAudioOptions();
}

void OptionsTabAudio::OnButton(const BFComponent& clicked)
{
    EnableApply();
    if (clicked.GetId() == kDetectButton) {
        AutoDetect();
    } else if (clicked.GetId() == kDefaultsButton) {
        RestoreDefaults();
    }
}

void OptionsTabAudio::OnChange(std::uint32_t child)
{
    // Only the volume sliders go on; the lists with numbers 12 and 14 wait for Apply.
    if (child < kMasterVolume || child > kRadioVolume) {
        return;
    }
    constexpr float kLoudest = 255, kSteps = 10;
    if (SndMgr* const sound = SndMgr::Get()) {
        // The slider counts in tenths: 5 gives 5 / 10 * 255 = 127.5, cut to 127.
        sound->PlayInterfaceSound(0, true, int(float(GetChild(child)->GetUserValue()) / kSteps * kLoudest));
    }
    Apply();
}

bool OptionsTabAudio::HandleMessage(const BFGameMessage& message)
{
    const bool isHandled = OptionsTab::HandleMessage(message);
    LinkBoxes();
    return isHandled;
}
