#include "common/code/ui/BFMovieSequence.h"

#include "common/code/framework/BFBaseOptions.h"
#include "common/code/framework/BFGameStateMgr.h"
#include "common/code/framework/OzeInputContext.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/render/BFDirect3DRenderer.h"
#include "common/code/ui/BFRootContainer.h"

// A click skips when it is released, and after the root container has seen that. Otherwise it would also
// click the screen that opens.
const BFHandlerRow<BFMovieSequence> BFMovieSequence::kRows[] = {
    {kMsgUiPrimaryUp, &BFMovieSequence::HandleSkip, -1},
    {kMsgUiSecondaryDown, &BFMovieSequence::HandleSkip},
    {kMsgMenuKey, &BFMovieSequence::HandleSkip},
};

void BFMovieSequence::Unsubscribe()
{
    BFContainer::Unsubscribe();
    UnregisterHandlers(*this, kRows);
}

void BFMovieSequence::SetVisible(bool on)
{
    const bool wasVisible = IsVisible();
    BFContainer::SetVisible(on);
    if (on == wasVisible) {
        return;
    }
    BFDirect3DRenderer::Get()->CloseMovie();
    if (on) {
        SendLocalNotification(kInputMenu);
        RegisterHandlers(*this, kRows);
    } else {
        mMovies.clear();
        UnregisterHandlers(*this, kRows);
    }
    if (BFComponent* const status = BFRootContainer::Get()->GetChild(BFRootContainer::kStatusLine)) {
        status->SetVisible(!on);
    }
}

bool BFMovieSequence::HandleMessage(const BFGameMessage& message)
{
    if (message.GetID() == kMsgUiActivate) {
        PlayNext();
    }
    return BFContainer::HandleMessage(message);
}

void BFMovieSequence::RenderOverlay()
{
    const BFAudioOptions& options = BFGameStateMgr::Get()->GetOptions()->mAudio;
    if (!BFDirect3DRenderer::Get()->DrawMovie(float(options.mMasterVolume) / 10)) {
        PlayNext(); // also starts the first movie
    }
}

void BFMovieSequence::PlayNext()
{
    BFDirect3DRenderer& renderer = *BFDirect3DRenderer::Get();
    renderer.CloseMovie();
    if (!mMovies.empty()) {
        const Movie movie = std::move(mMovies.front());
        mMovies.pop_front();
        if (renderer.OpenMovie(movie.file, movie.soundTrack) && movie.height != 0) {
            renderer.SetMovieRect(movie.x, movie.y, movie.width, movie.height);
        }
        return;
    }
    BFRootContainer::Get()->CloseChild(*this, true);
    PostToLocalSlot(kMsgShowScreen, mNextScreen, false);
}
