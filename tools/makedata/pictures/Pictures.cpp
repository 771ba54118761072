#include "common/code/core/BFB.h"
#include "common/code/core/BFBinaryStream.h"
#include "common/code/core/BFBitmapFile.h"
#include "common/code/core/BFXMLDocument.h"
#include "common/code/core/JpegFile.h"
#include "common/code/effects/AnimatedTextureEffect.h"
#include "common/code/render/material/BFPCMaterialDesc.h"
#include "tools/makedata/Bytes.h"
#include "tools/makedata/Parts.h"
#include "tools/makedata/models/Solids.h"
#include "tools/makedata/pictures/Icons.h"
#include "tools/makedata/pictures/Painter.h"

#include <cstdio>
#include <sstream>

enum class PictureUse : std::uint32_t { Colours, Normals, Heights }; // the latter two show its relief
template <> inline constexpr Vocabulary kVocabulary<PictureUse> = {{"colours", "normals", "heights"}};

namespace {

struct PictureSource : DataRecord<PictureSource> {
    static const Form<PictureSource> kForm;

    BFString mFile;
    std::uint32_t mWidth = 0, mHeight = 0;
    BFVector3 mTint = {255, 255, 255}; // 255 leaves a colour as it is
    bool mBlends = false;
    bool mCutsOut = false;  // each pixel is opaque or a hole; smoke covers it correctly, unlike mBlends
    bool mMipLevels = true; // off for pictures that are always shown at full size
    std::uint32_t mFrames = 1, mPerRow = 1;
    float mPeriod = 0; // seconds for all frames
    float mTurn = 0;   // degrees a second
    bool mAdds = false;
    PictureUse mUse = PictureUse::Colours;
    BFString mModel; // a model from models.xml, shown in place of layers
};
constinit const Form<PictureSource> PictureSource::kForm = {
    .fields{
        {"file", Into<&PictureSource::mFile>},
        {"width", Into<&PictureSource::mWidth>},
        {"height", Into<&PictureSource::mHeight>},
        {"tint", Into<&PictureSource::mTint, HexColor>},
        {"blends", Into<&PictureSource::mBlends>},
        {"cutsOut", Into<&PictureSource::mCutsOut>},
        {"mipLevels", Into<&PictureSource::mMipLevels>},
        {"frames", Into<&PictureSource::mFrames>},
        {"perRow", Into<&PictureSource::mPerRow>},
        {"period", Into<&PictureSource::mPeriod>},
        {"turn", Into<&PictureSource::mTurn>},
        {"adds", Into<&PictureSource::mAdds>},
        {"as", Into<&PictureSource::mUse>},
        {"model", Into<&PictureSource::mModel>},
    },
};

std::string MakeBitmap(const PaintedPicture& picture, bool isJpeg)
{
    std::vector<std::uint8_t> pixels;
    for (const auto [alpha, blue, green, red] : picture.pixels) {
        pixels.insert(pixels.end(), {blue, green, red, alpha});
    }
    BFBitmapFile bitmap;
    bitmap.SetFromPixels(pixels, picture.width, picture.height, picture.width * 4);
    std::ostringstream file;
    if (isJpeg) {
        WriteJpeg(file, bitmap);
    } else {
        bitmap.WriteBin(file);
    }
    return file.str();
}

// A black and white icon; its lowest row comes first.
std::string MakeIcon(const PaintedPicture& picture)
{
    constexpr std::uint16_t kIcon = 1, kOne = 1;
    constexpr std::uint32_t kStart = 22, kHeader = 40, kBlack = 0, kWhite = 0xFFFFFF;
    const std::uint32_t rowSize = (picture.width + 31) / 32 * 4;
    std::vector<std::uint8_t> rows(std::size_t(rowSize) * picture.height);
    for (std::size_t y = 0; y < picture.height; ++y) {
        for (std::size_t x = 0; x < picture.width; ++x) {
            const bool isWhite = picture.pixels[(picture.height - 1 - y) * picture.width + x].green >= 128;
            rows[y * rowSize + x / 8] |= std::uint8_t(isWhite ? 0x80 >> x % 8 : 0);
        }
    }
    const std::vector<std::uint8_t> hidden(rows.size()); // all pixels are opaque
    const std::string body = Bytes(kHeader, picture.width, 2 * picture.height, kOne, kOne,
                                   std::vector<std::uint32_t>(6), kBlack, kWhite, rows, hidden);
    return Bytes(std::uint16_t(0), kIcon, kOne, std::uint8_t(picture.width), std::uint8_t(picture.height),
                 std::uint16_t(2), kOne, kOne, std::uint32_t(body.size()), kStart, body);
}

std::pair<int, int> GetPair(const BFXMLTag& tag, const char* attribute) // "64;32"
{
    const std::vector<BFString> parts = Split(GetText(tag, attribute), ';');
    return {ParseInt(parts.front()), ParseInt(parts.back())};
}

// Pieces must not overlap or leave the picture.
bool ArePiecesApart(const std::vector<const BFXMLTag*>& pieces, const PictureSource& picture)
{
    std::vector<bool> isTaken(std::size_t(picture.mWidth) * picture.mHeight);
    for (const BFXMLTag* const piece : pieces) {
        const auto [left, top] = GetPair(*piece, "at");
        const auto [width, height] = GetPair(*piece, "size");
        bool isFree = left >= 0 && top >= 0 && left + width <= int(picture.mWidth) &&
                      top + height <= int(picture.mHeight);
        for (int y = top; isFree && y < top + height; ++y) {
            const auto row = isTaken.begin() + y * int(picture.mWidth) + left;
            isFree = std::find(row, row + width, true) == row + width;
            std::fill_n(row, width, true);
        }
        if (!isFree) {
            std::fprintf(stderr, "%s: piece \"%s\" lies outside or on another one\n", picture.mFile.GetText(),
                         GetText(*piece, "name").GetText());
            return false;
        }
    }
    return true;
}

void Insert(const PaintedPicture& part, std::size_t left, std::size_t top, PaintedPicture& picture)
{
    picture.relief.resize(picture.pixels.size());
    for (std::size_t row = 0; row < part.height; ++row) {
        const std::size_t from = row * part.width, to = (top + row) * picture.width + left;
        std::copy_n(&part.pixels[from], part.width, &picture.pixels[to]);
        std::copy_n(&part.relief[from], part.width, &picture.relief[to]);
    }
}

// For materials that make a surface look deep: a normal map, or a height map in the alpha.
void ShowRelief(PictureUse use, PaintedPicture& picture)
{
    const auto toByte = [](float part) {
        return std::uint8_t(std::lround(255 * std::clamp(part, 0.0f, 1.0f)));
    };
    const auto [lowest, highest] = std::ranges::minmax(picture.relief);
    const std::size_t count = picture.pixels.size();
    for (std::size_t i = 0; i < count; ++i) {
        if (use == PictureUse::Heights) {
            const float height = (picture.relief[i] - lowest) / std::max(highest - lowest, 1.0f);
            picture.pixels[i] = {toByte(height), 255, 255, 255};
            continue;
        }
        const float across = picture.relief[i] - picture.relief[(i + 1) % count];
        const float down = picture.relief[i] - picture.relief[(i + picture.width) % count];
        const BFVector3 normal =
            0.5f * BFVector3{across, -down, 1}.GetNormalized() + BFVector3{0.5f, 0.5f, 0.5f};
        picture.pixels[i] = {255, toByte(normal.z), toByte(normal.y), toByte(normal.x)};
    }
}

// A part of the picture with layers of its own, whose places and lengths are in pixels.
void PaintPiece(const BFXMLTag& tag, PaintedPicture& picture)
{
    const auto [left, top] = GetPair(tag, "at");
    const auto [width, height] = GetPair(tag, "size");
    const auto across = float(width), down = float(height);
    std::vector<PictureLayer> layers;
    for (const BFXMLTag& child : tag.Children()) {
        PictureLayer& layer = layers.emplace_back();
        layer.mX *= across; // keeps the defaults if the source doesn't set them
        layer.mWidth *= across;
        layer.mY *= down;
        layer.mHeight *= down;
        layer.ParseXML(child);
        layer.mX /= across;
        layer.mWidth /= across;
        layer.mY /= down;
        layer.mHeight /= down;
        layer.mPointUnit = {1 / across, 1 / down};
    }
    const PaintedPicture piece = Paint(layers, std::uint32_t(width), std::uint32_t(height));
    Insert(piece, std::size_t(left), std::size_t(top), picture);
}

// Interpolates a layer between the first frame and the end.
PictureLayer Mix(PictureLayer layer, const PictureLayer& last, int frame, float part)
{
    using L = PictureLayer;
    layer.mColor += part * (last.mColor - layer.mColor);
    for (const auto field : {&L::mAmount, &L::mFade, &L::mThin, &L::mFrom, &L::mTo, &L::mX, &L::mY,
                             &L::mWidth, &L::mHeight, &L::mEdge}) {
        layer.*field = std::lerp(layer.*field, last.*field, part);
    }
    layer.mSeed += last.mSeed != layer.mSeed ? frame : 0;
    return layer;
}

// Places the frames of an effect in rows.
PaintedPicture PaintFrames(const BFXMLTag& tag, const PictureSource& source)
{
    const std::uint32_t rows = (source.mFrames + source.mPerRow - 1) / source.mPerRow;
    const std::uint32_t width = source.mWidth / source.mPerRow, height = source.mHeight / rows;
    PaintedPicture picture = {source.mWidth, source.mHeight,
                              std::vector<BFPixel>(std::size_t(source.mWidth) * source.mHeight)};
    for (std::uint32_t i = 0; i < source.mFrames; ++i) {
        std::vector<PictureLayer> layers;
        for (const BFXMLTag& child : tag.Children()) {
            PictureLayer first;
            first.ParseXML(child);
            PictureLayer last = first;
            for (const BFXMLTag& end : child.Children()) {
                last.ParseXML(end);
            }
            layers.push_back(Mix(first, last, int(i), float(i) / float(source.mFrames)));
        }
        Insert(Paint(layers, width, height), i % source.mPerRow * width, i / source.mPerRow * height,
               picture);
    }
    return picture;
}

bool WritePicture(PaintedPicture picture, const PictureSource& source, const DataFolders& folders)
{
    if (source.mUse != PictureUse::Colours) {
        ShowRelief(source.mUse, picture);
    }
    const auto tint = [](std::uint8_t& part, float by) { part = std::uint8_t(float(part) * by / 255); };
    for (BFPixel& pixel : picture.pixels) {
        tint(pixel.red, source.mTint.x);
        tint(pixel.green, source.mTint.y);
        tint(pixel.blue, source.mTint.z);
    }
    if (source.mFile.EndsWith(".ico")) {
        return WriteDataFile(folders.to / source.mFile.GetText(), MakeIcon(picture));
    }
    const bool isJpeg = source.mFile.EndsWith(".jpg");
    return WriteDataFile(folders.to / source.mFile.GetText(),
                         isJpeg || source.mFile.EndsWith(".bmp")
                             ? MakeBitmap(picture, isJpeg)
                             : MakeTexture(picture, source.mBlends, source.mMipLevels,
                                           {.cutsOut = source.mCutsOut,
                                            .adds = source.mAdds,
                                            .framePeriod = source.mPeriod,
                                            .turn = source.mTurn,
                                            .detail = source.mCutsOut ? 2u : 0u}));
}

} // namespace

std::string MakeTexture(const PaintedPicture& picture, bool blends, bool hasMipLevels, const TextureUse& use)
{
    constexpr std::uint32_t kOnce = 2, kOne = 1;
    const bool hasAlpha = blends || use.cutsOut;
    BFB image;
    BFBProperties& info = image.GetProperties();
    info.mFlags[BFBProperties::kBlends] = blends;
    if (use.cutsOut) {
        info.mFlags[BFBProperties::kTestsAlpha] = 1;
        info.mAlphaFunction = BFPCMaterialDesc::kGreaterEqual;
        info.mAlphaReference = 128;
    }
    info.mFlags[BFBProperties::kHasMipLevels] = hasMipLevels;
    if (use.adds) {
        info.mDestBlend = kOne;
    }
    if (use.framePeriod > 0) {
        info.mFlags[BFBProperties::kIsAnimated] = 1;
        info.mAnimationMode = kOnce;
    }
    if (use.turn != 0) {
        info.mFlags[BFBProperties::kIsAnimated] = 1;
        info.mAnimationMode = AnimatedTextureEffect::kRotate;
    }
    image.SetFromPixels(picture.GetBytes(), picture.width, picture.height, 4,
                        hasAlpha ? BFB::Format::A8R8G8B8 : BFB::Format::R8G8B8);

    // In smaller levels, thin wires are too faint for the alpha test.
    const std::uint32_t levelCount = std::min(image.GetLevelCount(), use.cutsOut ? 2u : UINT32_MAX);
    constexpr std::uint32_t kVersion = 5; // the first version with blend settings
    std::ostringstream file;
    WriteBytes(file, std::array{kVersion, picture.width, picture.height, 8u, 8u, 8u, hasAlpha ? 8u : 0u});
    const auto write = [&file](std::span<const std::uint8_t> bytes) {
        file.write(reinterpret_cast<const char*>(bytes.data()), std::streamsize(bytes.size()));
    };
    write(image.GetPixels());
    write(std::span(info.mFlags).first(7));
    WriteBytes(file,
               std::array{info.mAnimationMode, info.mSourceBlend, info.mDestBlend, info.mAlphaFunction});
    WriteBytes(file, info.mAlphaReference);
    WriteBytes(file, use.framePeriod);
    WriteBytes(file, std::array{use.turn, 0.0f, 0.0f, 0.0f});
    WriteBytes(file, 0u); // no frames in other files
    WriteBytes(file, std::array{levelCount, use.detail});
    WriteBytes(file, std::uint8_t(0)); // no text
    WriteBytes(file, info.mNumber);
    for (std::uint32_t level = 1; level <= levelCount; ++level) {
        write(image.GetLevel(level));
    }
    return file.str();
}

// Draws a picture and its copies, each showing another model.
static bool MakeIcons(const BFXMLTag& tag, const PictureSource& first, const BFXMLTag& models,
                      const DataFolders& folders)
{
    const auto write = [&](const PictureSource& source) {
        const BFXMLTag* const model = FindModel(models, source.mModel);
        if (!model) {
            return false;
        }
        const ModelSource thing = ReadModel(*model, source.mModel, &models, true);
        return WritePicture(DrawIcon(thing, source.mWidth, source.mHeight), source, folders);
    };
    return write(first) && std::ranges::all_of(tag.Children(), [&](const BFXMLTag& copy) {
               PictureSource source = first;
               source.ParseXML(copy);
               return write(source);
           });
}

static bool MakePicture(const BFXMLTag& tag, const BFXMLTag& models, const DataFolders& folders)
{
    PictureSource first;
    first.ParseXML(tag);
    if (!first.mModel.IsEmpty()) {
        return MakeIcons(tag, first, models, folders);
    }
    if (first.mFrames > 1) {
        return WritePicture(PaintFrames(tag, first), first, folders);
    }
    std::vector<PictureLayer> layers;
    std::vector<const BFXMLTag*> pieces, copies;
    for (const BFXMLTag& child : tag.Children()) {
        if (child.GetName() == "Copy") {
            copies.push_back(&child);
        } else if (child.GetName() == "Piece") {
            pieces.push_back(&child);
        } else {
            layers.emplace_back().ParseXML(child);
        }
    }
    if (layers.empty()) {
        layers.emplace_back().mFade = 1; // transparent between the pieces
    }
    if (!ArePiecesApart(pieces, first)) {
        return false;
    }
    const auto write = [&](const PictureSource& source) {
        PaintedPicture picture = Paint(layers, first.mWidth, first.mHeight);
        for (const BFXMLTag* const piece : pieces) {
            PaintPiece(*piece, picture);
        }
        return WritePicture(std::move(picture), source, folders);
    };
    const auto writeCopy = [&](const BFXMLTag* copy) {
        PictureSource source = first;
        source.ParseXML(*copy);
        const std::size_t shared = layers.size();
        for (const BFXMLTag& own : copy->Children()) { // painted over the shared ones
            PictureLayer& layer = layers.emplace_back();
            layer.mPoints = GetText(*copy, "points"); // the default outline
            layer.ParseXML(own);
        }
        const bool isWritten = write(source);
        layers.resize(shared);
        return isWritten;
    };
    return write(first) && std::ranges::all_of(copies, writeCopy);
}

bool MakePictures(const DataFolders& folders)
{
    BFXMLDocument solids;
    const BFXMLTag* const models = ParseSource(folders.from / "sample-src/models.xml", "Models", solids);
    if (!models) {
        return false;
    }
    for (const char* const file : {"pictures.xml", "pictures-things.xml", "pictures-suppliers.xml",
                                   "pictures-hud.xml", "pictures-effects.xml"}) {
        BFXMLDocument document;
        const BFXMLTag* const pictures =
            ParseSource(folders.from / "sample-src" / file, "Pictures", document);
        if (!pictures || !std::ranges::all_of(pictures->Children(), [&](const BFXMLTag& tag) {
                return MakePicture(tag, *models, folders);
            })) {
            return false;
        }
    }
    return true;
}
