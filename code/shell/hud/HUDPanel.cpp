#include "code/shell/hud/HUDPanel.h"

#include "code/simulation/human/SimHuman.h"
#include "common/code/core/BFErrorRecord.h"
#include "common/code/framework/BFGameObjectMgr.h"
#include "common/code/framework/BFGameRulesMgr.h"
#include "common/code/framework/BFGameStateMgr.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/ui/BFColorTable.h"
#include "common/code/ui/BFComponentModel.h"
#include "common/code/ui/BFFontMgr.h"
#include "common/code/ui/BFLabel.h"
#include "common/code/ui/BFScreenMetrics.h"

namespace {

void ReadColour(const BFGameMessage& message, BFColor& colour)
{
    if (std::uint32_t argb = 0; message.Read(argb)) {
        colour.SetFromARGB(argb);
    }
}

void ReadAlpha(const BFGameMessage& message, float& alpha)
{
    if (std::uint32_t value = 0; message.Read(value)) {
        alpha = float(std::min(value, 255u)) / 255;
    }
}

} // namespace

const BFHandlerRow<HUDPanel> HUDPanel::kRows[] = {
    {kMsgHudForegroundColour, &HUDPanel::HandleForeground, -2},
    {kMsgHudBackgroundColour, &HUDPanel::HandleBackground, -2},
    {kMsgHudForegroundAlpha, &HUDPanel::HandleForegroundAlpha, -2},
    {kMsgHudBackgroundAlpha, &HUDPanel::HandleBackgroundAlpha, -2},
    {kMsgToggleHud, &HUDPanel::HandleToggle, -2},
};

void HUDPanel::Subscribe()
{
    RegisterHandlers(*this, kRows);
}

void HUDPanel::Unsubscribe()
{
    BFContainer::Unsubscribe();
    UnregisterHandlers(*this, kRows);
}

void HUDPanel::HandleForeground(const BFGameMessage& message)
{
    ReadColour(message, mForeground);
}

void HUDPanel::HandleBackground(const BFGameMessage& message)
{
    ReadColour(message, mBackground);
}

void HUDPanel::HandleForegroundAlpha(const BFGameMessage& message)
{
    ReadAlpha(message, mForegroundAlpha);
}

void HUDPanel::HandleBackgroundAlpha(const BFGameMessage& message)
{
    ReadAlpha(message, mBackgroundAlpha);
}

void HUDPanel::Read(std::istream& in)
{
    BFContainer::Read(in);
    BFComponent::ResetImageSize(); // sets the size that the pieces are divided by
    const auto width = float(mImageWidth), height = float(mImageHeight);
    for (BFArea& piece : mExtraRects) {
        piece = {piece.left / width, piece.top / height, piece.right / width, piece.bottom / height};
    }
    mForeground = mBackground = GetTableColour(kUsualColour); // until the player's colours are known
}

bool HUDPanel::IsScreenSplit()
{
    const BFGameStateMgr* const state = BFGameStateMgr::Get();
    return state && state->TestFlags(BFGameStateMgr::kSplitScreen);
}

std::size_t HUDPanel::GetViewOf(const BFComponent& part) // the second player's body has the value 1
{
    const BFComponent* body = &part;
    while (body && body->GetUserValue() != 1) {
        body = body->GetParent();
    }
    return body ? 1 : 0;
}

SimHuman* HUDPanel::GetSimHumanForPanel(std::string_view panel, unsigned line,
                                        std::string_view toldName) const
{
    SimHuman* const human = GetStatus().human;
    if (!std::exchange(mMissesHuman, !human) && !human) {
        BFErrorRecord(std::string(panel) + "::GetSimHumanForPanel", line)
            << toldName << ": Could not find a valid simhuman \n";
    }
    return human;
}

bool HUDPanel::IsForPlayer(const BFGameMessage& message) const
{
    std::int32_t id = -1;
    const SimHuman* const human = message.Get(0, id) ? BFGameObjectMgr::Find<SimHuman>(id) : nullptr;
    return !human ||
           (human->IsPlayerOfThisMachine() && GetPlayerOfSlot(human->GetControllerSlot()) == GetView());
}

BFColor HUDPanel::GetForegroundColor() const
{
    BFColor colour = mForeground;
    colour.alpha *= mForegroundAlpha;
    return colour;
}

BFColor HUDPanel::GetBackgroundColor() const
{
    BFColor colour = mBackground;
    colour.alpha = mBackgroundAlpha;
    return colour;
}

BFColor HUDPanel::GetTableColour(std::uint16_t id)
{
    return BFColorTable::Get().GetColor(id);
}

void HUDPanel::DrawName(const BFString& name, float x, float y, const BFColor& colour)
{
    constexpr BFColor kShadowColour = {0, 0, 0, 1};
    const BFFont& font = BFFontMgr::Get()->GetFont(0);
    const auto left = std::int16_t(x - float(font.GetTextWidth(name)) / 2);
    const auto top = std::int16_t(y - float(font.GetHeight()) / 2);
    BFFontMgr::Get()->DrawTextAt(name, std::int16_t(left + 1), std::int16_t(top + 1), kShadowColour, font);
    BFFontMgr::Get()->DrawTextAt(name, left, top, colour, font);
}

void HUDPanel::FillView()
{
    SetSize(mParent->GetWidth(), mParent->GetHeight());
}

void HUDPanel::Align(std::uint16_t areaWidth, std::uint16_t areaHeight)
{
    constexpr std::uint32_t kPlace = kAutoAlign | kCentred | kMiddle;
    constexpr std::int16_t kLower = 72; // keeps clear of the panels below the crosshair
    BFContainer::Align(areaWidth, areaHeight);
    if (IsScreenSplit() && (mStyle & kPlace) == (kAutoAlign | kCentred | kBottom)) {
        MoveRelativeBy(0, kLower);
    }
}

void HUDPanel::Update()
{
    if (mIsOn) {
        Refresh();
        BFContainer::Update();
    }
}

void HUDPanel::BuildGeometry()
{
    if (mModel) {
        mPieces = 0;
        DrawPieces();
        mModel->SetQuadCount(mPieces);
    }
}

BFArea HUDPanel::GetPiece(std::size_t piece) const
{
    return piece < mExtraRects.size() ? mExtraRects[piece] : BFArea();
}

BFVector2 HUDPanel::GetPieceSize(std::size_t piece) const
{
    const BFArea area = GetPiece(piece);
    return {(area.right - area.left) * float(mImageWidth), (area.bottom - area.top) * float(mImageHeight)};
}

void HUDPanel::PutPiece(std::size_t piece, const Box& place, const BFColor& colour, int flip)
{
    // A stretched piece ends at the middle of its last texel, or neighbouring pieces would bleed in.
    const auto fit = [](float& end, float begin, std::uint16_t texels, float pixels) {
        if (const float size = (end - begin) * float(texels); size >= 1 && pixels > size) {
            end = begin + (size - 1) / float(texels) * pixels / (pixels - 1);
        }
    };
    BFArea texture = GetPiece(piece);
    fit(texture.right, texture.left, mImageWidth, place.width);
    fit(texture.bottom, texture.top, mImageHeight, place.height);
    if ((flip & kMirrored) != 0) {
        std::swap(texture.left, texture.right);
    }
    if ((flip & kUpsideDown) != 0) {
        std::swap(texture.top, texture.bottom);
    }
    PutQuad(texture, place, colour);
}

// Frames a text: corners keep their size, edges and middle stretch. The right and lower edges are wider. A
// plate behind the frame keeps the text readable against a bright sky.
void HUDPanel::PutFrame(const Box& inside, float farEdge, const BFColor& colour)
{
    constexpr float kNearEdge = 8;
    const std::array columns = {kNearEdge, inside.width, farEdge}, rows = {kNearEdge, inside.height, farEdge};
    constexpr std::size_t kPieces[3][3] = {{0, 6, 1}, {4, 8, 5}, {2, 7, 3}};
    float y = inside.y - kNearEdge;
    PutPiece(
        0, {inside.x - kNearEdge, y, kNearEdge + inside.width + farEdge, kNearEdge + inside.height + farEdge},
        colour);
    for (std::size_t row = 0; row < rows.size(); y += rows[row++]) {
        float x = inside.x - kNearEdge;
        for (std::size_t column = 0; column < columns.size(); x += columns[column++]) {
            PutPiece(kPieces[row][column], {x, y, columns[column], rows[row]}, colour);
        }
    }
}

void HUDPanel::PutTextPlate()
{
    constexpr float kMargin = 12;
    const BFLabel* const label = GetLabel(0);
    if (!label || label->GetText().View().find_first_not_of(' ') == std::string_view::npos) {
        return;
    }
    const float text = float(label->GetTextWidth()), room = float(label->GetWidth()) - text;
    const float before = label->HasStyle(BFLabel::kCentred) ? room / 2
                         : label->HasStyle(BFLabel::kRight) ? room
                                                            : 0;
    PutPiece(
        0, {float(label->GetRelativePosition().x) + before - kMargin, 0, text + 2 * kMargin, float(mHeight)},
        GetBackgroundColor());
}

void HUDPanel::PutQuad(const BFArea& texture, const Box& place, const BFColor& colour)
{
    if (mPieces == mMostPieces) {
        return;
    }
    const BFScreenMetrics& screen = BFScreenMetrics::Get();
    const float x = screen.GetPixelWidth(), y = screen.GetPixelHeight();
    const float left = mScreenRect.left + place.x * x, top = mScreenRect.top + place.y * y;
    WriteQuad(mPieces++, {left, top, left + place.width * x, top + place.height * y}, texture, colour);
}

BFLabel* HUDPanel::GetLabel(std::uint32_t child)
{
    return dynamic_cast<BFLabel*>(GetChild(child));
}

void HUDPanel::ShowText(std::uint32_t child, const BFString& text, const BFColor& colour)
{
    if (BFLabel* const label = GetLabel(child)) {
        if (label->GetText() != text) {
            label->SetText(text);
        }
        label->SetTextColour(colour);
    }
}
