#pragma once

#include "common/code/ui/BFContainer.h"

#include <deque>

template <class T> struct BFHandlerRow;

// Plays movies one after another and then shows a screen. A click, Enter or Escape skips the current movie.
class BFMovieSequence : public BFContainer {
public:
    struct Movie {
        BFString file;
        int soundTrack = 0;
        int x = 0, y = 0, width = 0, height = 0; // in pixels; height 0: the whole display
    };

    void Add(const Movie& movie) { mMovies.push_back(movie); } // call before showing the sequence
    void SetNextScreen(std::uint16_t screen) { mNextScreen = screen; }

    bool HandleMessage(const BFGameMessage& message) override;
    void Unsubscribe() override;
    void SetVisible(bool on) override;
    void RenderOverlay() override;

private:
    static const BFHandlerRow<BFMovieSequence> kRows[3];

    void PlayNext();
    void HandleSkip(const BFGameMessage&) { PlayNext(); }

    std::deque<Movie> mMovies;      // still to come
    std::uint16_t mNextScreen = 20; // the main menu
};
