// dialog_scene.h: dialogs over a drawing window, used as a person does.
#pragma once

#include "platform/controls/control.h"
#include "platform/controls/dialog_keys.h"
#include "platform/dialogs/dialog.h"
#include "platform/dialogs/dialog_box.h"
#include "tests/platform/pictures.h"
#include "tests/window_scene.h"

class DialogScene : public WindowScene {
protected:
    /// The one opened last.
    static HWND GetDialog() { return FindWindowExW(nullptr, nullptr, u"#32770", nullptr); }
    /// Also on the page shown.
    static HWND GetField(int id) {
        for (const HWND control : GetDialogControls(GetDialog()))
            if (GetWindowLongPtrW(control, GWLP_ID) == id) return control;
        return nullptr;
    }
    static std::u16string GetText(int id) {
        const Control* const control = Control::Find(GetField(id));
        return control ? control->GetValue() : u"(none)";
    }
    /// Types over what is there.
    static void Type(int id, const char16_t* text) {
        const HWND field = GetField(id);
        FocusControl(field);
        if (Control* const control = Control::Find(field)) control->ChooseValue(text);
    }
    static void PressButton(int id) { SendMessageW(GetField(id), BM_CLICK, 0, 0); }
    static POINT GetPlace(HWND control) {
        RECT place{};
        GetWindowRect(control, &place);
        return {place.left, place.top};
    }
};
