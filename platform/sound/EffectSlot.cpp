/*
 * Translates reverb settings and losses, given in hundredths of a decibel, into OpenAL effects and
 * filters. A slot owns one effect object and one mixer slot; SetReverb fills the effect and
 * Activate loads it into the slot. Connect is separate: it sets a source's direct path and its
 * single send, and has to be called again when the losses change.
 */
#include "platform/sound/EffectSlot.h"

#include <algorithm>
#include <cmath>

namespace snd {

namespace {

float GetGain(float level) // level: hundredths of a decibel
{
    // This is an amplitude gain, 20 decibels for a factor of ten: 0 gives 1, -600 about 0.5 and
    // -2000 gives 0.1.
    return std::pow(10.0f, level / 2000);
}

ALuint CreateFilter(float level, float levelHF)
{
    ALuint filter = 0;
    alGenFilters(1, &filter);
    alFilteri(filter, AL_FILTER_TYPE, AL_FILTER_LOWPASS);
    alFilterf(filter, AL_LOWPASS_GAIN, std::min(GetGain(level), 1.0f));
    // OpenAL multiplies the high-frequency gain by the overall gain, so only the difference of the
    // levels goes here. Gains above 1 are out of range for a filter, hence the limits.
    alFilterf(filter, AL_LOWPASS_GAINHF, std::min(GetGain(levelHF - level), 1.0f));
    return filter;
}

} // namespace

EffectSlot::EffectSlot(ALenum type)
{
    alGenEffects(1, &mEffect);
    alEffecti(mEffect, AL_EFFECT_TYPE, type);
    alGenAuxiliaryEffectSlots(1, &mSlot);
}

EffectSlot::~EffectSlot()
{
    // OpenAL refuses to delete a slot while a source still sends to it, so sources must be gone or
    // disconnected by now.
    alDeleteAuxiliaryEffectSlots(1, &mSlot);
    alDeleteEffects(1, &mEffect);
}

// Density is the cube of the size over 16: size 2 gives 0.5, and size 16 would give 256 but is
// held to 1.
bool EffectSlot::SetReverb(const Reverb& r)
{
    // OpenAL ignores values out of range and keeps the old ones, so all are clamped.
    const struct {
        ALenum field;
        float value, lowest, highest;
    } rows[] = {
        {AL_EAXREVERB_DENSITY, r.size * r.size * r.size / 16, 0, 1},
        {AL_EAXREVERB_DIFFUSION, r.diffusion, 0, 1},
        {AL_EAXREVERB_GAIN, GetGain(float(r.room)), 0, 1},
        {AL_EAXREVERB_GAINHF, GetGain(float(r.roomHF)), 0, 1},
        {AL_EAXREVERB_GAINLF, GetGain(float(r.roomLF)), 0, 1},
        {AL_EAXREVERB_DECAY_TIME, r.decay, 0.1f, 20},
        {AL_EAXREVERB_DECAY_HFRATIO, r.decayHFRatio, 0.1f, 2},
        {AL_EAXREVERB_DECAY_LFRATIO, r.decayLFRatio, 0.1f, 2},
        {AL_EAXREVERB_REFLECTIONS_GAIN, GetGain(float(r.reflections)), 0, 3.16f},
        {AL_EAXREVERB_REFLECTIONS_DELAY, r.reflectionsDelay, 0, 0.3f},
        {AL_EAXREVERB_LATE_REVERB_GAIN, GetGain(float(r.reverb)), 0, 10},
        {AL_EAXREVERB_LATE_REVERB_DELAY, r.reverbDelay, 0, 0.1f},
        {AL_EAXREVERB_ECHO_TIME, r.echoTime, 0.075f, 0.25f},
        {AL_EAXREVERB_ECHO_DEPTH, r.echoDepth, 0, 1},
        {AL_EAXREVERB_MODULATION_TIME, r.modulationTime, 0.04f, 4},
        {AL_EAXREVERB_MODULATION_DEPTH, r.modulationDepth, 0, 1},
        {AL_EAXREVERB_AIR_ABSORPTION_GAINHF, GetGain(r.airAbsorptionHF), 0.892f, 1},
        {AL_EAXREVERB_HFREFERENCE, r.hfReference, 1000, 20000},
        {AL_EAXREVERB_LFREFERENCE, r.lfReference, 20, 1000},
        {AL_EAXREVERB_ROOM_ROLLOFF_FACTOR, r.roomRolloff, 0, 10},
    };
    // Drops errors left by earlier calls, which would otherwise make these settings look refused.
    alGetError();
    for (const auto& row : rows) {
        alEffectf(mEffect, row.field, std::clamp(row.value, row.lowest, row.highest));
    }
    alEffecti(mEffect, AL_EAXREVERB_DECAY_HFLIMIT, (r.flags & 0x20) != 0);
    const bool accepted = alGetError() == AL_NO_ERROR;
    Activate();
    return accepted;
}

void EffectSlot::Activate()
{
    // A slot copies the effect's values when it is attached, so later changes stay unheard until
    // this is repeated.
    alAuxiliaryEffectSloti(mSlot, AL_EFFECTSLOT_EFFECT, ALint(mEffect));
}

void EffectSlot::Connect(ALuint source, const EffectSlot* slot, const ChannelReverb& l)
{
    // Occlusion weakens high frequencies fully and low ones by the LF ratio. With occlusion -1000,
    // direct ratio 1, LF ratio 0.25 and no other loss, the levels are -250 and -1000, so the
    // filter gets gains of about 0.75 and 0.42.
    const float direct = float(l.occlusion) * l.occlusionDirectRatio;
    const float room = float(l.occlusion) * l.occlusionRoomRatio;
    const ALuint filters[] = {
        CreateFilter(float(l.direct) + direct * l.occlusionLFRatio,
                     float(l.direct) + float(l.directHF) + direct),
        CreateFilter(float(l.room) + room * l.occlusionLFRatio, float(l.room) + float(l.roomHF) + room),
    };
    alSourcei(source, AL_DIRECT_FILTER, ALint(filters[0])); // the source keeps a copy of the values
    alSource3i(source, AL_AUXILIARY_SEND_FILTER, slot ? ALint(slot->mSlot) : AL_EFFECTSLOT_NULL, 0,
               ALint(filters[1]));
    alDeleteFilters(2, filters);
}

} // namespace snd
