// startup_bench.cpp: the processor time of one start and stop of the engine on a system with 2,000 fonts.
#include "morvelant.h"

#include <fontconfig/fontconfig.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <map>
#include <string>
#include <vector>

namespace fs = std::filesystem;

/// Big-endian numbers, as font files hold them.
struct Bytes : std::string {
    // Writes the low 16 bits and drops the rest, so a negative argument comes out as two's
    // complement: 1 - 'A' is -64 and is written as FF C0.
    Bytes& U16(uint32_t value) {
        push_back(static_cast<char>(value >> 8));
        push_back(static_cast<char>(value));
        return *this;
    }
    Bytes& U32(uint32_t value) { return U16(value >> 16).U16(value); }
    Bytes& Zeros(size_t count) { return append(count, '\0'), *this; }
};

/// A TrueType font of two empty glyphs.
static Bytes MakeFont(const std::string& family) {
    Bytes cmap, head, hhea, hmtx, loca, maxp, name, post, texts;
    // The sizes are counted by hand: the subtable starts at 12, after a header of 4 bytes and a
    // record of 8, and takes 32 bytes with its two segments. Another segment would change the 32
    // and the segment and search numbers after it.
    cmap.U16(0).U16(1).U16(3).U16(1).U32(12).U16(4).U16(32).U16(0).U16(4).U16(4).U16(1).U16(0);
    // A glyph number is the character plus the delta, modulo 65536: 'A' gives 65 - 64 = 1, and the
    // closing segment 0xFFFF gives 0.
    cmap.U16('A').U16(0xFFFF).U16(0).U16('A').U16(0xFFFF).U16(1 - 'A').U16(1).U16(0).U16(0);
    head.U32(0x10000).U32(0x10000).U32(0).U32(0x5F0F3CF5).U16(0).U16(1000).Zeros(34);
    hhea.U32(0x10000).U16(800).U16(0xFF38).U16(0).U16(500).Zeros(22).U16(1);
    hmtx.U16(500).U16(0).U16(0);
    // Three offsets of 16 bits for two glyphs; start and end are equal, so neither glyph has an
    // outline.
    loca.Zeros(6);
    maxp.U32(0x10000).U16(2).Zeros(26);
    post.U32(0x30000).Zeros(28);
    // The map keeps the records sorted by number, as the name table demands.
    const std::map<int, std::string> names = {{1, family}, {2, "Regular"}, {4, family}};
    name.U16(0).U16(names.size()).U16(6 + 12 * names.size());
    for (const auto& [id, text] : names) {
        // Length and offset count bytes, two for a character: "Family 7" takes 16 at 0, "Regular"
        // 14 at 16, and the full name starts at 30.
        name.U16(3).U16(1).U16(0x409).U16(id).U16(2 * text.size()).U16(texts.size());
        for (char c : text) texts.U16(c);
    }
    name += texts;

    const std::pair<const char*, const Bytes&> tables[] = {{"cmap", cmap}, {"glyf", loca}, {"head", head},
                                                           {"hhea", hhea}, {"hmtx", hmtx}, {"loca", loca},
                                                           {"maxp", maxp}, {"name", name}, {"post", post}};
    Bytes font, data;
    // Search numbers for nine tables: 128 is 16 times 8, the largest power of two not above 9; 3
    // is its exponent, and 16 is 9 * 16 - 128. They have to follow when a table is added.
    font.U32(0x10000).U16(std::size(tables)).U16(128).U16(3).U16(16);
    for (const auto& [tag, table] : tables) {
        font.append(tag).append(4, '\0');
        // The first table starts at 12 + 9 * 16 = 156. The length is written without the padding,
        // while data grows to a multiple of four: the 6 bytes of glyf take up 8.
        font.U32(12 + 16 * std::size(tables) + data.size()).U32(table.size());
        data.append(table).resize((data.size() + 3) & ~size_t{3});
    }
    font += data;
    return font;
}

static void MakeFonts(const fs::path& folder, int count) {
    fs::create_directories(folder / "fonts");
    for (int i = 0; i < count; ++i) {
        const std::string family = "Family " + std::to_string(i);
        std::ofstream(folder / "fonts" / (family + ".ttf"), std::ios::binary) << MakeFont(family);
    }
    std::ofstream(folder / "fonts.conf") << "<fontconfig><dir>" << (folder / "fonts").string() << "</dir><cachedir>"
                                         << (folder / "cache").string() << "</cachedir></fontconfig>";
    // The forked children inherit this, so their fontconfig reads the made fonts alone.
    setenv("FONTCONFIG_FILE", (folder / "fonts.conf").c_str(), 1);
}

static int ListFonts() {
    FcPattern* all = FcPatternCreate();
    FcObjectSet* wanted = FcObjectSetBuild(FC_FILE, FC_FAMILY, nullptr);
    FcFontSet* fonts = FcFontList(nullptr, all, wanted);
    return fonts ? fonts->nfont : 0;
}

/// Milliseconds of processor time of a fresh process that makes the call; the median of several.
template <class Call>
static double MeasureProcess(Call call) {
    std::vector<double> times;
    for (int i = 0; i < 11; ++i) {
        const pid_t child = fork();
        if (!child) call(), _exit(0);
        rusage usage{};
        wait4(child, nullptr, 0, &usage);
        times.push_back((usage.ru_utime.tv_sec + usage.ru_stime.tv_sec) * 1e3 +
                        (usage.ru_utime.tv_usec + usage.ru_stime.tv_usec) / 1e3);
    }
    std::nth_element(times.begin(), times.begin() + times.size() / 2, times.end());
    return times[times.size() / 2];
}

int main() {
    constexpr int count = 2000;
    constexpr double limit = 50;
    std::string name = (fs::temp_directory_path() / "fonts.XXXXXX").string();
    const fs::path folder = mkdtemp(name.data());
    MakeFonts(folder, count);
    // Also lets fontconfig write its cache, as on any system in use.
    const bool found = WEXITSTATUS([] {
        // The listing runs in a child, so that this process stays without loaded fonts; otherwise
        // the children measured later would inherit them. Exit code 1 means that the count was
        // right.
        const pid_t child = fork();
        if (!child) _exit(ListFonts() == count);
        int status = 0;
        waitpid(child, &status, 0);
        return status;
    }());

    const double list = MeasureProcess(ListFonts);
    const double start = MeasureProcess([] { qmInitialize(), qmUninitialize(0); });
    fs::remove_all(folder);
    if (!found) return std::puts("fontconfig does not see the fonts"), 1;
    // The font list is subtracted, so that the limit covers what the engine adds to it.
    const bool fast = start - list <= limit;
    std::printf("start and stop with %d fonts %38.1f ms, font list alone %.1f ms (at most %.0f ms more)%s\n", count,
                start, list, limit, fast ? "" : "  TOO SLOW");
    return !fast;
}
