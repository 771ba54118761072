#include "tools/makedata/interface/Interface.h"

#include "common/code/core/BFBinaryStream.h"
#include "common/code/core/BFColor.h"
#include "common/code/core/records/FieldValue.h"
#include "common/code/ui/BFLabel.h"

#include <cstdio>
#include <map>
#include <span>

namespace {

using Type = BFComponent;

struct Word {
    std::string_view name;
    std::uint32_t bits;
};
constexpr Word kFlags[] = {
    {"visible", Type::kVisible},
    {"enabled", Type::kEnabled},
    {"focusable", Type::kFocusable},
    {"secondPass", Type::kInSecondPass},
    {"overChildren", Type::kOverChildren},
    {"ignoresPointer", Type::kIgnoresPointer},
    {"repeats", Type::kRepeats},
    {"modal", Type::kModal},
    {"quad", Type::kHasQuad},
    {"blends", Type::kBlends},
    {"testsAlpha", Type::kTestsAlpha},
    {"takesKeys", Type::kTakesKeys},
};
constexpr Word kStyles[] = {
    {"right", Type::kRight},
    {"centred", Type::kCentred},
    {"bottom", Type::kBottom},
    {"middle", Type::kMiddle},
    {"autoAlign", Type::kAutoAlign},
    {"upperCase", Type::kUpperCase},
    {"draggable", Type::kDraggable},
    {"frameByState", Type::kFrameByState},
    {"toggles", Type::kToggles},
    {"shadow", Type::kShadow},
    {"hitByText", Type::kHitByText},
    {"colourByFrame", Type::kColourByFrame},
    {"colourByState", Type::kColourByState},
    {"neverHit", Type::kNeverHit},
    {"wraps", BFLabel::kWraps}, // labels only, like the following ones
    {"scrolls", BFLabel::kScrolls},
    {"isSecret", BFLabel::kIsSecret},
    {"hasColumns", BFLabel::kHasColumns},
};

std::uint32_t ToTextId(const BFString& text) // "#103:366"
{
    const std::vector<BFString> parts = Split(text.From(1), ':');
    return std::uint32_t(ParseInt(parts.front()) << 20 | ParseInt(parts.back()));
}

// Writes the elements below <Shell> in the format that BFScreen reads.
class ShellWriter {
public:
    bool Write(const BFXMLTag& shell);
    void AddPieces(const BFXMLTag& pictures); // components refer to them by name
    std::string TakeResult() { return mOut.str(); }

private:
    struct Piece { // texts in the form that components read
        BFString area, pictureSize;
    };
    // A value of a record: its attribute, its default and the function that writes it.
    struct Field {
        const char* attribute;
        const char* normal;
        void (ShellWriter::*put)(const BFXMLTag& tag, const BFString& text);
    };
    using Fields = std::array<std::span<const Field>, 4>; // written one after the other
    struct Kind {
        const char* element;
        std::uint8_t number;
        Fields fields;
    };
    static const Field kComponentFields[], kContainerFields[], kTextFields[], kButtonFields[],
        kLabelStartFields[], kLabelFields[], kEditFields[], kPagedListFields[], kTableFields[],
        kScrollBarFields[], kLimitFields[], kPanelFields[];
    static const Fields kContainer, kPanel;
    static const Kind kKinds[];

    template <class T> void Put(T value) { WriteBytes(mOut, value); }
    template <class T> void PutNumbers(const BFXMLTag&, const BFString& text)
    {
        for (const BFString& part : Split(text, ';')) {
            Put(std::is_floating_point_v<T> ? T(ParseFloat(part)) : T(ParseInt(part)));
        }
    }
    void PutString(const BFXMLTag&, const BFString& text) { text.WriteBin(mOut); }
    void PutFlags(const BFXMLTag& tag, const BFString& text);
    void PutStyle(const BFXMLTag& tag, const BFString& text);
    void PutColour(const BFXMLTag& tag, const BFString& text);
    void PutColours(const BFXMLTag& tag, const BFString& text);
    void PutStateColours(const BFXMLTag& tag, const BFString& text);
    void PutColourValue(const BFXMLTag& tag, const BFString& text);
    void PutText(const BFXMLTag& tag, const BFString& text);
    void PutAreas(const BFXMLTag& tag, const BFString& text);
    void PutAnimation(const BFXMLTag& tag, const BFString& text);
    void PutImage(const BFXMLTag& tag, const BFString& text);
    void PutChildren(const BFXMLTag& tag, const BFString& text);
    void PutColumns(const BFXMLTag& tag, const BFString& text);
    void PutCells(const BFXMLTag& tag, const BFString& text);

    void PutColourTables(const BFXMLTag& shell);
    void PutImages(const BFXMLTag& shell);
    void NumberAnimations(const BFXMLTag& shell);
    void PutRoot(const BFXMLTag& shell);
    void PutComponent(const BFXMLTag& tag);
    std::uint32_t FindBits(const BFString& text, std::span<const Word> words, std::uint32_t bits);
    std::uint16_t Find(const std::map<BFString, std::uint16_t>& names, const BFString& name);
    Piece FindPiece(const BFXMLTag& tag, const BFString& area);
    void Complain(const BFXMLTag* tag, const char* what, const BFString& name);

    std::ostringstream mOut;
    std::map<BFString, std::uint16_t> mColours, mImages, mAnimations;
    std::map<BFString, BFColor> mColourValues;
    std::map<BFString, Piece> mPieces;
    std::vector<const BFXMLTag*> mAnimationTags;
    bool mIsSound = true;
};

// Fields are in the order of the file.
const ShellWriter::Field ShellWriter::kComponentFields[] = {
    {"flags", "", &ShellWriter::PutFlags},
    {"state", "0", &ShellWriter::PutNumbers<std::uint16_t>},
    {"style", "", &ShellWriter::PutStyle},
    {"id", "0", &ShellWriter::PutNumbers<std::uint16_t>}, // unused
    {"value", "0", &ShellWriter::PutNumbers<std::uint32_t>},
    {"at", "0;0", &ShellWriter::PutNumbers<std::int16_t>},
    {"anchor", "0;0", &ShellWriter::PutNumbers<std::int16_t>},
    {"size", "0;0", &ShellWriter::PutNumbers<std::uint16_t>},
    {"colour", "", &ShellWriter::PutColour},
    {"aux", "0", &ShellWriter::PutNumbers<std::uint16_t>},
    {"tint", "255;255;255;255", &ShellWriter::PutNumbers<std::uint8_t>},
    {"texture", "", &ShellWriter::PutText},
    {"tooltip", "", &ShellWriter::PutText},
    {"areas", "", &ShellWriter::PutAreas},
    {"colours", "", &ShellWriter::PutColours},
    {"name", "", &ShellWriter::PutString},
    {"animation", "", &ShellWriter::PutAnimation},
    {"image", "", &ShellWriter::PutImage},
    {"holdsAnimation", "0", &ShellWriter::PutNumbers<std::uint8_t>},
    {"sound", "14", &ShellWriter::PutNumbers<std::uint32_t>},
};
const ShellWriter::Field ShellWriter::kContainerFields[] = {
    {"reserved", "0;0", &ShellWriter::PutNumbers<std::uint8_t>},
    {"bubblesUp", "0", &ShellWriter::PutNumbers<std::uint8_t>},
    {"forwardsToLinked", "0", &ShellWriter::PutNumbers<std::uint8_t>},
    {"", "", &ShellWriter::PutChildren},
};

const ShellWriter::Field ShellWriter::kTextFields[] = {
    {"font", "0", &ShellWriter::PutNumbers<std::uint16_t>},
    {"text", "", &ShellWriter::PutText},
};
const ShellWriter::Field ShellWriter::kButtonFields[] = {
    {"textColours", "white", &ShellWriter::PutStateColours},
    {"inset", "0;0", &ShellWriter::PutNumbers<std::int16_t>},
    {"group", "65535", &ShellWriter::PutNumbers<std::uint16_t>}, // no group
    {"selected", "0", &ShellWriter::PutNumbers<std::uint8_t>},   // within its group
    {"fades", "0", &ShellWriter::PutNumbers<std::uint8_t>},
};
const ShellWriter::Field ShellWriter::kLabelStartFields[] = {
    {"columns", "", &ShellWriter::PutColumns},         // where the second and further columns begin
    {"", "0", &ShellWriter::PutNumbers<std::uint8_t>}, // no alternative texts
};
const ShellWriter::Field ShellWriter::kLabelFields[] = {
    {"font", "0", &ShellWriter::PutNumbers<std::uint16_t>},
    {"text", "", &ShellWriter::PutText},
    {"inset", "0;0", &ShellWriter::PutNumbers<std::int16_t>},
    {"disabledColour", "white", &ShellWriter::PutColourValue},
    {"highlightColour", "white", &ShellWriter::PutColourValue},
    {"textColour", "white", &ShellWriter::PutColourValue},
    {"cells", "", &ShellWriter::PutCells}, // a text for each column, "#103:161 #103:163"
};
const ShellWriter::Field ShellWriter::kEditFields[] = {
    {"scrolls", "1", &ShellWriter::PutNumbers<std::uint8_t>},
    {"forFileNames", "0", &ShellWriter::PutNumbers<std::uint8_t>},
    {"digitsOnly", "0", &ShellWriter::PutNumbers<std::uint8_t>},
    {"longest", "32", &ShellWriter::PutNumbers<std::int16_t>},
};
const ShellWriter::Field ShellWriter::kPagedListFields[] = {
    {"rows", "1", &ShellWriter::PutNumbers<std::uint16_t>}, // how many children are rows
};
const ShellWriter::Field ShellWriter::kTableFields[] = {
    {"sortable", "0", &ShellWriter::PutNumbers<std::uint8_t>},
};
const ShellWriter::Field ShellWriter::kScrollBarFields[] = {
    {"positions", "0;1", &ShellWriter::PutNumbers<std::uint16_t>},
};
const ShellWriter::Field ShellWriter::kLimitFields[] = {
    {"limits", "0;1;1", &ShellWriter::PutNumbers<std::uint16_t>}, // lowest, highest, step
};
const ShellWriter::Field ShellWriter::kPanelFields[] = {
    {"busy", "0", &ShellWriter::PutNumbers<std::uint32_t>}, // shows the busy pointer
};

// Kinds with further fields have their own lists.
const ShellWriter::Fields ShellWriter::kContainer = {kComponentFields, kContainerFields};
const ShellWriter::Fields ShellWriter::kPanel = {kPanelFields, kComponentFields, kContainerFields};

const ShellWriter::Kind ShellWriter::kKinds[] = {
    {"Component", 0, {kComponentFields}},
    {"Container", 1, kContainer},
    {"Button", 3, {kComponentFields, kTextFields, kButtonFields}},
    {"Label", 4, {kComponentFields, kLabelStartFields, kLabelFields}},
    {"EditField", 5, {kComponentFields, kLabelStartFields, kLabelFields, kEditFields}},
    {"PagedList", 6, {kComponentFields, kContainerFields, kPagedListFields}},
    {"DropDown", 7, kContainer},
    {"Table", 8, {kComponentFields, kContainerFields, kTableFields}},
    {"ScrollBar", 9, {kComponentFields, kContainerFields, kScrollBarFields}},
    {"SlotButton", 11, {kComponentFields, kTextFields, kButtonFields}},
    {"EquipButton", 12, {kComponentFields, kTextFields, kButtonFields}},
    {"CellIcon", 17, {kComponentFields, kLabelStartFields, kLabelFields}},
    {"Slider", 18, {kLimitFields, kComponentFields, kContainerFields}},
    {"SpinBox", 19, {kLimitFields, kComponentFields, kContainerFields}},
    {"HUDGauge", 20, kContainer},
    {"HUDNightVision", 21, {kComponentFields}},
    {"HUDReticule", 22, kContainer},
    {"HUDTextBox", 25, kContainer},
    {"HUDHintBox", 26, kContainer},
    {"HUDAimOverlay", 27, kContainer},
    {"Console", 28, kContainer},
    {"Fader", 29, kContainer},
    {"HUDMapOverlay", 30, kContainer},
    {"Letterbox", 31, kContainer},
    {"DialogBox", 32, kContainer},
    {"ListPanel", 33, kContainer},
    {"KeyCapturePanel", 34, kPanel},
    {"HudContainer", 37, kContainer},
    {"LoadingScreen", 35, kContainer},
    {"MovieSequence", 36, kContainer},
    {"MissionBrowser", 38, kContainer},
    {"MainMenu", 39, kContainer},
    {"SinglePlayerMenu", 40, kContainer},
    {"ShellPanel", 41, kPanel},
    {"TabbedPanel", 42, kPanel},
    {"CreditsPage", 43, kContainer},
    {"SupplierPage", 44, kContainer},
    {"MissionSelectPanel", 45, kPanel},
    {"BriefingPanel", 46, kPanel},
    {"BriefingPage", 47, kContainer},
    {"MapPage", 48, kContainer},
    {"MultiplayerMenu", 49, kContainer},
    {"HostGameMenu", 50, kContainer},
    {"AccountPanel", 51, kPanel},
    {"OnlineMenu", 52, kContainer},
    {"OptionsMenu", 53, kPanel},
    {"OptionsTabVideo", 54, kContainer},
    {"OptionsTabAudio", 55, kContainer},
    {"OptionsTabGame", 56, kContainer},
    {"OptionsTabControls", 57, kContainer},
    {"OptionsTabMultiplayer", 58, kContainer},
    {"HostSearchPanel", 59, kPanel},
    {"PagePairPanel", 60, kPanel},
    {"ServerListPanel", 61, kContainer},
    {"ServerFilterPanel", 62, kContainer},
    {"GameSettingsPanel", 63, kPanel},
    {"HostSettingsPage", 64, kContainer},
    {"MapRotationPage", 65, kContainer},
    {"PlainPanel", 66, kPanel},
    {"LadderPanel", 67, kContainer},
    {"FriendsPanel", 68, kContainer},
    {"ClassListPanel", 69, kPanel},
    {"CharacterView", 70, kPanel},
    {"SquadMemberBar", 71, kPanel},
    {"LoadoutView", 72, kPanel},
    {"ChatPanel", 73, kPanel},
    {"InGameMenu", 74, kContainer},
    {"EquipmentChooser", 75, kPanel},
    {"ObjectivesPanel", 78, kPanel},
    {"SquadStatisticsPanel", 79, kPanel},
    {"ReadyRoomPlayerList", 80, kPanel},
    {"ReadyGameMenu", 81, kContainer},
    {"MultiplayerGameMenu", 82, kContainer},
    {"MultiplayerSpectatorMenu", 83, kContainer},
    {"RoundEndMenu", 84, kContainer},
    {"RoundScorePanel", 85, kPanel},
    {"PlayerScoreTable", 86, kPanel},
    {"StatusTextPanel", 87, kPanel},
    {"HUDPanel", 88, kContainer},
    {"HUDDeviceCycleBar", 89, kContainer},
    {"TeamStatusPanel", 90, kContainer},
    {"TeamOrdersPanel", 91, kContainer},
    {"HUDTeamModeIcon", 92, kContainer},
    {"ActionTextPanel", 93, kContainer},
    {"HUDStatusLine", 94, kContainer},
    {"HostageTextPanel", 95, kContainer},
    {"HUDHealthState", 96, kContainer},
    {"HUDAmmoDisplay", 97, kContainer},
    {"HUDFireModeIcon", 98, kContainer},
    {"HUDStanceIcon", 99, kContainer},
    {"HUDStatusIcon", 100, kContainer},
    {"HUDItemDisplay", 101, kContainer},
    {"HUDWeaponIcon", 102, kContainer},
    {"HUDTeamScores", 103, kContainer},
    {"HUDRoundTimer", 104, kContainer},
    {"HUDChatPanel", 105, kContainer},
    {"MPSharpShooterIcon", 106, kContainer},
    {"MPIronManIcon", 107, kContainer},
    {"MPPurpleHeartIcon", 108, kContainer},
    {"HUDEventIcon", 109, kContainer},
    {"HUDSpectatorPanel", 110, kContainer},
    {"HUDScreenMarkers", 111, kContainer},
    {"HUDCounterLine", 112, kContainer},
    {"HUDAimPanel", 113, kContainer},
    {"HUDSensorDisplay", 114, kContainer},
    {"DebriefMenu", 115, kContainer},
    {"HUDPopupMenu", 116, kContainer},
    {"HUDOrderMenu", 117, kContainer},
    {"HUDClearRoomMenu", 118, kContainer},
    {"HUDPlaceMenu", 119, kContainer},
    {"HUDGrenadeMenu", 120, kContainer},
    {"PlayerRecordPanel", 121, kPanel},
    {"ModsPanel", 122, kPanel},
    {"SaveGamePanel", 124, kPanel},
    {"SavePreviewPanel", 125, kPanel},
    {"CharacterSelectionPanel", 126, kPanel},
    {"CharacterEditPanel", 127, kPanel},
    {"CustomCharacterPanel", 128, kPanel},
    {"LoadoutActionBar", 129, kPanel},
    {"LoadOutListPanel", 130, kPanel},
};

void ShellWriter::Complain(const BFXMLTag* tag, const char* what, const BFString& name)
{
    std::fprintf(stderr, "shell.xml: unknown %s \"%s\" %s\n", what, name.GetText(),
                 tag ? ("of " + GetText(*tag, "name", tag->GetName())).GetText() : "");
    mIsSound = false;
}

std::uint16_t ShellWriter::Find(const std::map<BFString, std::uint16_t>& names, const BFString& name)
{
    const auto found = names.find(name);
    if (found != names.end()) {
        return found->second;
    }
    if (!name.IsEmpty()) {
        Complain(nullptr, "name", name);
    }
    return Type::kNone;
}

std::uint32_t ShellWriter::FindBits(const BFString& text, std::span<const Word> words, std::uint32_t bits)
{
    for (const BFString& part : Split(text, ' ')) { // "-visible" clears a flag
        const bool isOff = part.StartsWith("-");
        const auto word = std::ranges::find(words, (isOff ? part.From(1) : part).View(), &Word::name);
        if (word == words.end()) {
            Complain(nullptr, "word", part);
            break;
        }
        bits = isOff ? bits & ~word->bits : bits | word->bits;
    }
    return bits;
}

void ShellWriter::PutFlags(const BFXMLTag&, const BFString& text)
{
    constexpr std::uint32_t kUsual = Type::kVisible | Type::kEnabled | Type::kBlends | Type::kTestsAlpha;
    Put(std::uint16_t(FindBits(text, kFlags, kUsual)));
}

void ShellWriter::PutStyle(const BFXMLTag&, const BFString& text)
{
    Put(FindBits(text, kStyles, 0));
}

void ShellWriter::PutColour(const BFXMLTag&, const BFString& text)
{
    Put(Find(mColours, text));
}

void ShellWriter::PutColours(const BFXMLTag& tag, const BFString& text)
{
    const std::vector<BFString> names = Split(text, ' ');
    Put(std::uint16_t(names.size()));
    for (const BFString& name : names) {
        PutColour(tag, name);
    }
}

void ShellWriter::PutStateColours(const BFXMLTag& tag, const BFString& text) // the last name repeats
{
    constexpr std::size_t kStates = 6;
    const std::vector<BFString> names = Split(text, ' ');
    for (std::size_t state = 0; state < kStates; ++state) {
        PutColour(tag, names[std::min(state, names.size() - 1)]);
    }
}

void ShellWriter::PutColourValue(const BFXMLTag&, const BFString& text)
{
    Find(mColours, text); // reports unknown names
    Put(mColourValues[text]);
}

void ShellWriter::PutText(const BFXMLTag&, const BFString& text) // "#103:366" is a text of the string tables
{
    if (text.StartsWith("#")) {
        Put(ToTextId(text));
    } else {
        Put(Type::kNoString);
        text.WriteBin(mOut);
    }
}

void ShellWriter::AddPieces(const BFXMLTag& pictures)
{
    for (const BFXMLTag& picture : pictures.Children()) {
        const BFString size = GetText(picture, "width") + ";" + GetText(picture, "height");
        for (const BFXMLTag& tag : picture.Children()) {
            const std::vector<BFString> at = Split(GetText(tag, "at"), ';'),
                                        sides = Split(GetText(tag, "size"), ';');
            const std::int64_t right = ParseInt(at[0]) + ParseInt(sides[0]),
                               bottom = ParseInt(at[1]) + ParseInt(sides[1]);
            const Piece piece = {
                GetText(tag, "at") + ";" + std::to_string(right) + ";" + std::to_string(bottom), size};
            if (!mPieces.emplace(GetText(tag, "name"), piece).second) {
                Complain(&picture, "second piece", GetText(tag, "name"));
            }
        }
    }
}

ShellWriter::Piece ShellWriter::FindPiece(const BFXMLTag& tag, const BFString& area)
{
    const auto found = mPieces.find(area.From(area.Find('=') + 1));
    if (found == mPieces.end()) {
        Complain(&tag, "piece", area);
        return {};
    }
    return found->second;
}

// Rectangles, "0;0;16;16 16;0;32;16", or numbered pieces, "1=icon 4=bar"; those in between are empty.
void ShellWriter::PutAreas(const BFXMLTag& tag, const BFString& text)
{
    std::vector<BFString> areas;
    for (const BFString& part : Split(text, ' ')) {
        if (!part.Contains("=")) {
            areas.push_back(part);
            continue;
        }
        const auto number = std::size_t(ParseInt(part));
        areas.resize(std::max(areas.size(), number + 1), "0;0;0;0");
        areas[number] = FindPiece(tag, part).area;
    }
    Put(std::uint16_t(areas.size()));
    for (const BFString& area : areas) {
        PutNumbers<float>(tag, area);
    }
}

void ShellWriter::PutAnimation(const BFXMLTag& tag, const BFString& text)
{
    const std::uint16_t index = Find(mAnimations, text.IsEmpty() ? text : text + GetText(tag, "index"));
    Put(index);
    if (index != Type::kNone) { // each component has its own copy of the settings
        const BFXMLTag& animation = *mAnimationTags[index];
        PutNumbers<float>(animation, GetText(animation, "delay", "0"));
        PutNumbers<float>(animation, GetText(animation, "duration", "1"));
        PutNumbers<std::uint16_t>(animation, GetText(animation, "curve", "0"));
    }
}

void ShellWriter::PutImage(const BFXMLTag& tag, const BFString& text)
{
    const std::uint16_t index = Find(mImages, text);
    Put(index);
    if (index == Type::kNone) {
        const BFString areas = GetText(tag, "areas"); // they share a picture, so the first one gives its size
        const BFString size = areas.Contains("=") ? FindPiece(tag, Split(areas, ' ')[0]).pictureSize : "0;0";
        PutNumbers<std::uint16_t>(tag, GetText(tag, "textureSize", size));
    }
}

void ShellWriter::PutColumns(const BFXMLTag&, const BFString& text)
{
    constexpr std::size_t kMost = 9;
    constexpr std::uint16_t kFarAway = 0x7FFF;
    const std::vector<BFString> places = Split(text, ';');
    Put(std::uint8_t(!places.empty()));
    for (std::size_t i = 0; i < kMost && !places.empty(); ++i) {
        Put(i < places.size() ? std::uint16_t(ParseInt(places[i])) : kFarAway);
        Put(Type::kNone); // same colour as the text
    }
}

void ShellWriter::PutCells(const BFXMLTag&, const BFString& text)
{
    const std::vector<BFString> cells = Split(text, ' ');
    Put(std::uint16_t(cells.size()));
    for (const BFString& cell : cells) {
        Put(ToTextId(cell));
    }
}

void ShellWriter::PutChildren(const BFXMLTag& tag, const BFString&)
{
    Put(std::uint16_t(tag.GetChildCount()));
    for (const BFXMLTag& child : tag.Children()) {
        PutComponent(child);
    }
}

void ShellWriter::PutComponent(const BFXMLTag& tag)
{
    const auto kind = std::ranges::find(kKinds, tag.GetName().View(), &Kind::element);
    if (kind == std::end(kKinds)) {
        return Complain(nullptr, "element", tag.GetName());
    }
    Put(kind->number);
    Put(std::uint8_t(ParseInt(GetText(tag, "onDemand", "0"))));
    std::vector<std::string_view> known = {"onDemand", "index", "textureSize"};
    for (const std::span<const Field> fields : kind->fields) {
        for (const Field& field : fields) {
            known.push_back(field.attribute);
            const BFString text = GetText(tag, field.attribute, field.normal);
            if (*field.normal != '\0' && Split(text, ';').size() != Split(field.normal, ';').size()) {
                Complain(&tag, "value", text); // the file needs as many parts as the default has
            }
            (this->*field.put)(tag, text);
        }
    }
    for (const BFXMLAttribute& attribute : tag.Attributes()) {
        if (std::ranges::find(known, attribute.mName.View()) == known.end()) {
            Complain(&tag, "attribute", attribute.mName);
        }
    }
}

void ShellWriter::PutColourTables(const BFXMLTag& shell)
{
    std::vector<std::vector<BFColor>> tables;
    for (const BFXMLTag& tag : shell.Children()) {
        if (tag.GetName() != "Colours") {
            continue;
        }
        std::vector<BFColor>& table = tables.emplace_back();
        for (const BFXMLTag& colour : tag.Children()) {
            const BFString number = GetText(colour, "number"); // empty: the one after the last
            const std::size_t at = number.IsEmpty() ? table.size() : std::size_t(ParseInt(number));
            table.resize(std::max(table.size(), at + 1));
            const std::vector<BFString> parts = Split(GetText(colour, "value", "1;1;1;1"), ';');
            table[at] = {ParseFloat(parts[0]), ParseFloat(parts[1]), ParseFloat(parts[2]),
                         ParseFloat(parts[3])};
            mColours[GetText(colour, "name")] = std::uint16_t((tables.size() - 1) << 12 | at);
            mColourValues[GetText(colour, "name")] = table[at];
        }
    }
    Put(std::uint16_t(tables.size()));
    for (const std::vector<BFColor>& table : tables) {
        Put(std::uint16_t(table.size()));
        for (const BFColor& colour : table) {
            Put(colour);
        }
    }
}

void ShellWriter::PutImages(const BFXMLTag& shell)
{
    std::ostringstream others = std::exchange(mOut, {});
    for (const BFXMLTag& tag : shell.Children()) {
        if (tag.GetName() == "Image") {
            mImages[GetText(tag, "name")] = std::uint16_t(mImages.size());
            PutNumbers<std::uint16_t>(tag, GetText(tag, "size"));
            Put(std::uint16_t(tag.GetChildCount()));
            for (const BFXMLTag& frame : tag.Children()) {
                PutNumbers<float>(frame, GetText(frame, "texture"));
                PutNumbers<float>(frame, GetText(frame, "place"));
                const BFString states = GetText(frame, "states", "012345");
                for (const char state : {'0', '1', '2', '3', '4', '5'}) {
                    Put(std::uint8_t(states.Find(state) >= 0));
                }
            }
        }
    }
    std::swap(others, mOut);
    Put(std::uint16_t(mImages.size()));
    mOut << others.str();
}

// Screens are placed by index; plain components fill the gaps.
void ShellWriter::PutRoot(const BFXMLTag& shell)
{
    const BFXMLTagPtr gap = BFXMLTag::Create("Component");
    std::vector<const BFXMLTag*> screens;
    for (const BFXMLTag& tag : shell.Children()) {
        if (const BFString index = GetText(tag, "index"); !index.IsEmpty()) {
            const auto place = std::size_t(ParseInt(index));
            screens.resize(std::max(screens.size(), place + 1), gap.get());
            screens[place] = &tag;
        }
    }
    Put(Type::kNone); // no id
    Put(BFComponent::Point());
    PutNumbers<std::uint16_t>(shell, GetText(shell, "size"));
    Put(std::uint8_t(0)); // no name
    BFString().WriteBin(mOut);
    Put(std::uint16_t(screens.size()));
    const std::streamoff table = mOut.tellp();
    std::vector<std::uint32_t> offsets(screens.size());
    const auto putOffsets = [&] {
        mOut.write(reinterpret_cast<const char*>(offsets.data()), std::streamsize(offsets.size() * 4));
    };
    putOffsets();
    for (std::size_t i = 0; i < screens.size(); ++i) {
        offsets[i] = std::uint32_t(mOut.tellp());
        PutComponent(*screens[i]);
    }
    mOut.seekp(table);
    putOffsets();
}

void ShellWriter::NumberAnimations(const BFXMLTag& shell)
{
    for (const BFXMLTag& tag : shell.Children()) {
        if (tag.GetName() == "Animation") {
            mAnimations[GetText(tag, "name")] = std::uint16_t(mAnimationTags.size());
            mAnimationTags.push_back(&tag);
        } else if (const std::uint16_t index = Find(mAnimations, GetText(tag, "animation"));
                   index != Type::kNone) { // each screen needs its own copy, which keeps the time
            mAnimations[GetText(tag, "animation") + GetText(tag, "index")] =
                std::uint16_t(mAnimationTags.size());
            mAnimationTags.push_back(mAnimationTags[index]);
        }
    }
}

bool ShellWriter::Write(const BFXMLTag& shell)
{
    BFString("Interface").WriteBin(mOut);
    Put(std::uint32_t(1));
    PutColourTables(shell);
    PutNumbers<std::uint16_t>(shell, GetText(shell, "size"));
    PutNumbers<std::uint16_t>(shell, GetText(shell, "buttonGroups", "0"));
    NumberAnimations(shell);
    Put(std::uint16_t(mAnimationTags.size()));
    PutImages(shell);
    PutRoot(shell);
    return mIsSound;
}

} // namespace

bool MakeShell(const DataFolders& folders)
{
    const BFXMLTagPtr all = BFXMLTag::Create("Shell");
    for (const char* const file : {"shell.xml", "hud.xml", "menus.xml", "menus-missions.xml",
                                   "menus-options.xml", "menus-soldier.xml", "menus-network.xml"}) {
        BFXMLDocument document;
        const BFXMLTag* const source = ParseSource(folders.from / "sample-src" / file, "Shell", document);
        if (!source) {
            return false;
        }
        AddSource(*all, *source);
    }
    BFXMLDocument document;
    const BFXMLTag* const pictures =
        ParseSource(folders.from / "sample-src/pictures-hud.xml", "Pictures", document);
    if (!pictures) {
        return false;
    }
    ShellWriter writer;
    writer.AddPieces(*pictures);
    return writer.Write(*ExpandTemplates(*all)) &&
           WriteDataFile(folders.to / "shell/quarro.bfres", writer.TakeResult()) &&
           WriteDataFile(folders.to / "textures/white.bfb", MakeImage(4, 4, std::vector(16, 0xFFFFFFFFu)));
}
