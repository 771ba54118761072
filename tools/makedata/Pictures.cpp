#include "common/code/core/BFB.h"
#include "common/code/core/BFBinaryStream.h"
#include "common/code/core/BFBitmapFile.h"
#include "common/code/core/BFXMLDocument.h"
#include "tools/makedata/Painter.h"
#include "tools/makedata/Parts.h"

#include <sstream>

namespace {

struct PictureSource : DataRecord<PictureSource> {
    static const Form<PictureSource> kForm;

    BFString mFile;
    std::uint32_t mWidth = 0, mHeight = 0;
    BFVector3 mTint = {255, 255, 255}; // 255 leaves a colour as it is
    bool mBlends = false;
    bool mMipLevels = true; // not for what is always seen at its own size
};
constinit const Form<PictureSource> PictureSource::kForm = {
    .fields{
        {"file", Into<&PictureSource::mFile>},
        {"width", Into<&PictureSource::mWidth>},
        {"height", Into<&PictureSource::mHeight>},
        {"tint", Into<&PictureSource::mTint, HexColor>},
        {"blends", Into<&PictureSource::mBlends>},
        {"mipLevels", Into<&PictureSource::mMipLevels>},
    },
};

std::string MakeBitmap(const PaintedPicture& picture)
{
    std::vector<std::uint8_t> pixels;
    for (const auto [alpha, blue, green, red] : picture.pixels) {
        pixels.insert(pixels.end(), {blue, green, red, alpha});
    }
    BFBitmapFile bitmap;
    bitmap.SetFromPixels(pixels, picture.width, picture.height, picture.width * 4);
    std::ostringstream file;
    bitmap.WriteBin(file);
    return file.str();
}

bool WritePicture(PaintedPicture picture, const PictureSource& source, const DataFolders& folders)
{
    const auto tint = [](std::uint8_t& part, float by) { part = std::uint8_t(float(part) * by / 255); };
    for (BFPixel& pixel : picture.pixels) {
        tint(pixel.red, source.mTint.x);
        tint(pixel.green, source.mTint.y);
        tint(pixel.blue, source.mTint.z);
    }
    return WriteDataFile(folders.to / source.mFile.GetText(),
                         source.mFile.EndsWith(".bmp")
                             ? MakeBitmap(picture)
                             : MakeTexture(picture, source.mBlends, source.mMipLevels));
}

} // namespace

std::string MakeTexture(const PaintedPicture& picture, bool blends, bool hasMipLevels)
{
    BFB image;
    BFBProperties& info = image.GetProperties();
    info.mFlags[BFBProperties::kBlends] = blends;
    info.mFlags[BFBProperties::kHasMipLevels] = hasMipLevels;
    image.SetFromPixels(picture.GetBytes(), picture.width, picture.height, 4,
                        blends ? BFB::Format::A8R8G8B8 : BFB::Format::R8G8B8);

    constexpr std::uint32_t kVersion = 5; // the first that says how a texture blends
    std::ostringstream file;
    WriteBytes(file, std::array{kVersion, picture.width, picture.height, 8u, 8u, 8u, blends ? 8u : 0u});
    const auto write = [&file](std::span<const std::uint8_t> bytes) {
        file.write(reinterpret_cast<const char*>(bytes.data()), std::streamsize(bytes.size()));
    };
    write(image.GetPixels());
    write(std::span(info.mFlags).first(7));
    WriteBytes(file,
               std::array{info.mAnimationMode, info.mSourceBlend, info.mDestBlend, info.mAlphaFunction});
    WriteBytes(file, info.mAlphaReference);
    WriteBytes(file, std::array<std::uint32_t, 6>{}); // a still picture
    WriteBytes(file, std::array{image.GetLevelCount(), info.mDetail});
    WriteBytes(file, std::uint8_t(0)); // no text
    WriteBytes(file, info.mNumber);
    for (std::uint32_t level = 1; level <= image.GetLevelCount(); ++level) {
        write(image.GetLevel(level));
    }
    return file.str();
}

bool MakePictures(const DataFolders& folders)
{
    BFXMLDocument document;
    const BFXMLTag* const pictures =
        ParseSource(folders.from / "sample-src/pictures.xml", "Pictures", document);
    if (!pictures) {
        return false;
    }
    for (const BFXMLTag& tag : pictures->Children()) {
        PictureSource first;
        first.ParseXML(tag);
        std::vector<PictureLayer> layers;
        std::vector<PictureSource> all = {first};
        for (const BFXMLTag& child : tag.Children()) {
            if (child.GetName() == "Copy") {
                all.emplace_back(first).ParseXML(child);
            } else {
                layers.emplace_back().ParseXML(child);
            }
        }
        const PaintedPicture picture = Paint(layers, first.mWidth, first.mHeight);
        for (const PictureSource& one : all) {
            if (!WritePicture(picture, one, folders)) {
                return false;
            }
        }
    }
    return true;
}
