// tin_file.cpp: terrain models in drawings and in files of their own, and points as text.
#include "terrain/tin.h"

#include "foundation/paths.h"
#include "foundation/stream.h"
#include "foundation/text.h"

#include <cstring>
#include <unordered_map>

constexpr int Newest = 8;

/* Whatever is written without a label has none. */

static void WriteFlags(CKwStream& stream, std::initializer_list<bool> flags) {
    for (const bool flag : flags) stream.WriteInt1(nullptr, flag);
}
static void WriteColors(CKwStream& stream, std::initializer_list<uint32_t> colors) {
    for (const uint32_t color : colors) stream.WriteInt4(nullptr, static_cast<int32_t>(color));
}
static void WriteReals(CKwStream& stream, std::initializer_list<double> reals) {
    for (const double real : reals) stream.WriteFloat8(nullptr, real);
}
static void WriteBox(CKwStream& stream, const CGeRect& box) {
    WriteReals(stream, {box.xmin, box.ymin, box.xmax, box.ymax});
}
/// Behind a flag that tells whether there is one.
static void WriteText(CKwStream& stream, std::u16string_view text, size_t most) {
    // An empty text is the flag 0 alone, and ReadText then takes nothing more.
    stream.WriteInt1(nullptr, !text.empty());
    if (!text.empty()) stream.WriteText(nullptr, CutText(text, most));
}

static void ReadFlags(CKwStream& stream, std::initializer_list<bool*> flags) {
    for (bool* flag : flags) *flag = stream.ReadInt1() != 0;
}
static void ReadColors(CKwStream& stream, std::initializer_list<uint32_t*> colors) {
    for (uint32_t* color : colors) *color = static_cast<uint32_t>(stream.ReadInt4());
}
static void ReadReals(CKwStream& stream, std::initializer_list<double*> reals) {
    for (double* real : reals) stream.ReadFloat8(*real);
}
static void ReadBox(CKwStream& stream, CGeRect& box) {
    ReadReals(stream, {&box.xmin, &box.ymin, &box.xmax, &box.ymax});
}
static std::u16string ReadText(CKwStream& stream, size_t most) {
    return stream.ReadInt1() ? stream.ReadText(most) : std::u16string();
}

constexpr size_t MaxPointText = 510;

// Writes the layout of version 8, field by field as Read expects it. Nothing tells the fields
// apart but their order, so one that is added or moved needs a new version in the sign and a
// condition in Read.
bool CKwTIN::Write(CKwStream& stream) const {
    stream.WriteData(nullptr, "KWTIN008", 8);
    WriteText(stream, name, MaxText);
    WriteText(stream, description, MaxText);
    WriteBox(stream, stored_box);
    const CTinLook& l = look;
    WriteFlags(stream,
               {l.show_points, l.show_point_type, l.stored_flag1, l.show_point_index, l.show_point_z, l.show_triangles,
                l.show_triangle_index, l.fill_triangles, l.show_triangle_vector, l.show_isolines, l.stored_flag2});
    stream.WriteInt4(nullptr, l.min_vector_pixels);
    WriteReals(stream, {l.vector_scale, l.isoline_step, l.stored_real});
    // Read takes this byte as signed: -1 is written as 255 and comes back as -1.
    stream.WriteInt1(nullptr, static_cast<uint8_t>(l.stored_count));
    WriteColors(stream, {l.triangle_color, l.stored_color1, l.triangle_index_color, l.triangle_vector_color,
                         l.isoline_color, l.stored_color2, l.stored_color3});
    const Range& all = GetRange();
    WriteBox(stream, all.plan);
    WriteReals(stream, {all.zmin, all.zmax});

    stream.WriteInt4(nullptr, static_cast<int32_t>(points.GetCount()));
    int32_t index = 0;
    for (CTinPoint* p = points.GetFirst(); p; p = points.GetNext(p)) {
        // Points are numbered anew even though the method is const: indices 7, 3, 9 become 0, 1,
        // 2. Triangles and boundary below name points by these numbers, so the points must come
        // first.
        p->index = index++;
        stream.WriteInt4(nullptr, p->index);
        WriteReals(stream, {p->at.x, p->at.y, p->at.z});
        stream.WriteInt4(nullptr, p->type);
        WriteText(stream, p->GetName(), MaxPointText);
        WriteText(stream, p->GetCode(), MaxPointText);
    }
    stream.WriteInt4(nullptr, static_cast<int32_t>(triangles.GetCount()));
    for (const CTinTrian* t = triangles.GetFirst(); t; t = triangles.GetNext(t)) {
        stream.WriteInt4(nullptr, t->flags);
        for (int i = 0; i < 3; ++i) stream.WriteInt4(nullptr, t->GetCorner(i)->index);
    }
    WriteReals(stream, {boundary_real});
    stream.WriteInt4(nullptr, static_cast<int32_t>(boundary.size()));
    for (const CTinPoint* p : boundary) stream.WriteInt4(nullptr, p->index);
    return !stream.HasError();
}

/// 0 for one that we don't know.
static int ReadVersion(CKwStream& stream) {
    char sign[9] = {};
    if (!stream.ReadData(sign, 8)) return 0;
    // The digit must suit the letters: KWTIN006 gives 6, while KWTIN003 and QMTIN005 give 0.
    for (const auto& [letters, first, last] : {std::tuple("QMTIN00", '1', '4'), {"KWTIN00", '5', '8'}})
        if (!std::memcmp(sign, letters, 7) && first <= sign[7] && sign[7] <= last) return sign[7] - '0';
    return 0;
}

/// Versions 1 and 2 had a table of the types of points.
static void SkipTypes(CKwStream& stream) {
    // Read and dropped, to bring the stream to the number of points. The check for errors ends the
    // loop where a wrong count promises more than there is.
    for (int32_t count = stream.ReadInt4(); count > 0 && !stream.HasError(); --count) {
        stream.ReadId();
        stream.ReadText(MaxPointText);
        ReadText(stream, MaxPointText);
        stream.ReadInt4();
        stream.ReadInt2();
        stream.ReadInt2();
        stream.ReadInt4();
    }
}

// Adds to the points and triangles that the model already holds, and does not undo this on
// failure: QmDbTIN::LoadData clears the model after a failed Load. The version decides which
// fields are there; reading one too many or too few would shift whatever follows.
bool CKwTIN::Read(CKwStream& stream) {
    // Drawings of some versions hold a model without its head.
    const bool headless = stream.versioned && 65 <= stream.file_version && stream.file_version <= 75;
    const int version = headless ? 5 : ReadVersion(stream);
    if (!version) {
        stream.SetError();
        return false;
    }
    if (version <= 4)
        name = stream.ReadText(255);
    else
        name = headless ? std::u16string() : ReadText(stream, MaxText);
    description = ReadText(stream, MaxText);
    ReadBox(stream, stored_box);

    // Starts with the defaults of CTinLook, which stay for fields that the version does not have.
    CTinLook l;
    ReadFlags(stream, {&l.show_points, &l.show_point_type});
    if (version >= 6) ReadFlags(stream, {&l.stored_flag1});
    ReadFlags(stream, {&l.show_point_index, &l.show_point_z, &l.show_triangles, &l.show_triangle_index,
                       &l.fill_triangles, &l.show_triangle_vector, &l.show_isolines});
    if (version >= 7) ReadFlags(stream, {&l.stored_flag2});
    l.min_vector_pixels = stream.ReadInt4();
    ReadReals(stream, {&l.vector_scale, &l.isoline_step});
    // DrawIsolines passes the step on for each triangle it visits, so one that GeIsSize refuses is
    // replaced by 1 here.
    if (!GeIsSize(l.isoline_step)) l.isoline_step = 1;
    if (version >= 8) {
        ReadReals(stream, {&l.stored_real});
        l.stored_count = static_cast<int8_t>(stream.ReadInt1());
    }
    ReadColors(stream, {&l.triangle_color});
    if (version >= 7) ReadColors(stream, {&l.stored_color1});
    ReadColors(stream, {&l.triangle_index_color, &l.triangle_vector_color, &l.isoline_color});
    // Files before version 8 lack this colour and get that of the isolines.
    l.stored_color2 = l.isoline_color;
    if (version >= 8) ReadColors(stream, {&l.stored_color2});
    if (version >= 7) ReadColors(stream, {&l.stored_color3});
    look = l;
    // What the points will tell again, but for a model without any.
    ReadBox(stream, range.plan);
    ReadReals(stream, {&range.zmin, &range.zmax});
    ForgetRange();
    if (version <= 2) SkipTypes(stream);

    // The counts may be wrong: the lists grow with what is really there.
    std::vector<CTinPoint*> read;
    int32_t count = stream.ReadInt4();
    // A negative count would otherwise just skip the loop and be taken for an empty list.
    if (count < 0) stream.SetError();
    while (count-- > 0 && !stream.HasError()) {
        if (version <= 3) stream.ReadId();
        const int32_t index = stream.ReadInt4();
        CGePoint3 at;
        ReadReals(stream, {&at.x, &at.y, &at.z});
        const int32_t type = version >= 4 ? stream.ReadInt4() : CTinPoint::NoType;
        const std::u16string point_name = version >= 4 ? ReadText(stream, MaxPointText) : std::u16string();
        const std::u16string code = ReadText(stream, MaxPointText);
        // Checked before the point is made, so that a half-read one does not get into the list.
        if (stream.HasError()) break;
        auto* point = new CTinPoint(*this, at);
        point->index = index;
        point->type = type;
        point->SetName(point_name);
        point->SetCode(code);
        points.Add(point);
        // Holds the points of this file alone, in their order, as triangles name them by that
        // place and not by index.
        read.push_back(point);
    }
    count = stream.ReadInt4();
    if (count < 0) stream.SetError();
    while (count-- > 0 && !stream.HasError()) {
        const int32_t flags = stream.ReadInt4();
        CTinPoint* corners[3] = {};
        for (CTinPoint*& corner : corners) {
            // As unsigned, -1 becomes 4294967295, so one comparison refuses negative and too large
            // numbers; the corner then stays null.
            const auto index = static_cast<uint32_t>(stream.ReadInt4());
            if (index < read.size()) corner = read[index];
        }
        if (stream.HasError()) break;
        // A null result marks the stream as failed, which ends the loop and makes Read return
        // false.
        CTinTrian* triangle = AddTriangle(corners[0], corners[1], corners[2]);
        if (triangle)
            triangle->flags = flags;
        else
            stream.SetError();
    }
    if (version >= 7) ReadBoundary(stream);
    return !stream.HasError();
}

// Needs the points read before it, since the boundary is stored as their index values.
void CKwTIN::ReadBoundary(CKwStream& stream) {
    boundary.clear();
    ReadReals(stream, {&boundary_real});
    const int32_t count = stream.ReadInt4();
    if (count < 0 || static_cast<uint32_t>(count) > MaxBoundary) stream.SetError();
    if (count == 0 || stream.HasError()) return;
    std::unordered_map<int32_t, CTinPoint*> by_index;
    // Of several points with the same index, try_emplace keeps the first.
    for (CTinPoint* p = points.GetFirst(); p; p = points.GetNext(p)) by_index.try_emplace(p->index, p);
    for (int32_t i = 0; i < count && !stream.HasError(); ++i) {
        // An unknown index is passed over without an error, so boundary may end shorter than
        // count.
        const auto found = by_index.find(stream.ReadInt4());
        if (found != by_index.end()) boundary.push_back(found->second);
    }
}

/* Points as text: name, x, y and z of each on a line of its own. */

bool CKwTIN::ReadPoints(std::u16string_view path) {
    File file(path, File::ReadText);
    if (!file.IsOpen()) return false;
    bool any = false;
    for (std::string line; file.GetLine(line);) {
        const std::u16string text = ToUtf16(line);
        std::u16string_view fields[4];
        size_t count = 0;
        // Takes four fields and drops the rest: "A1,10,20,5.5,note" gives A1, 10, 20 and 5.5. An
        // empty last field counts, because from may equal the size: "A1,10,20," has four fields,
        // "A1,10,20" three.
        for (size_t from = 0; count < 4 && from <= text.size();) {
            const size_t comma = std::min(text.find(u',', from), text.size());
            fields[count++] = std::u16string_view(text).substr(from, comma - from);
            from = comma + 1;
        }
        if (count < 4) continue;
        AddPoint({ParseFloat(fields[1]), ParseFloat(fields[2]), ParseFloat(fields[3])})->SetName(fields[0]);
        any = true;
    }
    // True once a single line gave a point; lines with fewer than four fields are passed over
    // without failing the file.
    return any;
}

/// With up to 5 decimals, and at least one.
static std::u16string FormatCoordinate(double value) {
    std::u16string text = FormatText(u"%.5f", value);
    // "12.50000" is cut behind the 5 to "12.5"; in "3.00000" the last character other than 0 is
    // the point, so the place after it wins and "3.0" remains.
    text.erase(std::max(text.find_last_not_of(u'0'), text.find(u'.') + 1) + 1);
    return text;
}

bool CKwTIN::WritePoints(std::u16string_view path) const {
    File file(path, File::WriteText);
    if (!file.IsOpen()) return false;
    for (const CTinPoint* p = points.GetFirst(); p; p = points.GetNext(p)) {
        std::u16string line(p->GetName());
        // A comma would shift the fields for ReadPoints, and a line end would split the point into
        // two lines: "A,1" is written as "A 1".
        for (char16_t& c : line)
            if (c == u',' || c == u'\r' || c == u'\n') c = u' ';
        for (const double value : {p->at.x, p->at.y, p->at.z}) line += u',' + FormatCoordinate(value);
        file.Put(ToUtf8(line) + '\n');
    }
    return file.Close();
}

/* By the extension. */

bool CKwTIN::Load(std::u16string_view file) {
    const std::u16string extension = KwGetFileExt(file);
    if (extension == u"pnt") return ReadPoints(file);
    CKwStream stream;
    return extension == u"tin" && stream.Open(file, false) && Read(stream);
}

bool CKwTIN::Save(std::u16string_view file) const {
    const std::u16string extension = KwGetFileExt(file);
    // Keeps names and coordinates alone; triangles, types, codes and look do not go into such a
    // file.
    if (extension == u"pnt") return WritePoints(file);
    CKwStream stream;
    if (extension != u"tin" || !stream.Open(file, true)) return false;
    Write(stream);
    stream.Close();
    // Asked after Close, so that an error raised while closing counts too; this also covers Write,
    // whose own result comes from the same state.
    return !stream.HasError();
}
