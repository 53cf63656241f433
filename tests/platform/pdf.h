// pdf.h: what the printer has written.
#pragma once

#include <zlib.h>

#include <filesystem>
#include <fstream>
#include <iterator>
#include <string>

/// What the file tells a reader to draw on its first page; empty when there is none.
inline std::string ReadPdfPage(const std::filesystem::path& file) {
    std::ifstream stream(file, std::ios::binary);
    const std::string bytes{std::istreambuf_iterator<char>(stream), {}};
    const size_t start = bytes.find("stream\n");
    if (start == bytes.npos) return "";
    std::string text(1 << 20, '\0');
    z_stream inflater{};
    inflateInit(&inflater);
    inflater.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(&bytes[start + 7]));
    inflater.avail_in = static_cast<uInt>(bytes.size() - start - 7);
    inflater.next_out = reinterpret_cast<Bytef*>(text.data());
    inflater.avail_out = static_cast<uInt>(text.size());
    inflate(&inflater, Z_FINISH);
    text.resize(inflater.total_out);
    inflateEnd(&inflater);
    return text;
}
