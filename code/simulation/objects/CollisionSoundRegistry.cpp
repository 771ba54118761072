#include "code/simulation/objects/CollisionSoundRegistry.h"

#include "code/simulation/objects/CollisionSoundListener.h"
#include "common/code/sound/SndMgr.h"

#include <algorithm>
#include <array>
#include <iterator>

namespace {

using R = CollisionSoundRegistry;

struct Row {
    std::uint8_t kind;
    std::array<bool, 4> events; // indexed by Event
    std::uint8_t excluded;      // kinds
};
constexpr std::uint8_t kAllKinds = R::kLimb | R::kThing | R::kPiece | R::kLeaf | R::kCorpse | R::kProjectile;
constexpr Row kRows[] = {
    {R::kLimb, {true, true, true, false}, R::kLimb | R::kPiece | R::kCorpse | R::kProjectile},
    {R::kThing, {true, true, true, true}, R::kPiece | R::kCorpse | R::kProjectile},
    {R::kPiece, {true, true, true, false}, kAllKinds},
    {R::kLeaf, {true, true, true, false}, R::kPiece | R::kLeaf | R::kCorpse},
    {R::kCorpse, {true, true, false, false}, kAllKinds},
    {R::kProjectile, {true, true, true, true}, kAllKinds & ~R::kLeaf},
};

const Row* FindRow(std::uint8_t kind)
{
    const auto row = std::ranges::find(kRows, kind, &Row::kind);
    return row == std::end(kRows) ? nullptr : row;
}

} // namespace

CollisionSoundRegistry::CollisionSoundRegistry()
{
    constexpr std::size_t kFirst = 150; // avoids allocations during play
    std::generate_n(std::back_inserter(mListeners), kFirst,
                    [] { return std::make_unique<CollisionSoundListener>(); });
}

CollisionSoundRegistry::~CollisionSoundRegistry() = default;

bool CollisionSoundRegistry::IsEventEnabled(std::uint8_t kind, Event event)
{
    const Row* const row = FindRow(kind);
    return row && row->events[event - 1u];
}

std::uint8_t CollisionSoundRegistry::GetExclusionMask(std::uint8_t kind)
{
    const Row* const row = FindRow(kind);
    return row ? row->excluded : 0;
}

void CollisionSoundRegistry::RegisterBody(PhysBody& body, Kind kind)
{
    if (!Get() || !SndMgr::Get() || !SndMgr::Get()->IsUp()) {
        return;
    }
    auto& listeners = Get()->mListeners;
    const auto isOf = [](const PhysBody* wanted) {
        return [wanted](const auto& listener) { return listener->GetBody() == wanted; };
    };
    if (std::ranges::any_of(listeners, isOf(&body))) {
        return;
    }
    const auto free = std::ranges::find_if(listeners, isOf(nullptr));
    CollisionSoundListener& listener =
        free == listeners.end() ? *listeners.emplace_back(std::make_unique<CollisionSoundListener>())
                                : **free;
    listener.Attach(body, kind);
}

void CollisionSoundRegistry::Update()
{
    for (const std::unique_ptr<CollisionSoundListener>& listener : mListeners) {
        listener->Update();
    }
}
