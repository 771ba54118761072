#include "common/code/animation/FloatCurve.h"
#include "common/code/core/BFText.h"
#include "common/code/core/BFXMLDocument.h"
#include "tools/makedata/Bytes.h"
#include "tools/makedata/Names.h"
#include "tools/makedata/Parts.h"
#include "tools/makedata/Processors.h"
#include "tools/makedata/heads/PersonHead.h"

#include <algorithm>
#include <atomic>
#include <optional>
#include <sstream>

// Heads are modelled in clay (Clay), over which a fine grid is laid (HeadGrid). This gives the common head
// with its morph targets (HeadModel). Each person deforms it (PersonHead), adds headgear (HeadGear) and has
// it painted (FacePainter, as Face says). Models keep only as many triangles as are visible from their
// distance (MeshThinner).

namespace {

// The animation of one morph target; the source's times are in seconds.
std::string MakeFaceMotion(const BFXMLTag& tag)
{
    constexpr float kUnitsPerSecond = 4800;
    std::vector<FloatCurve::Key> keys;
    for (const BFXMLTag& child : tag.Children()) {
        keys.push_back({.time = kUnitsPerSecond * ParseFloat(GetText(child, "time").View()),
                        .value = ParseFloat(GetText(child, "value").View())});
    }
    FloatCurve curve(FloatCurve::kLinear, std::move(keys));
    curve.mLoop = LoopMode::Once;
    curve.mTargetIndex = std::uint8_t(ParseInt(GetText(tag, "morph").View()));
    std::ostringstream bytes;
    curve.WriteBin(bytes);
    const std::uint16_t unused = 0, count = 1;
    return Bytes(unused, std::uint8_t(1), count, std::move(bytes).str());
}

GearGroups ReadGearGroups(const DataFolders& folders)
{
    BFXMLDocument document;
    GearGroups groups;
    if (const BFXMLTag* const gear = ParseSource(folders.from / "sample-src/gear.xml", "Gear", document)) {
        for (const BFXMLTag& tag : gear->Children()) {
            if (tag.GetName() == "Group") {
                groups[GetText(tag, "name")].Read(tag);
            }
        }
    }
    return groups;
}

bool WriteLook(const PersonHead& person, const HeadLook& look, const BFString& file,
               const DataFolders& folders)
{
    return WriteDataFile(folders.to / file.GetText(), MakeTexture(person.Paint(look), false, true));
}

// For players' own characters: "mp_male_01_head.bfb" and so on, which differ in skins, hair and beards.
bool WriteFaces(const BFXMLTag& tag, const PersonHead& person, const DataFolders& folders)
{
    const auto pick = [&tag](const char* list, std::size_t number) {
        const std::vector<BFString> all = Split(GetText(tag, list), ';');
        if (all.empty()) {
            EndForUnknown("list of", list);
        }
        return all[number % all.size()];
    };
    HeadLook look = person.GetLook();
    look.ParseXML(tag);
    const auto count = std::size_t(ParseInt(GetText(tag, "count")));
    const std::size_t skins = Split(GetText(tag, "skins"), ';').size();
    for (std::size_t i = 0; i < count; ++i) {
        HexColor::Parse(pick("skins", i), look.face.mSkin);
        HexColor::Parse(pick("hairs", i / skins), look.face.mHair);
        HexColor::Parse(pick("irises", i), look.face.mEyes);
        look.face.mStubble = ParseFloat(pick("beards", i).View());
        look.face.mAge = ParseFloat(pick("ages", i).View());
        for (FaceCover& cover : look.face.mCovers.Items()) {
            cover.mColour = look.face.mHair;
        }
        const BFString number = BFString::FormatZeroPadded(int(i) + 1, 2);
        if (!WriteLook(person, look, "textures/" + GetText(tag, "start") + number + "_head.bfb", folders)) {
            return false;
        }
    }
    return true;
}

bool WriteLooks(const BFXMLTag& tag, const PersonHead& person, const DataFolders& folders)
{
    return WriteLook(person, person.GetLook(), GetText(tag, "file"), folders) &&
           std::ranges::all_of(tag.Children(), [&](const BFXMLTag& child) {
               if (child.GetName() == "Faces") {
                   return WriteFaces(child, person, folders);
               }
               if (child.GetName() != "Look") {
                   return true;
               }
               HeadLook look = person.GetLook();
               look.ParseXML(child);
               return WriteLook(person, look, GetText(child, "file"), folders);
           });
}

// "head", "head_a", "head_b" ...; or "morph_head_a", "morph_head_b" ...
BFString GetLevelName(const BFString& model, int level)
{
    const std::string_view name = model.View();
    const bool hasLetter = name.ends_with("_a");
    const std::string base(hasLetter ? name.substr(0, name.size() - 2) : name);
    return level == 0 ? model : BFString(base + "_" + char('a' + level - !hasLetter));
}

// Makes a person's textures, and the models that use them in all levels of detail.
bool MakePerson(const HeadModel& model, const BFXMLTag& tag, const GearGroups& groups,
                const DataFolders& folders)
{
    const PersonHead person(model, tag, groups);
    if (!WriteLooks(tag, person, folders)) {
        return false;
    }
    for (int level = 0; level < kDetailLevels; ++level) {
        CharacterSource character = person.Make(level);
        character.texture = GetText(tag, "file").GetFileName();
        for (const BFString& name : Split(GetText(tag, "models"), ';')) {
            character.name = GetLevelName(name, level);
            const std::filesystem::path path =
                folders.to / "character" / (character.name.GetText() + std::string(".chr"));
            if (!WriteDataFile(path, MakeCharacter(character))) {
                return false;
            }
        }
    }
    return true;
}

} // namespace

bool MakeHeads(const DataFolders& folders)
{
    const GearGroups groups = ReadGearGroups(folders);
    BFXMLDocument document;
    const BFXMLTag* const heads = ParseSource(folders.from / "sample-src/heads.xml", "Heads", document);
    std::optional<HeadModel> model;
    std::vector<const BFXMLTag*> persons;
    if (!heads) {
        return false;
    }
    for (const BFXMLTag& tag : heads->Children()) {
        if (tag.GetName() == "Model") {
            model.emplace(tag);
        } else if (tag.GetName() == "Head") {
            persons.push_back(&tag);
        } else if (tag.GetName() != "FaceMotion") {
            EndForUnknown("element", tag.GetName().View());
        } else if (!WriteDataFile(folders.to / GetText(tag, "file").GetText(), MakeFaceMotion(tag))) {
            return false;
        }
    }
    if (!model) {
        EndForUnknown("element", "Model");
    }
    std::atomic<bool> isDone = true;
    ForEachAtOnce(int(persons.size()), [&](int i) {
        if (!MakePerson(*model, *persons[std::size_t(i)], groups, folders)) {
            isDone = false;
        }
    });
    return isDone;
}
