/*
 * Leads a TWAIN source manager through its states: manager open, source open, source enabled. Open
 * climbs these steps and Close goes back down, with one flag for each step reached. In between,
 * the owner's message loop hands its messages to Filter, which passes them to the source and acts
 * on the notices that come back. A notice of a ready picture starts Transfer, which gives the
 * pictures to the callback.
 */
#include "raster/scan.h"

#include "foundation/engine.h"
#include "platform/dialogs/dialog.h"

ImgTwainEntry ImgOwnTwainEntry = nullptr;

ImgTwainResult ImgScanner::Call(ImgTwainSubject subject, ImgTwainMessage message, void* data, bool to_source) {
    constexpr uint32_t control = 1, image = 2;
    // The group follows from the subject: a picture belongs to the image group, the other subjects
    // to control. Without to_source the destination is null, which addresses the manager itself.
    const uint32_t group = subject == TwainPicture ? image : control;
    return ImgTwainResult{entry(&application, to_source ? &source : nullptr, group, subject, message, data)};
}

/* From the manager to a source that shows its window, and back. */

bool ImgScanner::OpenManager() {
    entry = ImgOwnTwainEntry;
    if (!entry) {
        module = Module(u"TWAIN_32.dll");
        entry = module.Find<ImgTwainEntry>("DSM_Entry");
    }
    if (!entry) {
        MessageBoxW(window, u"The file TWAIN_32.DLL is not found", KwEngine().base_name.c_str(), MB_ICONERROR);
        return false;
    }
    application = {.version = 1,
                   .release = 703,
                   .language = 13,
                   .country = 1,
                   .info = "TWAIN_32 Twacker 1.7.0.3  01/18/",
                   .protocol = 1,
                   .protocol_release = 7,
                   .groups = 3,
                   .maker = "TWAIN Working Group",
                   .family = "TWAIN Toolkit",
                   .name = "TWACKER_32"};
    return has_manager = Call(TwainManager, TwainOpenManager, &window, false) == TwainSuccess;
}

bool ImgScanner::OpenSource() {
    source = {};
    Call(TwainIdentity, TwainGetDefault, &source, false);
    // A user who cancels the choice gives no success, so the source is not opened and has_source
    // stays false.
    return has_source = Call(TwainIdentity, TwainLetUserSelect, &source, false) == TwainSuccess &&
                        Call(TwainIdentity, TwainOpenSource, &source, false) == TwainSuccess;
}

bool ImgScanner::Open(HWND owner) {
    window = owner;
    ImgTwainInterface shown{true, false, window};
    is_enabled = OpenManager() && OpenSource() && Call(TwainInterface, TwainEnable, &shown) == TwainSuccess;
    // Undoes just the steps that succeeded, as the flags tell.
    if (!is_enabled) Close();
    return is_enabled;
}

/// Each step needs the one before.
void ImgScanner::Close() {
    ImgTwainInterface shown{true, false, window};
    // A flag falls only when its call succeeds, and a step that is still up keeps those below it
    // open. With all flags down nothing is called, so closing twice does no harm.
    if (is_enabled) is_enabled = Call(TwainInterface, TwainDisable, &shown) != TwainSuccess;
    if (has_source && !is_enabled) has_source = Call(TwainIdentity, TwainCloseSource, &source, false) != TwainSuccess;
    if (has_manager && !has_source) has_manager = Call(TwainManager, TwainCloseManager, &window, false) != TwainSuccess;
}

/* While the user scans. */

bool ImgScanner::Filter(MSG& message) {
    if (!has_source) return false;
    ImgTwainEvent event{&message, 0};
    const ImgTwainResult result = Call(TwainEvent, TwainProcess, &event);
    if (event.notice == TwainPictureReady) Transfer();
    if (event.notice == TwainWantsToClose || event.notice == TwainWasAccepted) Close();
    return result == TwainWasForSource;
}

void ImgScanner::Transfer() {
    // The count starts at 1 to let the first round run. Testing has_source ends the loop once
    // Close has shut the source.
    for (ImgTwainPending pending{1, 0}; pending.count && has_source;) {
        HGLOBAL block = nullptr;
        const bool is_there = Call(TwainPicture, TwainGet, &block) == TwainHasPicture;
        // Emptied first, so that a failing call leaves a count of 0 and ends the loop.
        pending = {};
        Call(TwainPending, TwainEndTransfer, &pending);
        if (!pending.count) Close();
        // Small numbers tell of errors.
        if (!is_there || reinterpret_cast<uintptr_t>(block) < 32) continue;
        CKwDib picture;
        const bool is_read = picture.LoadClipboardDib(block);
        // The block is ours after the transfer and is freed whether or not it could be read.
        GlobalFree(block);
        if (is_read) take(picture);
    }
}
