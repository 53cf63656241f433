// file_read.cpp: reads a drawing in every version of the format that there has been since 31.
#include "database/block_table.h"
#include "database/dim_style.h"
#include "database/drawing.h"
#include "database/file.h"
#include "database/image.h"
#include "database/layer.h"
#include "database/linetype.h"
#include "database/mline_style.h"
#include "database/text_style.h"
#include "database/view.h"
#include "foundation/engine.h"
#include "foundation/options.h"
#include "foundation/stream.h"
#include "foundation/temporary.h"
#include "geometry/point.h"
#include "platform/dialogs/dialog.h"
#include "platform/windows/input.h"

#include <charconv>
#include <cstring>

// Takes the version from the four digits behind the letters: "QMD0062" gives 62. Only the letters
// decide the answer; whether the version will do is for `CheckSignature` and `OpenHead` to say.
bool DbReadSignature(CKwStream& stream) {
    char signature[8] = {};
    stream.ReadData(signature, sizeof signature);
    // `std::from_chars` leaves its target alone when it finds no digit, so the 0 has to be there
    // before.
    stream.file_version = 0;
    std::from_chars(signature + 3, signature + 7, stream.file_version);
    return std::memcmp(signature, "QMD", 3) == 0;
}

static bool CheckSignature(CKwStream& stream) {
    if (!DbReadSignature(stream))
        stream.signature_error = CKwStream::NotADrawing;
    else if (stream.file_version < OldestDrawingVersion)
        stream.signature_error = CKwStream::FileTooOld;
    // A good signature is not enough: the stream itself may have failed while it was read.
    if (!stream.signature_error) return !stream.HasError();
    stream.SetError();
    const bool too_old = stream.signature_error == CKwStream::FileTooOld;
    MessageBoxW(GetActiveWindow(), too_old ? u"Error: old file format version" : u"Error: not Quenmar drawing",
                KwEngine().base_name.c_str(), MB_ICONERROR);
    return false;
}

/* The drawing's own values. */

static void ReadIdentity(QmDrawing& drawing, CKwStream& stream) {
    const int32_t version = stream.file_version;
    // A file before version 34 has no GUID, and a text that is none counts the same. Both get a
    // new one, or an empty one if none can be made.
    const std::optional<Uuid> guid = version >= 34 ? UuidFromText(stream.ReadText()) : std::nullopt;
    drawing.guid = guid ? *guid : CreateUuid().value_or(Uuid());

    // Older files fill only part of these values, so what the drawing held before has to go first.
    drawing.ClearUserValues();
    drawing.comment.clear();
    if (version >= 46) {
        drawing.comment = stream.ReadText();
        for (int32_t& value : drawing.user_ints) value = stream.ReadInt4();
        for (double& value : drawing.user_reals) value = stream.ReadFloat8();
        for (std::u16string& text : drawing.user_strings) text = stream.ReadText();
    } else {
        // Before version 46 the file has a single number here, and no comment, reals or strings.
        drawing.user_ints[0] = stream.ReadInt4();
    }
    QmHostData& extra = drawing.extra_data;
    if (extra.SetSize(stream.ReadSize()) && !stream.ReadData(extra.GetBytes(), extra.GetSize())) stream.SetError();
}

/// What is out of range leaves the old value.
template <class T>
static void Take(T& field, T value, T least, T most) {
    // Both comparisons are false for a NaN, so that leaves the old value as well.
    if (least <= value && value <= most) field = value;
}

// The list is read from top to bottom, so its order is that of the file and has to match
// `WriteHeader`. Before version 47 nothing is read here and the colors come from the options.
static void ReadScreenColors(QmDrawingHeader& header, CKwStream& stream) {
    const KwOptions& options = *Options;
    const struct {
        uint32_t& color;
        KwColor before_47;
    } colors[] = {
        {header.cursor_model, options.color_cursor_model}, {header.fore_model, options.color_fore_model},
        {header.back_model, options.color_back_model},     {header.cursor_paper, options.color_cursor_paper},
        {header.fore_paper, options.color_fore_paper},     {header.paper, options.color_paper},
        {header.paper_shadow, options.color_paper_shadow}, {header.back_paper, options.color_back_paper},
    };
    for (const auto& one : colors)
        one.color = stream.file_version >= 47 ? static_cast<uint32_t>(stream.ReadInt4()) : one.before_47;
}

static void ReadUnits(QmDrawingHeader& header, CKwStream& stream) {
    // These files have no units at this place. Their point mode and size come later, and
    // `ReadHeader` may put them over the options' values.
    if (stream.file_version < 48) {
        const KwOptions& options = *Options;
        header.pdmode = options.pdmode;
        header.pdsize = options.pdsize;
        header.aunits = options.aunits;
        header.angbase = options.angbase;
        header.angdir = options.angdir;
        header.auprec = options.auprec;
        return;
    }
    header.pdmode = stream.ReadInt2();
    header.pdsize = stream.ReadFloat4();
    Take<int32_t>(header.aunits, stream.ReadInt1(), 0, 4);
    header.angbase = GeNormalizeAngle(stream.ReadFloat8());
    header.angdir = stream.ReadInt1();
    Take<int32_t>(header.auprec, stream.ReadInt1(), 0, 8);
}

// The fields have no marks between them, so each one must be read even if it is then dropped.
// `Take` gets a value that is already read: a lineweight of 400 is refused, but the stream stands
// at the next field all the same.
static void ReadHeader(QmDrawingHeader& header, CKwStream& stream) {
    const int32_t version = stream.file_version;
    ReadScreenColors(header, stream);
    ReadUnits(header, stream);
    header.color = static_cast<uint32_t>(stream.ReadInt4());
    header.border_color = static_cast<uint32_t>(stream.ReadInt4());
    Take<int32_t>(header.lineweight, stream.ReadInt2(), LweightDefault, 300);
    Take<int32_t>(header.default_lineweight, stream.ReadInt2(), 0, 300);
    Take<int32_t>(header.lineweight_scale, stream.ReadInt2(), 1, 50);
    header.show_lineweights = stream.ReadInt1();
    Take<double>(header.ltscale, stream.ReadFloat4(), 0.001, 1000);
    Take<int32_t>(header.insunits, stream.ReadInt1(), 0, 20);
    if (version < 48) {
        const int16_t mode = stream.ReadInt2();
        const float size = stream.ReadFloat4();
        // A size of 0 keeps the point mode and size that `ReadUnits` took from the options; the
        // mode beside it is dropped too.
        if (size != 0) {
            header.pdmode = mode;
            header.pdsize = size;
        }
    }
    // Older files have 230 bytes here that are read only to reach the next field.
    if (version < 47) {
        char unused[230];
        stream.ReadData(unused, sizeof unused);
    }
    if (version >= 50) {
        Take<int32_t>(header.lunits, stream.ReadInt1(), 1, 5);
        Take<int32_t>(header.luprec, stream.ReadInt1(), 0, 8);
    } else {
        header.lunits = 2;
        header.luprec = 3;
    }
    // The version is tested first, so that no byte is taken from an older file, which has none
    // here.
    header.sync_zoom = version >= 56 && stream.ReadInt1();
    if (version >= 57) {
        Take<int32_t>(header.mline_justify, stream.ReadInt1(), 0, 2);
        const double scale = stream.ReadFloat4();
        // Both ends are left out: 0 and 100000 keep the old scale, 1 is taken.
        if (0 < scale && scale < 100000) header.mline_scale = scale;
    }
}

/* Tables. */

/// `make` adds an empty record, or answers null when there are no records of that kind here. A drawing that is given
/// hears of each one.
template <class Make>
static bool ReadRecords(CKwStream& stream, Make make, const QmDrawing* reported = nullptr) {
    constexpr uint32_t smallest_record = 12;
    const uint32_t count = stream.ReadCount(smallest_record);
    if (reported) DbBeginProgress(*reported, static_cast<int32_t>(count));
    // Stops at the first record that cannot be made or loaded, since the place where the next one
    // begins is then unknown.
    for (uint32_t i = 0; i < count && !stream.HasError(); ++i) {
        QmDbTableRecord* const record = make();
        if (!record || !record->LoadRecord(stream))
            stream.SetError();
        else if (reported)
            DbStepProgress(*reported);
    }
    return !stream.HasError();
}

/// Adds a record whose id is in the file.
template <class Record, class... Arguments>
static Record* AddEmpty(QmDbSymbolTable& table, Arguments... arguments) {
    // The record is in its table before `ReadRecords` loads its fields, so one that fails halfway
    // is left to the caller's clean-up.
    auto* record = new Record(table.drawing, arguments...);
    table.Add(record, false);
    return record;
}

/// For records that every drawing needs. One that the file lacks gets its id when all others are known.
template <class Table, class... Arguments>
static void Need(Table& table, const char16_t* name, Arguments... arguments) {
    QmDbTableRecord* const found = table.FindByName(name);
    if (found) return found->OnNameSet();
    // An id given now could be the same as one still to be read. The 0 stands until
    // `AddMissingIds` replaces it.
    if (QmDbTableRecord* added = table.Add(name, arguments...)) added->SetId(0);
}

// Has to come after the records, which it searches by id. If the table is left without an active
// record, `DbFixupAfterLoad` takes the first one.
static void ReadActive(QmDbSymbolTable& table, CKwStream& stream) {
    const uint64_t id = stream.ReadId();
    table.active = id ? table.FindRecord(id) : nullptr;
}

static bool ReadLinetypes(QmDbLinetypeTable& linetypes, CKwStream& stream) {
    if (!ReadRecords(stream, [&] { return AddEmpty<QmDbLinetype>(linetypes); })) return false;
    for (const char16_t* name : {u"Continuous", u"ByBlock", u"ByLayer"}) Need(linetypes, name, u"", u"");
    ReadActive(linetypes, stream);
    return !stream.HasError();
}

/// Of layer filters and layer states: nobody makes so many, but in memory they take far more than in a file. What comes
/// behind is read over.
constexpr uint32_t MostRead = 10'000;

// The file has a flat list: one filter of level 1, which is the root, then only filters of level
// 2, which all become its children. Another level is an error.
static void ReadFilters(QmDbLayerTable& layers, CKwStream& stream) {
    constexpr uint32_t smallest_filter = 10;
    QmLayFilter& root = layers.filters;
    root = QmLayFilter(FilterAll, {});
    const uint32_t count = stream.ReadCount(smallest_filter);
    if (count < 2 || stream.ReadInt4() != 1 || !root.Load(stream)) stream.SetError();
    QmLayFilter spare(FilterAll, {});
    for (uint32_t i = 1; i < count && !stream.HasError(); ++i) {
        // With a count of 10,003 the root and 10,000 children are kept. The last two are loaded
        // into `spare`, one over the other, only to move the stream on.
        QmLayFilter& filter = i <= MostRead ? *root.AddChild(FilterAll, {}) : spare;
        if (stream.ReadInt4() != 2 || !filter.Load(stream)) stream.SetError();
    }
    // The current filter is known by its name alone; if no filter has that name, the root becomes
    // current.
    const QmLayFilter* current = root.FindByName(stream.ReadText(QmLayFilter::MaxName));
    root.SetCurrent(current ? current : &root);
    layers.invert_filter = stream.ReadInt1();
    layers.filter_toolbar = stream.ReadInt1();
}

static bool ReadLayers(QmDbLayerTable& layers, CKwStream& stream) {
    const auto add = [&] { return AddEmpty<QmDbLayer>(layers, KwColorForeground, nullptr, LweightDefault); };
    if (!ReadRecords(stream, add)) return false;
    Need(layers, u"0", KwColorForeground, nullptr, LweightDefault);
    ReadActive(layers, stream);
    ReadFilters(layers, stream);
    constexpr uint32_t smallest_state = 10;
    QmLayState spare;
    const uint32_t states = stream.ReadCount(smallest_state);
    // Counts from 0, as there is no root among the states: the first 10,000 are kept, and the rest
    // go through `spare`.
    for (uint32_t i = 0; i < states && !stream.HasError(); ++i)
        (i < MostRead ? *layers.NewState({}) : spare).Load(stream);
    layers.Tidy();
    return !stream.HasError();
}

/// Before version 41 a list followed that nobody uses any more.
static void SkipOldList(CKwStream& stream) {
    constexpr uint32_t smallest_entry = 22;
    for (uint32_t count = stream.ReadCount(smallest_entry); count > 0 && !stream.HasError(); --count) {
        stream.ReadId();
        stream.ReadText();
        stream.ReadText();
        const int32_t flags = stream.ReadInt4();
        // An entry does not tell its length; the flags do. 0x1000 adds an id and one real, 0x2000
        // an id and two. With both set, both groups follow in this order.
        if (flags & 0x1000) {
            stream.ReadId();
            stream.SkipReals(1);
        }
        if (flags & 0x2000) {
            stream.ReadId();
            stream.SkipReals(2);
        }
        stream.ReadInt2();
        stream.SkipReals(1);
    }
    // One more id stands behind the entries, even when there are none.
    stream.ReadId();
}

// What stands here depends on the version: up to 40 the old list follows the text styles,
// dimension styles come with 42 and multiline styles with 57. A file of version 41 thus goes from
// the text styles straight to the images. `Need` runs for all versions, so that older drawings get
// their "Standard" styles too.
static bool ReadStyles(QmDrawing& drawing, CKwStream& stream) {
    const int32_t version = stream.file_version;
    QmDbTextStyleTable& text_styles = *drawing.text_styles;
    const auto add_text_style = [&] { return AddEmpty<QmDbTextStyle>(text_styles, std::u16string_view()); };
    if (!ReadRecords(stream, add_text_style, &drawing)) return false;
    Need(text_styles, u"Standard", u"");
    ReadActive(text_styles, stream);
    if (version < 41) SkipOldList(stream);

    QmDbDimStyleTable& dim_styles = *drawing.dim_styles;
    if (version >= 42 && !ReadRecords(stream, [&] { return AddEmpty<QmDbDimStyle>(dim_styles); })) return false;
    Need(dim_styles, u"Standard");
    if (version >= 42) ReadActive(dim_styles, stream);

    QmDbMlineStyleTable& mline_styles = *drawing.mline_styles;
    if (version >= 57 && !ReadRecords(stream, [&] { return AddEmpty<QmDbMlineStyle>(mline_styles); })) return false;
    Need(mline_styles, u"Standard");
    if (version >= 57) ReadActive(mline_styles, stream);
    return !stream.HasError();
}

static bool ReadBlocks(QmDrawing& drawing, CKwStream& stream) {
    // The total is that of the entities, not of the blocks. `ReadRecords` is therefore given no
    // drawing to report to, as it would begin a count of its own.
    DbBeginProgress(drawing, stream.ReadInt4());
    drawing.ResetUsedColors();
    if (!ReadRecords(stream, [&] { return AddEmpty<QmDbBlock>(*drawing.blocks, BlockUser); })) return false;
    const QmDbBlock* model = drawing.GetModelSpace();
    // A file without a model space is refused, even if all its blocks were read well.
    if (!model || model->type != BlockModel) stream.SetError();
    return !stream.HasError();
}

static bool ReadViews(QmDbViewTable& views, CKwStream& stream) {
    if (!ReadRecords(stream, [&] { return views.NewForLoad(); })) return false;
    ReadActive(views, stream);
    // At least one view is required; no view is made up for a file that has none.
    if (!views.GetFirst()) stream.SetError();
    return !stream.HasError();
}

/// No id may be 0, which marks what is to be deleted.
static void AddMissingIds(QmDrawing& drawing) {
    // If the largest id read is 500, new ones go on behind it. So this has to wait until all
    // tables are read, or a new id could meet one from the file.
    drawing.last_id = drawing.largest_read;
    for (int32_t kind = 1; kind <= TableKinds; ++kind)
        for (QmDbTableRecord* record = drawing.GetTable(kind)->GetFirst(); record; record = record->GetNext())
            if (!record->id) record->SetId(drawing.TakeId());
}

bool DbReadDrawing(QmDrawing& drawing, CKwStream& stream) {
    // The user may be asked something, and the host live on meanwhile.
    const KwTemporary in_file(drawing.in_file, true);
    if (!CheckSignature(stream)) return false;
    // The preview is passed over; a text file has no such field, not even a size.
    if (!stream.text_mode) stream.SkipData(stream.ReadSize());
    ReadIdentity(drawing, stream);
    ReadHeader(drawing.header, stream);
    const auto read_images = [&] {
        return ReadRecords(
            stream, [&] { return AddEmpty<QmDbImage>(*drawing.images); }, &drawing);
    };
    // The order is that of the file, and the first failure ends the chain. An error in the
    // identity or the header shows here as well, since `ReadRecords` looks at the stream.
    const bool read = ReadLinetypes(*drawing.linetypes, stream) && ReadLayers(*drawing.layers, stream) &&
                      ReadStyles(drawing, stream) && read_images() && ReadBlocks(drawing, stream) &&
                      ReadViews(*drawing.views, stream);
    if (read)
        AddMissingIds(drawing);
    else
        drawing.header = {};
    return read;
}
