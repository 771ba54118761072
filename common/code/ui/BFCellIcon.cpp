/*
 * Chooses the picture for one table row whenever the screen rect is updated. The component's user
 * value is the row number; the table's user value tells whether the picture comes from the row or
 * from its key.
 */
#include "common/code/ui/BFCellIcon.h"

#include "common/code/ui/BFTable.h"

namespace {

// Kinds of rows, as stored in the table's user value.
constexpr std::uint32_t kGuns = 'D', kProjectiles = 'E', kItems = 'R', kAttachments = std::uint32_t(-1);

} // namespace

const char* BFCellIcon::GetAttachmentPicture(std::uint32_t key)
{
    constexpr std::array kPictures = {
        "att_none.bfb",       "att_none.bfb",       "att_reddot.bfb",  "att_reddot.bfb",
        "att_scope.bfb",      "att_scope.bfb",      "att_highcap.bfb", "att_highcap_p.bfb",
        "att_suppressor.bfb", "att_suppressor.bfb", "sniper_stub.bfb", "sniper_stub.bfb",
    };
    // Key 259 is attachment 3 on a secondary gun: 1 + 2 * 3 = 7, att_highcap_p.bfb. Key 6 gives
    // 12, past the end, so null.
    const std::uint32_t picture = (key >> 8) + 2 * (key & 0xFF);
    return picture < kPictures.size() ? kPictures[picture] : nullptr;
}

void BFCellIcon::UpdateScreenRect()
{
    BFLabel::UpdateScreenRect();
    auto* const table =
        mParent && mParent->GetComponentType() == kTable ? static_cast<BFTable*>(mParent) : nullptr;
    const BFTable::Row* const row = table ? table->GetRow(int(GetUserValue())) : nullptr;
    if (!row) {
        return;
    }
    // For another kind, or without a picture, the previous texture stays.
    const std::uint32_t kind = table->GetUserValue();
    if (kind == kGuns || kind == kProjectiles || kind == kItems) {
        ChangeTexture(row->picture, true);
    } else if (const char* const picture = kind == kAttachments ? GetAttachmentPicture(row->key) : nullptr) {
        ChangeTexture(picture, true);
    }
}
