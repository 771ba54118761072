/*
 * Loads menu pictures ahead of use into mPictures, and sets a random picture on the screen's
 * background child or fits that child to the display. The preloads add nothing while the renderer
 * is missing or its device is not ready.
 */
#include "code/shell/ShellPictures.h"

#include "common/code/core/BFFileSystem.h"
#include "common/code/core/BFRandom.h"
#include "common/code/scene/BFRenderer.h"
#include "common/code/scene/BFSurfaceManager.h"
#include "common/code/ui/BFRootContainer.h"
#include "common/code/ui/BFScreenMetrics.h"

namespace {

constexpr int kBackgroundCount = 16;

BFSurfaceManager* GetTextures() // null while nothing can be drawn
{
    const BFRenderer* const renderer = BFRenderer::Get();
    return renderer && renderer->IsDeviceReady() ? &renderer->GetSurfaceManager() : nullptr;
}

BFString GetBackgroundFile(int number)
{
    // Two digits, so 7 gives background07.bfb.
    return "background" + BFString::FormatZeroPadded(number, 2) + ".bfb";
}

} // namespace

void ShellPictures::PreloadBackgrounds()
{
    BFSurfaceManager* const textures = GetTextures();
    for (int number = 1; textures && number <= kBackgroundCount; ++number) {
        mPictures.push_back(textures->GetTexture(GetBackgroundFile(number), BFPerformanceType::Interface));
    }
}

void ShellPictures::PreloadShellPictures()
{
    BFSurfaceManager* const textures = GetTextures();
    for (const char* const folder : {"shell_char/", "shell_gear/"}) {
        BFFINDFILE files = BFFileSystem::Get().CreateFileList("psx", folder);
        while (textures && files.HasNext()) {
            mPictures.push_back(textures->GetTexture(files.Next(), BFPerformanceType::Effect, false));
        }
    }
}

void ShowRandomBackground()
{
    static BFRandom random;
    static int shown = 0;
    // After the first call, draws from one number fewer and steps over the picture shown, so none
    // comes twice in a row. With 5 shown, draws of 1 to 4 stay as they are and 5 to 15 become 6 to
    // 16.
    int next = random.GetIntInRange(1, shown == 0 ? kBackgroundCount : kBackgroundCount - 1);
    if (shown != 0 && next >= shown) {
        ++next;
    }
    shown = next;
    if (BFComponent* const background = BFScreen::Get()->GetChild(BFRootContainer::kBackground)) {
        background->ChangeTexture(GetBackgroundFile(next), true);
    }
}

void FitBackground()
{
    const BFScreenMetrics& screen = BFScreenMetrics::Get();
    if (BFComponent* const background = BFScreen::Get()->GetChild(BFRootContainer::kBackground)) {
        // Takes the display size, not the view size by which panels slide.
        background->SetSize(std::uint16_t(screen.displayWidth), std::uint16_t(screen.displayHeight));
    }
}
