#pragma once

#include "common/code/effects/passes/LensMesh.h"

class PostProcessManager;

// An overlay on the lens. It fades in while it is requested in each frame, and out afterwards.
class FadingOverlay {
public:
    void Request() { mIsRequested = true; }
    void Update(float seconds);
    void Reset() { mIsActive = mIsRequested = false, mIntensity = 0; }
    bool IsActive() const { return mIsActive; }
    float GetIntensity() const { return mIntensity; }
    void Draw(PostProcessManager& passes) const;

protected:
    struct Pace {
        float comes, goes; // fading speeds, per second
        float blur;        // strength of the background blur; 0: none
    };
    // Noise that varies the opacity. It changes each time the overlay appears.
    struct Pattern {
        std::uint32_t columns = 0, rows = 0; // 0: uniform
        BFVector2 step{};                    // noise offset from one corner to the next
        float least = 0;                     // lowest opacity
        std::uint32_t colour = 0;            // RGB
    };
    FadingOverlay(LensMesh mesh, const Pace& pace, const Pattern& pattern)
        : mMesh(std::move(mesh)), mPace(pace), mPattern(pattern)
    {
    }

private:
    void ChoosePattern();

    LensMesh mMesh;
    Pace mPace;
    Pattern mPattern;
    bool mIsActive = false, mIsRequested = false;
    float mIntensity = 0;
};

class SteamOverlay : public FadingOverlay {
public:
    explicit SteamOverlay(const PostProcessManager& passes);
};

class DustOverlay : public FadingOverlay {
public:
    DustOverlay();
};

class FrostOverlay : public FadingOverlay {
public:
    explicit FrostOverlay(const PostProcessManager& passes);
};

// Blurs all but the centre while the player aims through a red-dot sight.
class RedDotBlurOverlay {
public:
    explicit RedDotBlurOverlay(const PostProcessManager& passes);
    void Draw(PostProcessManager& passes) const;

    bool mIsActive = false;

private:
    LensMesh mMesh;
};
