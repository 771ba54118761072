/*
 * Plays lightning strikes with flash and bolt quads from two fixed pools, animated against a clock
 * of its own. A strike takes free flashes, gives each a start time that may lie ahead, and
 * attaches bolts to some of them. Update then moves the clock, fades the active lights and frees
 * those that have finished, while Draw shows the lights of one cloud layer. The quads must exist
 * before a strike, since starting a light places its quad at once.
 */
#include "common/code/scene/map/BFSkyLightning.h"

#include "common/code/core/BFRandom.h"
#include "common/code/scene/map/BFSky.h"

namespace {

// The spacing equals the other three added up, so it is the full length of a flash: 0.25 + 0.4 + 1
// = 1.65 for the second timing.
struct Timing { // seconds
    float fadeIn, hold, fadeOut, spacing;

    // Gives 0.4 seconds for the first timing and (1 - 0.4) * 0.8 = 0.48 for the second, so a bolt
    // is gone before its flash has faded out.
    float GetBoltDuration() const { return (fadeOut - hold) * 0.8f; }
};
constexpr std::array<Timing, 2> kTimings = {{{0.25f, 0, 0.5f, 0.75f}, {0.25f, 0.4f, 1, 1.65f}}};

// Picks a point on a disc one unit along the direction, then scales it by the distance. With a
// distance of 3 and a spread of 0.26 the point lies up to 0.78 to the side.
BFVector3 Scatter(const BFSkyLightning::Definition& definition)
{
    BFRandom& random = BFRandom::GetShared();
    const float radius = definition.spread * random.GetFloat();
    const auto [sin, cos] = SinCos(2 * kBFPi * random.GetFloat());
    const BFVector3 direction = definition.direction.GetNormalized();
    const BFQuaternion turn = BFQuaternion().SetFromTwoVectors({0, 0, 1}, direction);
    return turn.Rotate({radius * cos, radius * sin, 1}) * definition.direction.Length();
}

template <class Lights> auto FindFree(Lights& lights)
{
    const auto light = std::ranges::find(lights, false, [](const auto& each) { return each.isActive; });
    return light == lights.end() ? nullptr : &*light;
}

} // namespace

void BFSkyLightning::CreateQuads(BFGroupNode& sky)
{
    for (Flash& flash : mFlashes) {
        flash.quad =
            BFSky::CreateQuad({-0.5f, -0.5f}, {0.5f, 0.5f}, BFSky::kAcrossX, "lightning_flash.bfb", {});
        sky.AddChild(flash.quad);
    }
    for (Bolt& bolt : mBolts) {
        bolt.quad = BFSky::CreateQuad({-0.5f, -2}, {0.5f, 0}, BFSky::kAcrossX, "lightning_bolt1.bfb", {});
        sky.AddChild(bolt.quad);
    }
}

float BFSkyLightning::Strike(int kind, const Definition& definition)
{
    return kind == kSeveralFlashes ? StrikeOften(definition)
           : kind == kFlashAndBolt ? StrikeOnce(definition)
                                   : 0;
}

float BFSkyLightning::StrikeOften(const Definition& definition)
{
    constexpr int kMostFlashes = 3;
    BFRandom& random = BFRandom::GetShared();
    int bolts = definition.withBolt ? random.GetIntInRange(1, 2) : 0;
    bool isTurned = random.GetBool();
    float delay = 0, duration = 0;
    for (int i = 0; i < kMostFlashes; ++i) {
        const Flash* flash = StartFlash(definition, delay, 0, Scatter(definition));
        if (!flash) {
            break;
        }
        duration = delay + kTimings[0].spacing;
        // The first flash gets no bolt, and successive bolts face opposite ways.
        if (i > 0 && bolts > 0) {
            StartBolt(definition, *flash, isTurned);
            isTurned = !isTurned;
            --bolts;
        }
        delay += random.GetFloatInRange(kTimings[0].spacing / 2, kTimings[0].spacing);
    }
    return duration;
}

// A short scattered flash leads, and a longer one follows exactly in the defined direction, with
// the bolt.
float BFSkyLightning::StrikeOnce(const Definition& definition)
{
    BFRandom& random = BFRandom::GetShared();
    if (!StartFlash(definition, 0, 0, Scatter(definition))) {
        return 0;
    }
    const float delay = random.GetFloatInRange(kTimings[0].spacing / 2, kTimings[0].spacing);
    const Flash* flash = StartFlash(definition, delay, 1, definition.direction);
    if (flash && definition.withBolt) {
        StartBolt(definition, *flash, random.GetBool());
    }
    return delay + kTimings[1].spacing;
}

BFSkyLightning::Flash* BFSkyLightning::StartFlash(const Definition& definition, float delay,
                                                  std::size_t timing, const BFVector3& position)
{
    Flash* flash = FindFree(mFlashes);
    if (flash) {
        flash->isActive = true;
        flash->behindClouds = definition.behindClouds;
        flash->colour = definition.colour;
        flash->start = mTime + delay;
        flash->alpha = 0;
        flash->phase = kFadesIn;
        flash->timing = timing;
        const BFQuaternion roll =
            BFQuaternion().SetFromAxisAngle({1, 0, 0}, BFRandom::GetShared().GetBool() ? 0 : kBFPi);
        flash->quad->SetLocal(
            {position, (BFSky::FaceCentre(position) * roll).ToMatrix3(), definition.flashScale});
        flash->quad->UpdateTransform();
    }
    return flash;
}

// The flash must be placed already, because the bolt takes over its position and timing. With all
// four bolts in use, the flash goes without one.
void BFSkyLightning::StartBolt(const Definition& definition, const Flash& flash, bool isTurned)
{
    if (Bolt* bolt = FindFree(mBolts)) {
        bolt->isActive = true;
        bolt->behindClouds = definition.behindClouds;
        bolt->colour = definition.colour;
        bolt->peak = definition.peak;
        // The bolt waits until its flash is due at full brightness.
        bolt->start = flash.start + kTimings[flash.timing].fadeIn;
        bolt->duration = kTimings[flash.timing].GetBoltDuration();
        const BFVector3& position = flash.quad->GetLocal().position;
        const BFVector3 facing = isTurned ? position : -position;
        // Turning about the vertical axis alone keeps the bolt upright, however high the flash is.
        const BFQuaternion upright =
            BFQuaternion().SetFromAxisAngle({0, 0, 1}, std::atan2(facing.y, facing.x));
        bolt->quad->SetLocal({position, upright.ToMatrix3(), definition.boltScale});
        bolt->quad->UpdateTransform();
    }
}

void BFSkyLightning::Update(float frameTime)
{
    mTime += frameTime;
    mBrightness = 0;
    for (Flash& flash : mFlashes) {
        if (flash.isActive) {
            UpdateFlash(flash);
            flash.quad->ApplyToAllSubMeshes(flash.colour.Scale(flash.alpha));
            mBrightness += flash.alpha;
        }
    }
    for (Bolt& bolt : mBolts) {
        if (bolt.isActive) {
            UpdateBolt(bolt);
        }
    }
}

// Each new phase restarts the clock of the flash, and an update ends at most one phase, so a flash
// can outlast its nominal time by a few frames.
void BFSkyLightning::UpdateFlash(Flash& flash) const
{
    const Timing& timing = kTimings[flash.timing];
    const float elapsed = mTime - flash.start;
    switch (flash.phase) {
    case kFadesIn:
        // Clamping keeps a delayed flash dark: 0.5 seconds before its start the quotient is -2,
        // which becomes 0.
        flash.alpha = std::clamp(elapsed / timing.fadeIn, 0.0f, 1.0f);
        if (elapsed > timing.fadeIn) {
            flash.phase = kHolds;
            flash.start = mTime;
        }
        break;
    case kHolds:
        if (elapsed >= timing.hold) {
            flash.phase = kFadesOut;
            flash.start = mTime;
        }
        break;
    case kFadesOut:
        flash.alpha = std::max(1 - elapsed / timing.fadeOut, 0.0f);
        flash.isActive = elapsed <= timing.fadeOut;
        break;
    }
}

void BFSkyLightning::UpdateBolt(Bolt& bolt) const
{
    const float elapsed = mTime - bolt.start;
    bolt.isActive = elapsed <= bolt.duration;
    // A bolt that waits for its flash keeps its place in the pool but is not drawn.
    bolt.isVisible = bolt.isActive && elapsed >= 0;
    if (bolt.isVisible) {
        bolt.quad->ApplyToAllSubMeshes(bolt.colour.Scale((1 - elapsed / bolt.duration) * bolt.peak));
    }
}

void BFSkyLightning::Draw(BFCamera& camera, int category, bool behindClouds)
{
    for (const Flash& flash : mFlashes) {
        if (flash.isActive && flash.behindClouds == behindClouds) {
            flash.quad->Draw(camera, category);
        }
    }
    for (const Bolt& bolt : mBolts) {
        if (bolt.isVisible && bolt.behindClouds == behindClouds) {
            bolt.quad->Draw(camera, category);
        }
    }
}
