/*
 * Holds a picture in memory and moves it to and from BMP files, memory blocks and the clipboard.
 * Loading from a BMP file or from memory goes through ReadBmp, which checks the file's head, and
 * then ReadPicture; a clipboard block goes to ReadPicture directly. That one takes its memory
 * through SetFormat, which keeps header, stride and pixels in agreement, then copies palette and
 * rows and looks for alpha. Loaders free the old picture first, so after a failure there is none.
 * Saving writes head, whole palette and rows in this order, on which the offset in the head
 * relies.
 */
#include "display/dib.h"

#include "foundation/paths.h"
#include "platform/dialogs/dialog.h"
#include "platform/system/files.h"
#include "platform/windows/input.h"

#include <cmath>
#include <cstring>

static constexpr size_t FileHeaderSize = 14, InfoHeaderSize = sizeof(BITMAPINFOHEADER);
static constexpr size_t HeadSize = CKwDib::FileHeadSize;
static_assert(HeadSize == FileHeaderSize + InfoHeaderSize);

void CKwDib::GetPixelRGB(int32_t x, int32_t y, uint8_t& red, uint8_t& green, uint8_t& blue) const {
    const uint8_t* pixel = GetRow(y) + size_t{3} * static_cast<size_t>(x);
    blue = pixel[0];
    green = pixel[1];
    red = pixel[2];
}

bool CKwDib::SetPalColor(int32_t index, uint8_t red, uint8_t green, uint8_t blue) {
    // At 24 and 32 bits CountColors is 0, so every index is refused.
    if (index < 0 || !header.biBitCount || static_cast<uint32_t>(index) >= CountColors()) return false;
    palette[index] = {blue, green, red, 0};
    return true;
}

double CKwDib::GetAspect() const {
    // Without a picture the height is 0; the huge number stands in for a division by it.
    return header.biHeight > 0 ? static_cast<double>(header.biWidth) / header.biHeight : 1e9;
}

/* Making pictures. */

void CKwDib::Free() {
    header = {};
    std::fill(std::begin(palette), std::end(palette), RGBQUAD{});
    pixels.reset();
    stride = 0;
    file_size = 0;
    has_alpha = false;
}

static uint64_t GetRowSize(int32_t width, int bits) {
    // Rounds up to whole groups of 32 bits: 5 pixels of 24 bits are 120 bits, (120 + 31) / 32 = 4
    // groups, 16 bytes. In 64 bits, since a large width times 32 does not fit into 32.
    return (static_cast<uint64_t>(bits) * static_cast<uint64_t>(width) + 31) / 32 * 4;
}

BITMAPINFOHEADER CKwDib::GetFormat(int32_t width, int32_t height, int32_t bit_count) {
    constexpr LONG dots_per_meter = 5905;  // 150 to the inch
    return {.biSize = InfoHeaderSize,
            .biWidth = width,
            .biHeight = height,
            .biPlanes = 1,
            .biBitCount = static_cast<WORD>(bit_count),
            .biSizeImage = static_cast<DWORD>(GetRowSize(width, bit_count) * static_cast<uint64_t>(height)),
            .biXPelsPerMeter = dots_per_meter,
            .biYPelsPerMeter = dots_per_meter};
}

bool CKwDib::SetFormat(const BITMAPINFOHEADER& format) {
    // This clears the header as well, so `format` must not be a reference to this picture's own.
    Free();
    const int bits = format.biBitCount;
    const int32_t width = format.biWidth, height = format.biHeight;
    if (bits != 1 && bits != 4 && bits != 8 && bits != 24 && bits != 32) return false;
    // Rows from top to bottom have a negative height; nobody hands us any.
    if (width < 1 || height < 1 || format.biCompression != BI_RGB) return false;
    const uint64_t row = GetRowSize(width, bits), rows = static_cast<uint64_t>(height);
    // The size has to fit into the 32 bits of biSizeImage. Dividing instead of multiplying tests
    // that without a product that could overflow.
    if (row > UINT32_MAX / rows) return false;
    const uint64_t size = row * rows;
    // Zeroed memory matters beyond a clean start: ReadPicture may leave the end of the last row
    // unwritten. It has to come from calloc or malloc, because FreeMemory gives it back with free.
    pixels.reset(static_cast<uint8_t*>(std::calloc(static_cast<size_t>(size), 1)));
    if (!pixels) return false;

    header = format;
    header.biSize = InfoHeaderSize;
    header.biPlanes = 1;
    // Worked out anew, whatever the given header says, because copying and saving take their byte
    // counts from here.
    header.biSizeImage = static_cast<DWORD>(size);
    // ReadPicture copies so many colours into the palette, and a larger number would run past what
    // this depth has. 0 stands for all of them.
    if (header.biClrUsed > CountColors()) header.biClrUsed = 0;
    stride = static_cast<uint32_t>(row);
    return true;
}

bool CKwDib::Create(int32_t width, int32_t height, int32_t bit_count, const void* rows) {
    Free();
    if (width < 2 || height < 2 || (bit_count != 1 && bit_count != 4 && bit_count != 8 && bit_count != 24))
        return false;
    if (!SetFormat(GetFormat(width, height, bit_count))) return false;
    if (bit_count <= 8) {
        // An 8 bit pixel is thus its own grey. At 4 bits only entries 0 to 15 are reached, all of
        // them dark until SetPalColor changes them.
        for (int i = 0; i < 256; ++i) {
            const auto grey = static_cast<BYTE>(i);
            palette[i] = {grey, grey, grey, 0};
        }
    }
    // The rows must be laid out as ours are, padded to 4 bytes and bottom row first, and hold
    // biSizeImage bytes in all.
    if (rows) std::memcpy(pixels.get(), rows, header.biSizeImage);
    return true;
}

bool CKwDib::CopyFrom(const CKwDib& other) {
    // Without this SetFormat would free the very pixels that are to be copied.
    if (this == &other) return true;
    if (other.pixels && !SetFormat(other.header)) return false;
    if (!other.pixels) Free();
    header = other.header;
    std::copy(std::begin(other.palette), std::end(other.palette), palette);
    file_size = other.file_size;
    has_alpha = other.has_alpha;
    transparency = other.transparency;
    transparent_color = other.transparent_color;
    constant_alpha = other.constant_alpha;
    if (pixels) std::memcpy(pixels.get(), other.pixels.get(), header.biSizeImage);
    return true;
}

void CKwDib::FindAlpha() {
    has_alpha = false;
    if (header.biBitCount != 32 || !pixels) return;
    const uint8_t* const end = pixels.get() + header.biSizeImage;
    // One byte other than 0 is enough, so the search stops at the first.
    for (const uint8_t* alpha = pixels.get() + 3; alpha < end && !has_alpha; alpha += 4) has_alpha = *alpha;
}

/* Files. */

/// `colors` begins with the palette. Of the pixels `available` bytes are there, which `read(to, size)` copies.
template <class Read>
bool CKwDib::ReadPicture(const BITMAPINFOHEADER& format, std::span<const uint8_t> colors, uint64_t available,
                         Read read) {
    // Some programs leave out the last bytes of the last row. But no memory is taken for what is not there.
    if (format.biWidth < 1 || format.biHeight < 1) return false;
    // At most one row may be missing, and this is known before SetFormat takes memory: 100 rows of
    // 300 bytes need 29700 bytes here. A depth of 0 counts as 1, else the row size would be 0 and
    // the division fail.
    if (available / GetRowSize(format.biWidth, std::max<int>(format.biBitCount, 1)) + 1 <
        static_cast<uint64_t>(format.biHeight))
        return false;
    if (!SetFormat(format)) return false;
    const size_t count = header.biClrUsed ? header.biClrUsed : CountColors();
    // `colors` may be shorter than the palette; entries that it does not reach stay black from
    // Free.
    if (CountColors()) std::memcpy(palette, colors.data(), std::min(count * sizeof(RGBQUAD), colors.size()));
    const size_t size = header.biSizeImage, there = std::min<uint64_t>(size, available);
    // Stricter than the test above: less than a full row may be missing. Of 30000 bytes in rows of
    // 300, 29701 are enough and 29700 are not.
    if (there + stride > size && read(pixels.get(), there)) {
        FindAlpha();
        return true;
    }
    Free();
    return false;
}

/// `head` is the beginning of a file of that size, and `read_at(offset, to, size)` reads any part of it.
template <class ReadAt>
bool CKwDib::ReadBmp(std::span<const uint8_t> head, uint64_t file_size, ReadAt read_at) {
    if (head.size() < HeadSize || head[0] != 'B' || head[1] != 'M') return false;
    uint32_t offset;
    BITMAPINFOHEADER format;
    std::memcpy(&offset, &head[10], sizeof offset);
    std::memcpy(&format, &head[FileHeaderSize], sizeof format);
    // The offset is tested because the subtraction below would wrap around to a huge number of
    // available bytes.
    if (format.biSize != InfoHeaderSize || offset > file_size) return false;
    return ReadPicture(format, head.subspan(HeadSize), file_size - offset,
                       [&](uint8_t* to, size_t size) { return read_at(offset, to, size); });
}

bool CKwDib::LoadBmp(std::u16string_view path) {
    Free();
    File file(path, File::Read);
    if (!file.IsOpen()) return false;
    // Room for the largest palette, 54 + 1024 bytes, so that one read brings all that ReadBmp
    // needs before the pixels.
    uint8_t head[HeadSize + sizeof palette];
    const size_t size = file.GetSome(head, sizeof head);
    if (!size) {
        const char16_t* text = file.Failed() ? u"MapViewOfFile() error" : u"CreateFileMapping() error";
        MessageBoxW(GetActiveWindow(), text, u"CKwDib::Load", MB_OK);
        return false;
    }
    return ReadBmp({head, size}, file.GetSize(), [&](uint32_t offset, uint8_t* to, size_t bytes) {
        return file.Seek(offset) && file.Get(to, bytes);
    });
}

bool CKwDib::LoadFromMemory(const void* file, size_t size) {
    Free();
    const auto* bytes = static_cast<const uint8_t*>(file);
    // memcpy answers its target, which counts as true. It stays within the file, as ReadPicture
    // asks for no more than what follows the offset.
    return ReadBmp({bytes, size}, size,
                   [&](uint32_t offset, uint8_t* to, size_t count) { return std::memcpy(to, bytes + offset, count); });
}

bool CKwDib::LoadClipboardDib(HGLOBAL block) {
    Free();
    const size_t size = GlobalSize(block);
    const auto* bytes = static_cast<const uint8_t*>(GlobalLock(block));
    BITMAPINFOHEADER format{};
    if (bytes && size >= sizeof format) std::memcpy(&format, bytes, sizeof format);
    bool loaded = false;
    // When the block could not be locked or is too short, biSize is still 0 and fails here.
    if (format.biSize >= sizeof format && format.biSize <= size) {
        // The palette follows the header, which may be longer than ours, and the pixels follow the palette.
        const std::span<const uint8_t> rest(bytes + format.biSize, size - format.biSize);
        // With 8 bits and biClrUsed = 16 the pixels begin 64 bytes after the header, with
        // biClrUsed = 0 after 1024. Deeper pictures have no palette to skip here.
        const size_t most = CountColors(format.biBitCount), colors = most && format.biClrUsed ? format.biClrUsed : most;
        const size_t offset = std::min(colors * sizeof(RGBQUAD), rest.size());
        loaded = ReadPicture(format, rest, rest.size() - offset,
                             [&](uint8_t* to, size_t count) { return std::memcpy(to, rest.data() + offset, count); });
    }
    if (bytes) GlobalUnlock(block);
    return loaded;
}

void CKwDib::GetFileHead(const BITMAPINFOHEADER& format, uint8_t (&head)[FileHeadSize]) {
    // Counts the whole palette even when biClrUsed is smaller, as both ways of saving write all of
    // it: at 8 bits 54 + 1024 = 1078.
    const auto offset = static_cast<uint32_t>(HeadSize + CountColors(format.biBitCount) * sizeof(RGBQUAD));
    const uint32_t size = offset + format.biSizeImage, reserved = 0;
    std::memcpy(head, "BM", 2);
    std::memcpy(head + 2, &size, 4);
    std::memcpy(head + 6, &reserved, 4);
    std::memcpy(head + 10, &offset, 4);
    std::memcpy(head + FileHeaderSize, &format, sizeof format);
}

bool CKwDib::SaveBmp(std::u16string_view path) const {
    if (!pixels) return false;
    uint8_t head[HeadSize];
    GetFileHead(header, head);
    File file(path, File::Write);
    file.Put(head, sizeof head);
    file.Put(palette, CountColors() * sizeof(RGBQUAD));
    file.Put(pixels.get(), header.biSizeImage);
    return file.Close();
}

size_t CKwDib::SaveToMemory(void* buffer) const {
    if (!pixels) return 0;
    const size_t colors = CountColors() * sizeof(RGBQUAD);
    // Callers can ask with null first; the buffer then needs as many bytes as were answered.
    if (buffer) {
        uint8_t head[HeadSize];
        GetFileHead(header, head);
        auto* to = static_cast<uint8_t*>(buffer);
        std::memcpy(to, head, sizeof head);
        std::memcpy(to + sizeof head, palette, colors);
        std::memcpy(to + sizeof head + colors, pixels.get(), header.biSizeImage);
    }
    return HeadSize + colors + header.biSizeImage;
}

bool CKwDib::LoadFile(std::u16string_view path) {
    Free();
    const auto info = GetFileInfo(path);
    if (!info || info->is_folder) return false;
    const bool loaded = KwGetFileExt(path) == u"bmp" ? LoadBmp(path) : ImgLoadWithFreeImage(path, *this);
    // Only set after loading, because LoadBmp calls Free, which makes it 0 again.
    if (loaded) file_size = info->size;
    return loaded;
}

bool CKwDib::SaveFile(std::u16string_view path) const {
    return KwGetFileExt(path) == u"bmp" ? SaveBmp(path) : ImgSaveWithFreeImage(*this, path);
}
