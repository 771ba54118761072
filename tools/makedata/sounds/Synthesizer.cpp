#include "tools/makedata/sounds/Synthesizer.h"

#include "tools/makedata/Names.h"
#include "tools/makedata/sounds/Filter.h"

#include <numbers>

namespace {

constexpr float kSilence = 0.001f; // remaining level after the decay

template <class Visit> void ForEachWord(std::string_view text, Visit visit)
{
    while (true) {
        text.remove_prefix(std::min(text.find_first_not_of(" \t\r\n"), text.size()));
        if (text.empty()) {
            return;
        }
        const std::string_view word = text.substr(0, text.find_first_of(" \t\r\n"));
        visit(word);
        text.remove_prefix(word.size());
    }
}

class Wander { // slow noise from -1 to 1 that loops
public:
    Wander(int seed, float length) : mKnots(std::size_t(std::max(length * 1.5f, 2.0f)))
    {
        Chance chance(seed);
        std::ranges::generate(mKnots, [&] { return chance(-1, 1); });
        mStep = length / float(mKnots.size());
    }
    float operator()(float time) const
    {
        const float at = time / mStep, part = at - std::floor(at);
        const float from = mKnots[std::size_t(at) % mKnots.size()];
        const float to = mKnots[(std::size_t(at) + 1) % mKnots.size()];
        return from + (to - from) * part * part * (3 - 2 * part);
    }

private:
    std::vector<float> mKnots;
    float mStep;
};

class Painter { // mixes notes into a buffer that may loop
public:
    Painter(std::size_t frames, int rate, int channels, bool loop)
        : mRate(float(rate)), mChannels(std::size_t(channels)), mFrames(frames), mLoop(loop),
          mBlock(frames * mChannels)
    {
    }

    void AddLayer(const SoundLayer& layer, float start, float pitch, float hold, float gain, int seed)
    {
        if (layer.mGrains > 0) {
            Chance chance(seed);
            for (int grain = 0; grain < int(layer.mGrains * hold); ++grain) {
                const float at = chance(0, hold);
                const float fade = mLoop ? 1 : 1 - at / hold;
                AddBody(layer, start + at, pitch * std::exp2(chance(-0.6f, 0.6f)), 0,
                        gain * fade * chance(0.2f, 1), seed + grain + 1);
            }
        } else {
            AddBody(layer, start, pitch, hold, gain, seed);
        }
    }

    // Each echo swaps the stereo channels. A loop needs a second round to include the echoes of the first.
    void AddEcho(float level, float seconds)
    {
        const std::size_t delay = std::size_t(seconds * mRate);
        if (level <= 0 || delay == 0) {
            return;
        }
        std::vector<float> line(delay * mChannels), heard;
        for (std::size_t round = 0; round < (mLoop ? 2u : 1u); ++round) {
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

    std::vector<std::int16_t> GetSamples(float drive) const
    {
        std::vector<std::int16_t> samples;
        std::ranges::transform(mBlock, std::back_inserter(samples), [drive](float value) {
            return ToSample(drive > 0 ? 0.95f * std::tanh(drive * value) : value);
        });
        return samples;
    }

private:
    // A struck body sounds several pitches at once. The higher ones are fainter and die sooner.
    void AddBody(const SoundLayer& layer, float start, float pitch, float hold, float gain, int seed)
    {
        AddNote(layer, start, pitch, hold, layer.mDecay, gain, seed);
        ForEachWord(layer.mPartials, [&](std::string_view word) {
            const float ratio = std::max(ParseFloat(word), 0.1f);
            AddNote(layer, start, pitch * ratio, hold, layer.mDecay / std::sqrt(ratio),
                    gain * std::pow(ratio, -0.35f), seed);
        });
    }

    void AddNote(const SoundLayer& layer, float start, float pitch, float hold, float decay, float gain,
                 int seed)
    {
        const bool isNoise = layer.mWave == SoundLayer::Wave::Noise;
        const bool isBand = isNoise && layer.mWidth > 0;
        const float length = layer.mAttack + hold + decay;
        const float end = layer.mPitchEnd > 0 ? pitch * layer.mPitchEnd / layer.mPitch : pitch;
        const Wander wander(seed, mLoop ? float(mFrames) / mRate : length);
        for (std::size_t channel = 0; channel < mChannels; ++channel) {
            const float side = mChannels == 1 ? 0 : float(channel) - 0.5f;
            Chance random(seed + int(channel));
            BandFilter band(mRate, layer.mWidth);
            PassFilter low(mRate, layer.mLowPass), high(mRate, layer.mHighPass);
            float phase = 0;
            const auto first = std::size_t(start * mRate);
            for (std::size_t i = 0; i < std::size_t(length * mRate) && (mLoop || first + i < mFrames); ++i) {
                const float time = float(i) / mRate;
                const float stray = layer.mWander > 0 ? layer.mWander * wander(time) : 0;
                const float now = (pitch + (end - pitch) * time / length) * std::exp2(stray);
                phase += (now + side * layer.mDetune) / mRate;
                phase -= std::floor(phase);
                float value = isNoise ? random(-1, 1) : GetWave(layer.mWave, phase);
                value = isBand ? band(value, now) : value;
                value = layer.mLowPass > 0 ? low(value).low : value;
                value = layer.mHighPass > 0 ? high(value).high : value;
                mBlock[(first + i) % mFrames * mChannels + channel] +=
                    gain * layer.mLevel * (1 + stray) * GetEnvelope(layer, hold, decay, time) * value;
            }
        }
    }

    static float GetWave(SoundLayer::Wave wave, float phase)
    {
        return wave == SoundLayer::Wave::Triangle ? 1 - 4 * std::abs(phase - 0.5f)
                                                  : std::sin(2 * std::numbers::pi_v<float> * phase);
    }

    static float GetEnvelope(const SoundLayer& layer, float hold, float decay, float time)
    {
        if (time < layer.mAttack) {
            return time / layer.mAttack;
        }
        const float fall = std::max(time - layer.mAttack - hold, 0.0f) / decay;
        return std::pow(kSilence, fall) - kSilence * fall; // ends at exactly 0
    }

    float mRate;
    std::size_t mChannels;
    std::size_t mFrames;
    bool mLoop;
    std::vector<float> mBlock;
};

float GetNotePitch(std::string_view name) // "A4" is 440 Hz; 0 for a pause
{
    static constexpr std::string_view kNames = "C D EF G A B"; // the index is the semitone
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
    ForEachWord(layer.mNotes, [&](std::string_view note) {
        const std::size_t colon = std::min(note.find(':'), note.size() - 1);
        const float length = beat * ParseFloat(note.substr(colon + 1));
        if (const float pitch = GetNotePitch(note.substr(0, colon)); pitch > 0) {
            painter.AddLayer(layer, time, pitch, std::max(length * layer.mHold - layer.mAttack, 0.0f), 1, 1);
        }
        time += length;
    });
}

} // namespace

constinit const Form<SoundLayer> SoundLayer::kForm = {
    .fields{
        {"wave", Into<&SoundLayer::mWave>},
        {"pitch", Into<&SoundLayer::mPitch>},
        {"pitchEnd", Into<&SoundLayer::mPitchEnd>},
        {"width", Into<&SoundLayer::mWidth>},
        {"detune", Into<&SoundLayer::mDetune>},
        {"lowPass", Into<&SoundLayer::mLowPass>},
        {"highPass", Into<&SoundLayer::mHighPass>},
        {"level", Into<&SoundLayer::mLevel>},
        {"attack", Into<&SoundLayer::mAttack>},
        {"hold", Into<&SoundLayer::mHold>},
        {"decay", Into<&SoundLayer::mDecay>},
        {"at", Into<&SoundLayer::mStart>},
        {"grains", Into<&SoundLayer::mGrains>},
        {"wander", Into<&SoundLayer::mWander>},
        {"partials", Into<&SoundLayer::mPartials>},
        {"notes", Into<&SoundLayer::mNotes>},
    },
    .unknown = kUnknownNames,
};

constinit const Form<SoundRecipe> SoundRecipe::kForm = {
    .fields{
        {"length", Into<&SoundRecipe::mLength>},
        {"beats", Into<&SoundRecipe::mBeats>},
        {"beat", Into<&SoundRecipe::mBeat>},
        {"echo", Into<&SoundRecipe::mEcho>},
        {"echoBeats", Into<&SoundRecipe::mEchoBeats>},
        {"loop", Into<&SoundRecipe::mLoop>},
        {"repeat", Into<&SoundRecipe::mRepeat>},
        {"every", Into<&SoundRecipe::mEvery>},
        {"drive", Into<&SoundRecipe::mDrive>},
        {"takes", Into<&SoundRecipe::mTakes>},
        {"vary", Into<&SoundRecipe::mVary>},
        {"rate", Into<&SoundRecipe::mRate>},
        {"say", Into<&SoundRecipe::mSay>},
        {"voice", Into<&SoundRecipe::mVoice>},
    },
};

std::vector<std::int16_t> Synthesize(const SoundRecipe& recipe, int rate, int channels, int take)
{
    Chance chance(take);
    const auto vary = [&](float value) { // the first take doesn't vary
        return take == 0 ? value : value * std::exp2(chance(-recipe.mVary, recipe.mVary));
    };
    const float length = recipe.mLength + recipe.mBeats * recipe.mBeat;
    Painter painter(std::max<std::size_t>(std::size_t(length * float(rate)), 1), rate, channels,
                    recipe.mLoop);
    int seed = 1000 * take + 1;
    for (int round = 0; round < recipe.mRepeat; ++round) {
        const float start = float(round) * recipe.mEvery;
        for (const SoundLayer& layer : recipe.mLayers) {
            if (layer.mNotes.IsEmpty()) {
                painter.AddLayer(layer, start + vary(layer.mStart), vary(layer.mPitch), layer.mHold, vary(1),
                                 seed);
            } else {
                AddTune(painter, layer, recipe.mBeat);
            }
            seed += 100;
        }
    }
    painter.AddEcho(recipe.mEcho, recipe.mEchoBeats * recipe.mBeat);
    return painter.GetSamples(recipe.mDrive);
}
