// tab_strip.h: a row of tabs with buttons that scroll it and close a tab. What the tabs stand for, only its owner knows.
#pragma once

#include "platform/controls/control.h"

#include <cstdint>
#include <string>
#include <vector>

struct CKwBaseTab {
    static constexpr size_t MaxText = 64;

    std::u16string text;
    /// What the owner knows it by.
    uint64_t object;
    /// The width, also when the tab is the current one. The text of that is bold.
    int32_t width, bold_width;
    /// In the row as if it were not scrolled.
    int32_t left = 0, right = 0;
};

class CKwCtrlTabs : public Control {
public:
    /// Of all strips.
    static constexpr int32_t Height = 23;

    CKwCtrlTabs();
    ~CKwCtrlTabs() override;

    const std::vector<CKwBaseTab>& GetTabs() const { return tabs; }
    void Clear();
    void Add(std::u16string_view text, uint64_t object);
    /// Makes a tab the current one without asking anybody; for another object there is none then.
    void Show(uint64_t object);
    /// The same if the owner agrees.
    bool Select(uint64_t object);
    /// What it stands for is gone.
    void Drop(uint64_t object);
    /// If the owner agrees. In place of the current one its neighbour is selected.
    bool Remove(uint64_t object);
    /// The current tab's; 0 without one.
    uint64_t GetCurrent() const { return current; }

protected:
    /// In the order in which they stand.
    enum Button { NoButton = -1, ScrollLeft, ScrollRight, Close, Buttons };
    virtual std::u16string GetTip(Button button) const = 0;

    /// Both may refuse, and change the tabs themselves.
    virtual bool OnCloseTab(uint64_t object) = 0;
    virtual bool OnSelectTab(uint64_t object) = 0;
    virtual void OnContextMenu(POINT on_screen) = 0;
    /// What was chosen there.
    virtual void OnCommand(int32_t id) = 0;

    LRESULT Handle(UINT message, WPARAM wparam, LPARAM lparam) override;

private:
    std::vector<CKwBaseTab> tabs;
    uint64_t current = 0, hot = 0;
    /// What of the row lies at the left edge of the strip.
    int32_t offset;
    Button button = NoButton;
    bool is_pressed = false, opens_menu = false;
    /// How far the row goes at the next tick, while a button is held.
    int32_t step = 1;
    HGDIOBJ normal, bold;
    HWND tip = nullptr;

    CKwBaseTab* Find(uint64_t object);
    void LayOut();
    /// Tabs can be seen up to here.
    int32_t GetLimit() const;
    RECT GetPlace(Button which) const;
    bool CanScroll(Button way) const;
    bool IsShown(Button which) const;
    void Scroll();
    void MakeTip();

    uint64_t FindTabAt(int x) const;
    Button FindButtonAt(POINT at) const;
    void Follow(POINT at);
    void Press();
    void Release();
    void PressRight();

    void Paint(HDC dc, const RECT& client) override;
    void DrawTab(HDC dc, const CKwBaseTab& tab) const;
    void DrawButton(HDC dc, Button which) const;
};
