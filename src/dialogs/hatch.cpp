// hatch.cpp: the patterns that areas are filled with, out of a file, with a picture of the chosen one.
#include "annotation/hatch.h"
#include "commands/dialogs.h"
#include "dialogs/dialog.h"
#include "dialogs/preview.h"
#include "foundation/engine.h"
#include "foundation/paths.h"
#include "foundation/questions.h"
#include "foundation/remembered.h"
#include "foundation/units.h"
#include "platform/system/files.h"

namespace {

/// The place in the list that was chosen last, in either dialog; 0 is the solid one.
constinit KwRemembered<int32_t> LastChosen;

// The picked file goes straight into KwEngine().hatch_file, from which GetPath reads it back, so
// it stays chosen even when the dialog around it is cancelled later. A cancelled question changes
// nothing.
bool ChooseFile(HWND owner, std::u16string_view folder) {
    KwFileQuestion question{owner, KwFileType(u"TYPE_PATTERNS", u"pat"), std::u16string(folder)};
    question.extension = u"pat";
    if (!KwOpenFileDialog(question)) return false;
    KwEngine().hatch_file = question.file;
    return true;
}

// What both dialogs work on. Place 0 in names is the solid entry and the patterns of the file
// follow from 1, so names is not empty after Read and GetName has something to return as long as
// chosen is in range.
struct Patterns {
    DgPreview preview;
    std::vector<std::u16string> names;
    int32_t chosen = 0;
    double size = 0;  ///< of the chosen one; 0: solid

    // Reading fills the names but leaves size at 0; whoever builds one has to call Choose before
    // chosen and size belong together.
    explicit Patterns(const QmDrawing& drawing) : preview(drawing) { Read(); }

    std::u16string GetPath() const { return KwEngine().hatch_file; }
    const std::u16string& GetName() const { return names[static_cast<size_t>(chosen)]; }
    int32_t GetChosen() const { return chosen; }
    std::vector<DgChoice> List() const {
        std::vector<DgChoice> entries;
        // The number of an entry is the count before it is added, hence its index in names, which
        // is what Choose expects back.
        for (const std::u16string& name : names) entries.push_back({static_cast<int32_t>(entries.size()), name});
        return entries;
    }

    void Read() {
        names = HatListPatterns(GetPath());
        names.emplace(names.begin(), HatSolidEntry);
    }
    // A place outside the list becomes 0: with 8 names, a remembered 12 ends at the solid entry,
    // and LastChosen is overwritten with 0 too. The place must be set before the size is worked
    // out, because GetName looks it up.
    void Choose(int32_t place) {
        chosen = *LastChosen = 0 <= place && place < static_cast<int32_t>(names.size()) ? place : 0;
        size = HatGetSize(HatParsePattern(HatReadPatternDef(GetPath(), GetName())));
    }
    void Browse(DgDialog& dialog) {
        if (!ChooseFile(dialog.window, KwGetFileFolder(GetPath(), true))) return;
        Read();
        // The old place means nothing in another file and may lie beyond a shorter list, so the
        // choice starts again at the solid entry.
        Choose(0);
    }
    void Paint(const DRAWITEMSTRUCT& item) const;
};

void Patterns::Paint(const DRAWITEMSTRUCT& item) const {
    constexpr double repeats = 5.123;
    const double width = GetWidth(item.rcItem), height = GetHeight(item.rcItem);
    preview.ShowSample(std::tuple(GetPath(), GetName()), [&](QmDrawing&, QmDbBlock& space) {
        auto& hatch = static_cast<QmDbHatch&>(*space.AddHatch(GetName(), GetPath(), 1, 0));
        // Makes the pattern repeat about five times across the picture, whatever its own size: 380
        // wide and a size of 10 give a scale of about 7.42, so one repeat takes about 74 units.
        hatch.SetPatternScale(width / size / repeats);
        hatch.StartArea();
        for (const CGePoint& corner : {CGePoint(0, 0), {0, height}, {width, height}, {width, 0}})
            hatch.AddPoint(corner);
        hatch.EndLoop();
        hatch.EndArea();
    });
    preview.Paint(item);
}

struct Hatch : Patterns {
    // A copy, so that cancelling leaves the caller's settings as they were.
    HatDialogSettings settings;

    Hatch(const QmDrawing& drawing, const HatDialogSettings& settings) : Patterns(drawing), settings(settings) {
        // The remembered place may stem from another file or the other dialog; Choose brings it
        // into range.
        Choose(*LastChosen);
    }
    bool IsSolid() const { return !chosen; }
    /// How often the pattern would repeat.
    std::u16string DescribeDensity() const {
        // The longer side counts: a box of 200 by 50 with size 10 and scale 2 gives 200 / 10 / 2 =
        // 10 repeats. A scale of 0 or less shows asterisks instead of dividing by it.
        const double extent = std::max(settings.box.GetWidth(), settings.box.GetHeight());
        if (!(size > 0)) return u" ";
        return KwTranslate(u"DG_HAT_DENSITY") + std::u16string(u" = ") +
               (settings.scale > 0 ? KwFormatFloat(extent / size / settings.scale, 5) : u"***");
    }
};

}  // namespace

bool DgHatch(HWND owner, QmDrawing& drawing, HatDialogSettings& settings) {
    using enum ControlKind;
    using H = Hatch;
    using S = HatDialogSettings;
    static const DgTable<H> table({.number = 1944, .title = u"DG_HATCH", .help = 34},
                                  {{Label, 102, u"DG_HAT_FILE"},
                                   {Edit, 101, &H::GetPath, Wide, DgStyle{ES_READONLY}},
                                   {Button, 103, u"...", &H::Browse, Beside},
                                   {Label, 104, u"DG_HAT_PATTERN"},
                                   {Choice, 105, DgValue{&H::GetChosen, &H::Choose}, DgListOf{&H::List}, Wide, First},
                                   {Group, 106, u"DG_HAT_VIEW"},
                                   {Picture, 107, SIZE{380, 180}, Wide, &H::Paint},
                                   {End},
                                   {Label, 108, u"DG_HAT_ANGLE"},
                                   {Edit, 109, AsTurn, DgPart(&H::settings, &S::angle), GreyIf(&H::IsSolid)},
                                   {Label, 110, u"DG_HAT_SCALE", Beside},
                                   {Edit, 111, AsReal, DgPart(&H::settings, &S::scale), GreyIf(&H::IsSolid)},
                                   {Label, 112, &H::DescribeDensity, Wide}});
    // This has to come before the Hatch is built, since its constructor reads the names out of the
    // file. Refusing to pick a file ends the call with the settings untouched.
    if (!FileExists(HatGetPatternPath(KwEngine().hatch_file)) && !ChooseFile(owner, KwEngine().library_folder))
        return false;
    Hatch hatch(drawing, settings);
    if (!DgRun(table, hatch, owner, &drawing)) return false;
    // A negative scale is none.
    if (!(hatch.settings.scale >= 0)) hatch.settings.scale = settings.scale;
    settings = hatch.settings;
    settings.pattern_file = KwEngine().hatch_file;
    settings.pattern = hatch.GetName();
    return true;
}

bool DgHatchPattern(HWND owner, QmDrawing& drawing, std::u16string& pattern) {
    using enum ControlKind;
    using P = Patterns;
    static const DgTable<P> table(
        {.number = 1945, .title = u"DG_HATCH2", .help = 34},
        {{Label, 102, u"DG_HAT2_FILE"},
         {Edit, 101, &P::GetPath, Wide, DgStyle{ES_READONLY}},
         {Button, 103, u"...", &P::Browse, Beside},
         {Group, 104, u"DG_HAT2_PATTERN"},
         {List, 120, DgValue{&P::GetChosen, &P::Choose}, DgListOf{&P::List}, SIZE{30, 14}, First, DgDoubleClick{IDOK}},
         {End},
         {Group, 106, u"DG_HAT2_VIEW", Beside},
         {Picture, 107, SIZE{260, 206}, &P::Paint},
         {End}});
    Patterns patterns(drawing);
    const auto is_current = [&](const std::u16string& name) { return EqualNoCase(name, pattern); };
    const auto current = std::find_if(patterns.names.begin(), patterns.names.end(), is_current);
    // The dialog opens at the caller's pattern, found without regard to case, and at the solid
    // entry if the file lacks it; the third name gives place 2. Choose also sets LastChosen, so
    // the next DgHatch starts from what was chosen here.
    patterns.Choose(current == patterns.names.end() ? 0 : static_cast<int32_t>(current - patterns.names.begin()));
    if (!DgRun(table, patterns, owner, &drawing)) return false;
    pattern = patterns.GetName();
    return true;
}
