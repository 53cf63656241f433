// cmdwin.h: the command line of a drawing window: what was asked and answered, and below it what is asked now.
#pragma once

#include "foundation/language.h"
#include "foundation/object.h"
#include "platform/windows/window.h"

#include <string>
#include <string_view>

/// Lives as long as its window. It shows what it is told: the typing happens in the drawing window.
class QmCmdwin : public CKwHandled {
public:
    const HWND frame;
    bool visible = true;

    /// Null when the parent can take no window.
    static QmCmdwin* Create(HWND parent, const RECT& place);
    ~QmCmdwin() override;
    /// By its frame; null when that is gone.
    static QmCmdwin* Find(HWND frame);

    /// What was typed goes. Without a text nothing is asked for.
    void SetPrompt(std::u16string_view text = KwTranslate(u"COMMAND"));
    void SetInput(std::u16string_view text);
    void SetHistory(const std::u16string& text);
    /// The prompt and what was typed.
    std::u16string GetLine() const;
    void Show(bool on);

private:
    explicit QmCmdwin(HWND frame);
    static LRESULT HandleFrame(HWND window, UINT message, WPARAM wparam, LPARAM lparam);
    void LayOut() const;
    void ShowEnd() const;

    HWND history = nullptr, line = nullptr;
    HGDIOBJ own_font = nullptr;
    int line_height = 0;
    std::u16string prompt, input;
};
