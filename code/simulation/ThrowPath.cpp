#include "code/simulation/ThrowPath.h"

#include "code/simulation/SimQueries.h"
#include "code/simulation/human/SimHuman.h"
#include "common/code/simcore/BFFilterWord.h"
#include "common/code/simcore/BFSimScene.h"

#include <algorithm>
#include <cmath>

namespace {

struct Flight {
    BFVector3 point, velocity;

    void Advance(float dt)
    {
        const float fall = OzeGameConstants::kGravity * dt, drag = 1 - dt * OzeGameConstants::kAirDrag;
        point += velocity * dt;
        point.z += fall * dt / 2;
        velocity.z += fall;
        velocity *= drag;
    }
};

constexpr float kStep = 0.1f;

// The highest point of a step. Even a step that ends lower than it starts may lead over an obstacle.
BFVector3 FindApex(Flight flight)
{
    constexpr int kMostParts = 4;
    constexpr float kPart = 0.02f;
    BFVector3 apex = flight.point;
    for (int i = 0; i < kMostParts; ++i) {
        flight.Advance(kPart);
        if (flight.point.z <= apex.z) {
            break;
        }
        apex = flight.point;
    }
    return apex;
}

// Moves the end of the path back to the first obstacle.
bool FindHit(const BFVector3& from, BFVector3& to, const SimHuman& thrower, float& fraction)
{
    constexpr float kRadius = 0.15f;
    BFSphereCastResult hit;
    if (!BFSimScene::Get()->SphereCast(from, to, kRadius, hit, &thrower, kThrowRay, 0)) {
        return false;
    }
    to = ClosestPointOnSegment({from, to}, hit.mPoint);
    fraction = hit.mFraction;
    return true;
}

// Finds where a sliding object comes to rest. An obstacle deflects it.
BFVector3 FindRest(const BFVector3& from, const BFVector3& to, const SimHuman& thrower)
{
    constexpr float kRadius = 0.15f, kRubs = 0.7f;
    BFSphereCastResult hit;
    if (!BFSimScene::Get()->SphereCast(from, to, kRadius, hit, &thrower, kThrowRay, 0)) {
        return to;
    }
    const BFVector3 way = (to - from).GetNormalized(),
                    normal = BFVector3{hit.mNormal.x, hit.mNormal.y, 0}.GetNormalized();
    const float into = -way.Dot(normal);
    const BFVector3 along = way + normal * into;
    const float speed = std::max(along.Length() - kRubs * into, 0.0f); // the fraction that remains
    const BFVector3 place = ClosestPointOnSegment({from, to}, hit.mPoint);
    BFVector3 rest = place + along.GetNormalized() * (BFVector3::Distance(place, to) * speed * speed);
    float fraction = 0;
    FindHit(place, rest, thrower, fraction);
    return rest;
}

// The fraction of the path before it meets a person; 1 if it meets none.
float FindSomebody(const BFVector3& from, const BFVector3& to, const SimHuman& thrower)
{
    constexpr float kRadius = 0.3f;
    BFSphereCastResult hit;
    return BFSimScene::Get()->SphereCast(from, to, kRadius, hit, &thrower, kAlive, kAlive) ? hit.mFraction
                                                                                           : 1;
}

bool IsSomebodyBetween(const BFVector3& from, const BFVector3& to, const SimHuman& thrower)
{
    return FindSomebody(from, to, thrower) < 1;
}

constexpr float kNear = 2; // people this close to the target may be the ones aimed at

struct Throw {           // over level ground
    BFVector2 direction; // forwards and upwards
    float height;        // how high the hand is at the release
    float speed = OzeGameConstants::kMinThrowSpeed;
    float landing = 0, rest = 0; // distances

    // Predicts where it lands and slides to. The constants were measured with grenades.
    void Foresee()
    {
        constexpr float kFriction = 0.5f, kBraking = 14;
        const float ahead = speed * direction.x, up = speed * direction.y;
        const float down = std::sqrt(std::max(up * up - 2 * OzeGameConstants::kGravity * height, 0.0f));
        const float slide = std::max(ahead - kFriction * down, 0.0f);
        landing = ahead * (up + down) / -OzeGameConstants::kGravity;
        rest = landing + slide * slide / kBraking;
    }
    void Reach(float distance)
    {
        constexpr float kMore = 0.25f;
        for (Foresee(); rest < distance && speed < OzeGameConstants::kMaxThrowSpeed; Foresee()) {
            speed += kMore;
        }
    }
};

} // namespace

ThrowPath::ThrowPath(const SimHuman& thrower, const BFVector3& start, const BFVector3& velocity, float time)
{
    constexpr std::size_t kMostPoints = 48;
    Flight flight = {start, velocity};
    mPoints.push_back({start.x, start.y, start.z, 0});
    for (float passed = 0; passed <= time && mPoints.size() < kMostPoints && !mHasHit; passed += kStep) {
        const BFVector3 from = flight.point;
        BFVector3 apex = FindApex(flight);
        flight.Advance(kStep);
        BFVector3 to = flight.point;
        float length = BFVector3::Distance(from, to);
        if (to.z < from.z && apex.z > from.z && FindHit(from, apex, thrower, length)) {
            mHasHit = true;
            to = apex;
        } else {
            mHasHit = FindHit(from, to, thrower, length);
        }
        mPoints.push_back({to.x, to.y, to.z, length});
    }
}

std::optional<ThrowPath::Solution> ThrowPath::FindThrow(const SimHuman& thrower, const BFVector3& target,
                                                        float tolerance)
{
    const BFVector3 hand = thrower.GetThrowPoint();
    const std::optional<Solution> found = FindThrow(thrower, hand, target, tolerance, false);
    return found && SimQueries::HasLineOfSight(thrower, hand) ? found : std::nullopt;
}

std::optional<ThrowPath::Solution> ThrowPath::FindThrow(const SimHuman& thrower, const BFVector3& hand,
                                                        const BFVector3& target, float tolerance,
                                                        bool pastPeople)
{
    constexpr float kHighest = 55, kLowest = -40, kTurn = 5, kDegree = kBFPi / 180; // pitch in degrees
    constexpr float kVeryNear = 1, kLongest = 3, kAboveGround = 0.2f;
    constexpr float kFaster = 1.05f; // if released a frame late; must still clear the same obstacles
    const BFVector3 way = {target.x - hand.x, target.y - hand.y, 0};
    const BFVector3 level = way.GetNormalized();
    std::optional<Solution> best;
    float miss = tolerance;
    for (float pitch = kHighest; pitch >= kLowest && miss > kVeryNear; pitch -= kTurn) {
        Throw attempt = {{std::cos(pitch * kDegree), std::sin(pitch * kDegree)}, hand.z - target.z};
        attempt.Reach(way.Length());
        float off = std::abs(attempt.rest - way.Length());
        if (off >= tolerance) {
            continue;
        }
        bool isFree = true;
        const BFVector3 velocity =
            (level * attempt.direction.x + OzeGameConstants::kUp * attempt.direction.y) * attempt.speed;
        const ThrowPath path(thrower, hand, velocity, kLongest);
        BFVector3 rest = path.GetEnd(), stop = rest, past = rest;
        if (rest.z < target.z + kAboveGround * 2) { // otherwise it hits a wall and drops there
            const BFVector3 landing = {rest.x, rest.y, target.z + kAboveGround};
            past = landing + level * (attempt.rest - attempt.landing);
            rest = FindRest(landing, past, thrower);
            const float slide = BFVector3::Distance(landing, rest) - kNear;
            // People's feet would stop the object.
            const float free = pastPeople ? 1 : FindSomebody(landing, rest, thrower);
            isFree = free * BFVector3::Distance(landing, rest) >= slide;
            stop = landing + (rest - landing) * free;
        }
        off = std::hypot(stop.x - target.x, stop.y - target.y);
        if (off < miss && isFree && (pastPeople || !path.MeetsSomebody(thrower, target)) &&
            level.Dot(ThrowPath(thrower, hand, velocity * kFaster, kLongest).GetEnd() - path.GetEnd()) >
                -kVeryNear) {
            miss = off;
            best = {velocity, path.GetEnd(), rest, past};
        }
    }
    return best;
}

bool ThrowPath::MeetsSomebody(const SimHuman& thrower, const BFVector3& target) const
{
    return std::ranges::adjacent_find(mPoints, [&](const BFVector4& from, const BFVector4& to) {
               return BFVector3::DistanceSquared(to.XYZ(), target) > kNear * kNear &&
                      IsSomebodyBetween(from.XYZ(), to.XYZ(), thrower);
           }) != mPoints.end();
}
