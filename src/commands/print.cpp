// print.cpp: PRINT, and RASTERIZE, which makes a picture file. In their dialogs the user can ask to show the region with
// the mouse; then the dialog opens again.
#include "view/print.h"
#include "commands/box.h"
#include "commands/prompt.h"
#include "commands/table.h"
#include "database/drawing.h"
#include "foundation/engine.h"
#include "foundation/language.h"
#include "foundation/paths.h"
#include "foundation/text.h"
#include "platform/dialogs/dialog.h"
#include "platform/system/files.h"
#include "raster/libraries.h"
#include "view/raster.h"

namespace {

// Goes back and forth between a dialog and a box drawn with the mouse. Open shows the dialog and
// may call AskRegion; the finished box comes to Take, which stores it through Keep and opens the
// dialog again.
class RegionCommand : public QmBoxCommand {
public:
    void Finish() override {
        QmBoxCommand::Finish();
        ViewWndRedraw(window);
        ViewWndSetFocus(window);
    }

protected:
    using QmBoxCommand::QmBoxCommand;

    /// Opens the dialog and does what it answers. True when the user is to show the region.
    virtual bool Open() = 0;
    /// The region that the user has shown.
    virtual void Keep(const CGeRect& box) = 0;

    // Answers true so that Open can return it directly and the command goes on.
    bool AskRegion(const char16_t* prompt) {
        ViewWndRedraw(window);
        ViewWndSetFocus(window);
        CmdMessage(window, prompt);
        hides_crosshair = false;
        Ask(First);
        return true;
    }
    /// What a dialog answers counts only while the window still shows the same.
    template <class Answer, class AskUser>
    Answer AskFor(AskUser ask) {
        const QmDbView* const view = window.view;
        const Answer answer = ask(*window.view);
        // The dialog may have run for long. The old view is only compared by address, never used,
        // as it may no longer exist.
        return window.view == view && !done ? answer : Answer();
    }

private:
    void Take(const CGeRect& box) override {
        // Stored first, so that the dialog that opens next already knows the region.
        Keep(box);
        if (!Open()) Stop();
    }
};

class Print : public RegionCommand {
public:
    using RegionCommand::RegionCommand;

    // Parameter 1 prints without a dialog. False means that no region is to be asked for, even
    // when the printing has been done.
    bool Start(int32_t parameter) override {
        constexpr int32_t at_once = 1;
        window.print_preview = false;
        answer = PrintCancelled;
        if (!window.GetBlock() || window.GetBlock()->type == BlockUser) return false;
        if (parameter != at_once) return Open();
        QmPrintSettings& print = GetView().page->print;
        // The area must be known before the print is fitted to it.
        ViewTakePrintArea(print, GetView());
        ViewFitPrint(print);
        Write();
        return false;
    }
    void Finish() override {
        // Preview is handled here rather than in Open, so that the zoom comes when the dialog has
        // closed. Start has reset the answer, so an earlier run has no effect.
        if (answer == PrintPreviewed && window.view) {
            const CGeRect paper = ViewGetPreviewPaperBox(GetView().page->print);
            window.print_preview = true;
            ViewWndZoomRect(window, paper.GetLowerLeft(), paper.GetUpperRight());
            constexpr double with_a_margin = 0.8;
            ViewWndZoomScale(window, with_a_margin);
        }
        RegionCommand::Finish();
    }

private:
    // Kept beyond Open because Finish needs it.
    QmPrintAnswer answer = PrintCancelled;

    bool Open() override {
        answer = AskFor<QmPrintAnswer>([&](QmDbView& view) { return DgPrint(window.hwnd, view); });
        if (answer == PrintPickWindow) return AskRegion(u"PRINT_SPECWIN");
        if (answer == PrintNow) Write();
        return false;
    }
    void Keep(const CGeRect& box) override {
        QmPrintSettings& print = GetView().page->print;
        print.area = PrintWindow;
        print.rect = box;
    }
    void Write() {
        std::vector<std::u16string> files;
        const bool is_printed = ViewPrint(GetView(), files);
        // Files that were written are named even when the printing as a whole failed.
        for (const std::u16string& file : files) CmdSetPromptText(window, InsertText(GetOwnText(u"PRINT_DONE"), file));
        if (!is_printed) ViewWndAsk(window, GetOwnText(u"PRINT_ERROR"), MB_ICONERROR);
    }
};

class Rasterize : public RegionCommand {
public:
    using RegionCommand::RegionCommand;

    bool Start(int32_t) override {
        // Equal names mean that the user has kept the proposal, or that this is the first run,
        // when both are empty. Then a free name is sought again; a name of the user's own differs
        // and stays.
        if (params.file == proposed) params.file = proposed = ProposeFile();
        return Open();
    }

private:
    /// They stay for the next run, but for a name that the user has not chosen.
    QmRasterExportParams params;
    std::u16string proposed;

    static std::u16string ProposeFile() {
        const std::u16string& last = KwEngine().last_folder;
        const std::u16string folder = last.empty() ? GetEnvironment("HOME") : last;
        std::u16string file;
        // The first pass runs unchecked, as file is still empty. If Image001 and Image002 exist,
        // the third pass makes Image003, which is not there, and the loop ends.
        for (int number = 1; number == 1 || FileExists(file); ++number)
            file = KwJoinPath(folder, FormatText(u"Image%03d.%s", number, ImgSaveExtension()));
        return file;
    }

    bool Open() override {
        // The dialog works on params directly, so its entries are there for Write and for the next
        // run.
        const auto answer =
            AskFor<QmExportAnswer>([&](QmDbView& view) { return DgBmpExport(window.hwnd, view, params); });
        if (answer == ExportPickWindow) return AskRegion(u"RASTER_SPECWIN");
        if (answer == ExportNow) Write();
        return false;
    }
    void Keep(const CGeRect& box) override {
        params.region = QmRasterExportParams::Window;
        params.rect = box;
    }
    void Write() {
        const bool written = ViewRasterizeToFile(GetView(), params.rect, params.resolution, params.file);
        written ? ViewWndAsk(window, KwTranslateFormat(u"RASTER_OK", params.file), MB_ICONINFORMATION)
                : ViewWndAsk(window, KwTranslate(u"RASTER_ERROR"), MB_ICONERROR);
    }
};

}  // namespace

QmCommand* CmdMakePrint(QmWindow& window) { return new Print(window); }
QmCommand* CmdMakeRasterize(QmWindow& window) { return new Rasterize(window); }
