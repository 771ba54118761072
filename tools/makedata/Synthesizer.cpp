#include "tools/makedata/Synthesizer.h"

#include "common/code/core/BFRandom.h"

#include <numbers>

namespace {

constexpr float kSilence = 0.001f; // what is left of a sound after its decay

class Painter { // mixes notes into a block that may be a loop
public:
    Painter(std::size_t frames, int rate, int channels, bool loop)
        : mRate(float(rate)), mChannels(std::size_t(channels)), mFrames(frames), mLoop(loop),
          mBlock(frames * mChannels)
    {
    }

    void AddNote(const SoundLayer& layer, float start, float pitch, float hold)
    {
        const float length = layer.mAttack + hold + layer.mDecay;
        for (std::size_t channel = 0; channel < mChannels; ++channel) {
            const float side = mChannels == 1 ? 0 : float(channel) - 0.5f;
            BFRandom random;
            random.Seed(std::uint32_t(channel + 1));
            float phase = 0;
            float smooth[2] = {}; // two filters in a row fall off steeply
            const float open = GetOpening(layer.mLowPass);
            const float end = layer.mPitchEnd > 0 ? pitch * layer.mPitchEnd / layer.mPitch : pitch;
            const auto first = std::size_t(start * mRate);
            for (std::size_t i = 0; i < std::size_t(length * mRate) && (mLoop || first + i < mFrames); ++i) {
                const float time = float(i) / mRate;
                phase += (pitch + (end - pitch) * time / length + side * layer.mDetune) / mRate;
                phase -= std::floor(phase);
                smooth[0] += open * (GetWave(layer.mWave, phase, random) - smooth[0]);
                smooth[1] += open * (smooth[0] - smooth[1]);
                const float level = layer.mLevel * GetEnvelope(layer, hold, time);
                mBlock[(first + i) % mFrames * mChannels + channel] += level * smooth[1];
            }
        }
    }

    // Each echo changes the ear. The second round of a loop hears the echoes of the first.
    void AddEcho(float level, float seconds)
    {
        const std::size_t delay = std::size_t(seconds * mRate);
        if (level <= 0 || delay == 0) {
            return;
        }
        std::vector<float> line(delay * mChannels), heard;
        for (int round = 0; round < (mLoop ? 2 : 1); ++round) {
            heard = mBlock;
            for (std::size_t frame = 0; frame < mFrames; ++frame) {
                float* const passed = &line[(round * mFrames + frame) % delay * mChannels];
                float* const now = &heard[frame * mChannels];
                for (std::size_t channel = 0; channel < mChannels; ++channel) {
                    now[channel] += level * passed[mChannels - 1 - channel];
                }
                std::copy_n(now, mChannels, passed);
            }
        }
        mBlock = std::move(heard);
    }

    std::vector<std::int16_t> GetSamples() const
    {
        std::vector<std::int16_t> samples;
        std::ranges::transform(mBlock, std::back_inserter(samples), [](float value) {
            return std::int16_t(std::lround(32767 * std::clamp(value, -1.0f, 1.0f)));
        });
        return samples;
    }

private:
    static float GetWave(SoundLayer::Wave wave, float phase, BFRandom& random)
    {
        switch (wave) {
        case SoundLayer::Wave::Triangle:
            return 1 - 4 * std::abs(phase - 0.5f);
        case SoundLayer::Wave::Noise:
            return 2 * random.GetFloat() - 1;
        default:
            return std::sin(2 * std::numbers::pi_v<float> * phase);
        }
    }

    static float GetEnvelope(const SoundLayer& layer, float hold, float time)
    {
        if (time < layer.mAttack) {
            return time / layer.mAttack;
        }
        const float fall = std::max(time - layer.mAttack - hold, 0.0f) / layer.mDecay;
        return std::pow(kSilence, fall) - kSilence * fall; // ends at nothing
    }

    float GetOpening(float lowPass) const
    {
        return lowPass > 0 ? 1 - std::exp(-2 * std::numbers::pi_v<float> * lowPass / mRate) : 1;
    }

    float mRate;
    std::size_t mChannels;
    std::size_t mFrames;
    bool mLoop;
    std::vector<float> mBlock;
};

float GetNotePitch(std::string_view name) // "A4" is 440 Hz; 0 for a pause
{
    static constexpr std::string_view kNames = "C D EF G A B"; // by semitones
    const std::size_t step = kNames.find(name.substr(0, 1));
    if (name.size() < 2 || step == std::string_view::npos) {
        return 0;
    }
    const int semitone =
        int(step) + (name[1] == '#' ? 1 : 0) + 12 * int(ParseInt(name.substr(name.size() - 1)));
    return 440 * std::exp2(float(semitone - 57) / 12);
}

void AddTune(Painter& painter, const SoundLayer& layer, float beat)
{
    float time = layer.mStart;
    std::string_view notes = layer.mNotes;
    while (!notes.empty()) {
        const std::string_view note = notes.substr(0, notes.find_first_of(" \t\r\n"));
        notes.remove_prefix(std::min(note.size() + 1, notes.size()));
        const std::size_t colon = note.find(':');
        if (colon == std::string_view::npos) {
            continue; // between two blanks
        }
        const float length = beat * ParseFloat(note.substr(colon + 1));
        if (const float pitch = GetNotePitch(note.substr(0, colon)); pitch > 0) {
            painter.AddNote(layer, time, pitch, std::max(length * layer.mHold - layer.mAttack, 0.0f));
        }
        time += length;
    }
}

} // namespace

constinit const Form<SoundLayer> SoundLayer::kForm = {
    .fields{
        {"wave", Into<&SoundLayer::mWave>},
        {"pitch", Into<&SoundLayer::mPitch>},
        {"pitchEnd", Into<&SoundLayer::mPitchEnd>},
        {"detune", Into<&SoundLayer::mDetune>},
        {"lowPass", Into<&SoundLayer::mLowPass>},
        {"level", Into<&SoundLayer::mLevel>},
        {"attack", Into<&SoundLayer::mAttack>},
        {"hold", Into<&SoundLayer::mHold>},
        {"decay", Into<&SoundLayer::mDecay>},
        {"at", Into<&SoundLayer::mStart>},
        {"notes", Into<&SoundLayer::mNotes>},
    },
    .unknown{"SoundLayer::ParseXML", "Unknown attribute of a layer: "},
};

constinit const Form<SoundRecipe> SoundRecipe::kForm = {
    .fields{
        {"length", Into<&SoundRecipe::mLength>},
        {"beats", Into<&SoundRecipe::mBeats>},
        {"beat", Into<&SoundRecipe::mBeat>},
        {"echo", Into<&SoundRecipe::mEcho>},
        {"echoBeats", Into<&SoundRecipe::mEchoBeats>},
        {"loop", Into<&SoundRecipe::mLoop>},
    },
};

std::vector<std::int16_t> Synthesize(const SoundRecipe& recipe, int rate, int channels)
{
    const float length = recipe.mLength + recipe.mBeats * recipe.mBeat;
    Painter painter(std::max<std::size_t>(std::size_t(length * float(rate)), 1), rate, channels,
                    recipe.mLoop);
    for (const SoundLayer& layer : recipe.mLayers) {
        if (layer.mNotes.IsEmpty()) {
            painter.AddNote(layer, layer.mStart, layer.mPitch, layer.mHold);
        } else {
            AddTune(painter, layer, recipe.mBeat);
        }
    }
    painter.AddEcho(recipe.mEcho, recipe.mEchoBeats * recipe.mBeat);
    return painter.GetSamples();
}
