// free_image.cpp: picture files through the FreeImage library.
#include "display/dib.h"
#include "foundation/lasting.h"
#include "foundation/paths.h"
#include "platform/dialogs/dialog.h"
#include "platform/system/files.h"
#include "platform/system/module.h"
#include "raster/libraries.h"

#include <algorithm>
#include <cstdio>
#include <cstring>
#include <string>
#include <vector>

namespace {

struct FIBITMAP;
// Unknown is what the library answers for a format it can't tell, and GetFormatToWrite uses it too
// for an extension it has no entry for. Gif has a name because saving treats it apart.
constexpr int32_t Unknown = -1, Gif = 25;

/// How the library reaches a file that is not its own.
struct FileAccess {
    // The library reads this struct by position, so these four have to stay in the order read,
    // write, seek, tell.
    unsigned (*read)(void* to, unsigned size, unsigned count, FILE* file);
    unsigned (*write)(const void* from, unsigned size, unsigned count, FILE* file);
    int (*seek)(FILE* file, long offset, int origin);
    long (*tell)(FILE* file);
};
// SaveToHandle gets this table together with a FILE* and calls back through it, so the library
// writes with the C runtime in which we opened the file. The lambdas only narrow size_t to the
// unsigned that the library expects.
constexpr FileAccess Access = {
    [](void* to, unsigned size, unsigned count, FILE* file) {
        return static_cast<unsigned>(std::fread(to, size, count, file));
    },
    [](const void* from, unsigned size, unsigned count, FILE* file) {
        return static_cast<unsigned>(std::fwrite(from, size, count, file));
    },
    std::fseek,
    std::ftell,
};

/// The functions of the library that we need. When one is missing there is no library for us.
struct FreeImage {
    // The pointers below lead into this module, so both are kept in one object and end together.
    Module module;
    // None of these pointers has a value until FindFunctions has filled it. It stops at the first
    // missing name and leaves the rest unset, so an object for which it fails must not be used.
    void (*Initialise)(int32_t local_plugins_only);
    void (*DeInitialise)();
    int32_t (*GetFileType)(const char* path, int32_t unused);
    int32_t (*GetFIFFromFilename)(const char* path);
    int32_t (*FIFSupportsReading)(int32_t format);
    FIBITMAP* (*Load)(int32_t format, const char* path, int32_t flags);
    int32_t (*SaveToHandle)(int32_t format, FIBITMAP* picture, const FileAccess* access, FILE* file, int32_t flags);
    FIBITMAP* (*Allocate)(int32_t width, int32_t height, int32_t bits, uint32_t red, uint32_t green, uint32_t blue);
    void (*Unload)(FIBITMAP* picture);
    int32_t (*GetImageType)(FIBITMAP* picture);
    BITMAPINFOHEADER* (*GetInfoHeader)(FIBITMAP* picture);
    uint8_t* (*GetBits)(FIBITMAP* picture);
    RGBQUAD* (*GetPalette)(FIBITMAP* picture);
    uint32_t (*GetColorsUsed)(FIBITMAP* picture);
    FIBITMAP* (*ColorQuantize)(FIBITMAP* picture, int32_t method);

    /// Null when it is not loaded.
    static KwLasting<std::unique_ptr<FreeImage>> loaded;

    explicit FreeImage(Module from) : module(std::move(from)) {}
    bool FindFunctions();
    int32_t FindFormat(const char* path) const;

    // The type of the function comes from the pointer that is passed in, so a wrong declaration
    // above is not noticed here. "Load" is looked up as "FreeImage_Load".
    template <class Function>
    bool Find(const char* name, Function& function) const {
        function = module.Find<Function>((std::string("FreeImage_") + name).c_str());
        return function;
    }
};
constinit KwLasting<std::unique_ptr<FreeImage>> FreeImage::loaded;

bool FreeImage::FindFunctions() {
    return Find("Initialise", Initialise) && Find("DeInitialise", DeInitialise) && Find("GetFileType", GetFileType) &&
           Find("GetFIFFromFilename", GetFIFFromFilename) && Find("FIFSupportsReading", FIFSupportsReading) &&
           Find("Load", Load) && Find("SaveToHandle", SaveToHandle) && Find("Allocate", Allocate) &&
           Find("Unload", Unload) && Find("GetImageType", GetImageType) && Find("GetInfoHeader", GetInfoHeader) &&
           Find("GetBits", GetBits) && Find("GetPalette", GetPalette) && Find("GetColorsUsed", GetColorsUsed) &&
           Find("ColorQuantize", ColorQuantize);
}

/// By the content, and where that tells nothing by the name.
int32_t FreeImage::FindFormat(const char* path) const {
    const int32_t format = GetFileType(path, 0);
    return format == Unknown ? GetFIFFromFilename(path) : format;
}

/// The library for TIFF files writes to the error output of the host about each file. It is kept quiet while one lives.
class QuietTiff {
public:
    // The handler is one for the whole TIFF library, so the one found here is remembered and put
    // back at the end, also on an early return. Where the module does not offer the function,
    // nothing is changed. Two of these must end in the reverse order of their start, or the wrong
    // handler stays.
    explicit QuietTiff(const Module& module) : set_handler(module.Find<SetHandler>("TIFFSetErrorHandler")) {
        if (set_handler) before = set_handler(nullptr);
    }
    ~QuietTiff() {
        if (set_handler) set_handler(before);
    }
    // A copy would put the handler back a second time, perhaps while another one still needs
    // quiet.
    QuietTiff(const QuietTiff&) = delete;

private:
    using Handler = void (*)();
    using SetHandler = Handler (*)(Handler);
    const SetHandler set_handler;
    Handler before = nullptr;
};

/// A picture of the library.
class Picture {
public:
    // Takes over the picture and unloads it at the end. Null is allowed, so the result of a
    // library call can be passed in directly and tested afterwards. The library is held by
    // reference and has to outlive this.
    Picture(const FreeImage& library, FIBITMAP* picture) : library(library), picture(picture) {}
    ~Picture() {
        if (picture) library.Unload(picture);
    }
    Picture(const Picture&) = delete;
    operator FIBITMAP*() const { return picture; }

private:
    const FreeImage& library;
    FIBITMAP* const picture;
};

}  // namespace

// A second call while the library is loaded returns at once, so Initialise runs once for each
// loading. After a failure the pointer is null again: saving and loading then refuse, the dialogs
// offer BMP only, and a later call tries anew.
bool ImgLoadFreeImage() {
    std::unique_ptr<FreeImage>& library = *FreeImage::loaded;
    if (library) return true;
    library = std::make_unique<FreeImage>(Module(u"FreeImage.dll"));
    // Nonzero keeps the library to its built-in formats; it does not go looking for plugin files.
    constexpr int32_t local_plugins_only = 1;
    if (library->FindFunctions())
        library->Initialise(local_plugins_only);
    else
        library.reset();
    return library != nullptr;
}

void ImgFreeFreeImage() {
    std::unique_ptr<FreeImage>& library = *FreeImage::loaded;
    // DeInitialise lies in the module, so it has to be called before reset lets go of it. Without
    // a library this does nothing.
    if (library) library->DeInitialise();
    library.reset();
}

// The picture is emptied first, so after false the caller does not find the old one in it.
bool ImgLoadWithFreeImage(std::u16string_view name, CKwDib& picture) {
    const FreeImage* const library = FreeImage::loaded->get();
    picture.Free();
    if (!library) return false;
    // Made before the picture is read and, being declared earlier, ended after it is unloaded, so
    // the TIFF library is quiet all that time.
    const QuietTiff quiet(library->module);
    const std::string path = NativePath(name);
    const int32_t format = library->FindFormat(path.c_str());
    // A format can be recognised and still have no reader.
    if (format == Unknown || !library->FIFSupportsReading(format)) return false;
    const Picture read(*library, library->Load(format, path.c_str(), 0));
    // The others hold heights, measurements or more than 8 bits for a colour.
    constexpr int32_t standard_type = 1;
    // The order matters: a null picture must not reach GetImageType, and SetFormat has to succeed
    // before the palette and the pixels below have a place to go.
    if (!read || library->GetImageType(read) != standard_type || !picture.SetFormat(*library->GetInfoHeader(read)))
        return false;
    // Pictures without a palette give null. The smaller count wins, so neither array is overrun:
    // 16 colours in the file and room for 256 copy 16.
    if (const RGBQUAD* colors = library->GetPalette(read))
        std::copy_n(colors, std::min(library->GetColorsUsed(read), picture.CountColors()), picture.palette);
    // Both sides keep the rows as a Windows bitmap does, each filled up to a multiple of 4 bytes,
    // so one copy takes them all. With 24 bits and 5 columns a row has 15 bytes and takes 16;
    // three rows make 48.
    std::memcpy(picture.pixels.get(), library->GetBits(read), picture.header.biSizeImage);
    picture.FindAlpha();
    return true;
}

// The numbers are those of the library. The comparison is exact, so extensions must come in lower
// case and without the dot: "tiff" gives 18, "tga" gives Unknown and is then not saved.
static int32_t GetFormatToWrite(std::u16string_view extension) {
    constexpr struct {
        std::u16string_view extension;
        int32_t format;
    } formats[] = {{u"bmp", 0}, {u"png", 13}, {u"gif", Gif}, {u"jpg", 2},  {u"jpeg", 2},
                   {u"jif", 2}, {u"jpe", 2},  {u"tif", 18},  {u"tiff", 18}};
    for (const auto& one : formats)
        if (one.extension == extension) return one.format;
    return Unknown;
}

// The pixels go into a bitmap of the library, from there into a draft beside the target, and only
// a complete draft takes the name: "plan.png" is first written as "plan.png.part".
bool ImgSaveWithFreeImage(const CKwDib& picture, std::u16string_view name) {
    const FreeImage* const library = FreeImage::loaded->get();
    const int32_t format = GetFormatToWrite(KwGetFileExt(name));
    if (!library || format == Unknown || !picture.HasPixels()) return false;
    const BITMAPINFOHEADER& header = picture.header;
    const Picture copy(*library, library->Allocate(header.biWidth, header.biHeight, header.biBitCount, 0, 0, 0));
    if (!copy) return false;
    // The size is that of our picture. It fits because the copy was allocated with the same width,
    // height and bits, which give the same rows.
    std::memcpy(library->GetBits(copy), picture.pixels.get(), header.biSizeImage);
    if (RGBQUAD* colors = library->GetPalette(copy)) std::copy_n(picture.palette, picture.CountColors(), colors);

    // Until it is complete, the old file stays.
    const std::u16string draft = std::u16string(name) + u".part";
    // Opened for reading as well, since the library is also given a way to read and may go back to
    // what it has written.
    FILE* const file = std::fopen(NativeNewPath(draft).c_str(), "w+b");
    if (!file) return false;
    const QuietTiff quiet(library->module);
    // Null is accepted and counts as not saved, because ColorQuantize can fail.
    const auto save = [&](FIBITMAP* pixels) {
        return pixels && library->SaveToHandle(format, pixels, &Access, file, 0);
    };
    constexpr int32_t wu_method = 0;
    // A GIF has at most 256 colours, so the picture is reduced first. The reduced one is a
    // temporary that lives until save has returned and is then unloaded.
    const bool saved = format == Gif ? save(Picture(*library, library->ColorQuantize(copy, wu_method))) : save(copy);
    // The library does not tell when the disk is full.
    const bool complete = !std::ferror(file);
    // Closing comes first, whatever the other results: it writes what is still buffered, which can
    // fail, and an open file can't be renamed on Windows. The error mark had to be read before, as
    // the FILE is gone afterwards.
    if (std::fclose(file) == 0 && complete && saved && RenameFile(draft, name)) return true;
    DeleteFile(draft);
    return false;
}

/* File dialogs. */

static constexpr std::u16string_view OnlyBmp = u"Windows bitmap  (*.bmp)|*.bmp";

// Each entry ends in a bar, which ImgOpenFilter relies on when it joins them and cuts out the
// patterns. Entries with the same patterns have to be neighbours, as only the one before is
// compared.
static constexpr std::u16string_view Readable[] = {
    u"Windows or OS/2 Bitmap File (*.BMP)|*.bmp|",
    u"Dr. Halo (*.CUT)|*.cut|",
    u"DirectDraw Surface (*.DDS)|*.dds|",
    u"ILM OpenEXR (*.EXR)|*.exr|",
    u"Raw Fax format CCITT G3 (*.G3)|*.g3|",
    u"Graphics Interchange Format (*.GIF)|*.gif|",
    u"High Dynamic Range (*.HDR)|*.hdr|",
    u"Windows Icon (*.ICO)|*.ico|",
    u"Amiga IFF (*.IFF, *.LBM)|*.iff;*.lbm|",
    u"JPEG-2000 codestream (*.J2K, *.J2C)|*.j2k;*.j2c|",
    u"JPEG Network Graphics (*.JNG)|*.jng|",
    u"JPEG-2000 File Format (*.JP2)|*.jp2|",
    u"Independent JPEG Group (*.JPG, *.JIF, *.JPEG, *.JPE)|*.jpg;*.jpeg;*.jif;*.jpe|",
    u"Commodore 64 Koala format (*.KOA)|*.koa|",
    u"Multiple Network Graphics (*.MNG)|*.mng|",
    u"Portable Bitmap (ASCII) (*.PBM)|*.pbm|",
    u"Portable Bitmap (BINARY) (*.PBM)|*.pbm|",
    u"Kodak PhotoCD (*.PCD)|*.pcd|",
    u"Zsoft Paintbrush PCX bitmap format (*.PCX)|*.pcx|",
    u"Portable Floatmap (*.PFM)|*.pfm|",
    u"Portable Graymap (ASCII) (*.PGM)|*.pgm|",
    u"Portable Graymap (BINARY) (*.PGM)|*.pgm|",
    u"Macintosh PICT (*.PCT, *.PICT, *.PIC)|*.pct;*.pict;*.pic|",
    u"Portable Network Graphics (*.PNG)|*.png|",
    u"Portable Pixelmap (ASCII) (*.PPM)|*.ppm|",
    u"Portable Pixelmap (BINARY) (*.PPM)|*.ppm|",
    u"Adobe Photoshop (*.PSD)|*.psd|",
    u"Sun Rasterfile (*.RAS)|*.ras|",
    u"RAW camera image (*.RAW)|*.raw|",
    u"Silicon Graphics SGI image format (*.SGI)|*.sgi|",
    u"Truevision Targa files (*.TGA, *.TARGA)|*.tga;*.targa|",
    u"Tagged Image File Format (*.TIF, *.TIFF)|*.tif;*.tiff|",
    u"Wireless Bitmap (*.WBMP)|*.wbmp|",
    u"X11 Bitmap Format (*.XBM)|*.xbm|",
    u"X11 Pixmap Format (*.XPM)|*.xpm|",
};

std::u16string ImgOpenFilter() {
    if (!*FreeImage::loaded) return std::u16string(OnlyBmp);
    std::u16string all, types;
    std::u16string_view before;
    for (const std::u16string_view type : Readable) {
        types += type;
        // From "Windows Icon (*.ICO)|*.ico|" the first bar leaves "*.ico|", and without the last
        // bar "*.ico".
        std::u16string_view patterns = type.substr(type.find(u'|') + 1);
        patterns.remove_suffix(1);
        // Some formats have two kinds with one extension.
        if (patterns != before) all += (all.empty() ? u"" : u";") + std::u16string(patterns);
        before = patterns;
    }
    // The first choice covers all patterns at once, "*.bmp;*.cut;" and so on, and the single
    // formats follow. The two PBM entries add "*.pbm" to it once.
    return GetOwnText(u"TYPE_IMAGES") + (u'|' + all) + u'|' + types;
}

// Has to be a format that ImgSaveFilter offers in the same state.
const char16_t* ImgSaveExtension() { return *FreeImage::loaded ? u"png" : u"bmp"; }

// Each extension offered here needs an entry in GetFormatToWrite, or saving under it fails.
std::u16string ImgSaveFilter() {
    if (!*FreeImage::loaded) return std::u16string(OnlyBmp);
    return u"Windows bitmap  (*.bmp)|*.bmp|"
           u"Portable Network Graphics (*.PNG)|*.png|"
           u"Graphics Interchange Format (*.GIF)|*.gif|"
           u"JPEG (*.JPG, *.JIF, *.JPEG, *.JPE)|*.jpg;*.jpeg;*.jif;*.jpe|"
           u"Tagged Image File Format (*.TIF, *.TIFF)|*.tif;*.tiff|";
}
