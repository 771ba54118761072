#include "code/sound/Speakers.h"

#include "code/simulation/human/SimHuman.h"
#include "code/simulation/motion/HumanMotionControlMixer.h"
#include "common/code/core/BFErrorRecord.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/framework/BFGameObjectMgr.h"
#include "common/code/sound/SndMgr.h"

namespace {

void PlayLipSync(const SimHuman& human, const SoundEvent& line)
{
    if (!line.mVariation) {
        BFErrorRecord("SpeechMgr::TriggerLipSync") << "mCurrentResource is NULL for " << line.mName << '\n';
        return;
    }
    std::vector<BFMorphManager::Viseme> visemes;
    const auto& bytes = line.mVariation->mLipSync;
    for (std::uint16_t i = 0; i + 1 < bytes.GetSize(); i = std::uint16_t(i + 2)) {
        visemes.push_back({bytes[i], bytes[std::uint16_t(i + 1)]});
    }
    if (human.mMixer && !visemes.empty()) {
        human.mMixer->GetFace().PlayLipSync(visemes, BFClockMgr::Get()->GetTime(), 1);
    }
}

std::optional<BFVector3> FindSpeaker(std::int32_t speaker)
{
    const auto* const human = BFGameObjectMgr::Find<SimHuman>(speaker);
    return human && !human->IsDead() && human->IsInWorld() ? std::optional(human->GetViewPoint())
                                                           : std::nullopt;
}

void TellSpeaker(std::int32_t speaker, const SoundEvent* line)
{
    if (auto* const human = BFGameObjectMgr::Find<SimHuman>(speaker)) {
        human->SetSpeaking(line);
        if (line) {
            PlayLipSync(*human, *line);
        }
    }
}

} // namespace

void ConnectSpeakers(SndMgr& sounds)
{
    sounds.SetSpeakers({FindSpeaker, TellSpeaker});
}
