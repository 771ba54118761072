#include "common/code/core/BFXMLDocument.h"
#include "platform/sound/BankWriter.h"
#include "tools/makedata/Parts.h"
#include "tools/makedata/Synthesizer.h"

namespace {

struct SoundBankSource : DataRecord<SoundBankSource> {
    static const Form<SoundBankSource> kForm;

    BFString mFile;
    std::int32_t mRate = 44100;
    bool mStereo = false;
};
constinit const Form<SoundBankSource> SoundBankSource::kForm = {
    .fields{
        {"file", Into<&SoundBankSource::mFile>},
        {"rate", Into<&SoundBankSource::mRate>},
        {"stereo", Into<&SoundBankSource::mStereo>},
    },
};

std::string MakeSound(const BFXMLTag& tag, const SoundBankSource& bank)
{
    SoundRecipe recipe;
    recipe.ParseXML(tag);
    for (const BFXMLTag& child : tag.Children()) {
        recipe.mLayers.emplace_back().ParseXML(child);
    }
    const int channels = bank.mStereo ? 2 : 1;
    return snd::MakeWav(Synthesize(recipe, bank.mRate, channels), channels, bank.mRate);
}

} // namespace

bool MakeSounds(const DataFolders& folders)
{
    BFXMLDocument document;
    const BFXMLTag* const sounds = ParseSource(folders.from / "sample-src/sounds.xml", "Sounds", document);
    if (!sounds) {
        return false;
    }
    for (const BFXMLTag& tag : sounds->Children()) {
        SoundBankSource bank;
        bank.ParseXML(tag);
        std::vector<std::string> members;
        for (const BFXMLTag& sound : tag.Children()) {
            members.push_back(MakeSound(sound, bank));
        }
        if (!WriteDataFile(folders.to / "audio" / bank.mFile.GetText(), snd::MakeArchive(members))) {
            return false;
        }
    }
    return true;
}
