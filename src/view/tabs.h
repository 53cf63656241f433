// tabs.h: the model and the layouts of a drawing, as tabs below the window that shows one of them.
#pragma once

#include "view/tab_strip.h"

class QmDbView;
class QmWindow;

class QmViewTabs : public CKwCtrlTabs {
public:
    /// Null until the strip belongs to a window.
    QmWindow* owner = nullptr;

    /// Null when the window has none.
    static QmViewTabs* Find(const QmWindow& window);
    /// Shows what there is by now.
    void Fill();

protected:
    LRESULT Handle(UINT message, WPARAM wparam, LPARAM lparam) override;

private:
    std::u16string GetTip(Button which) const override;
    bool OnCloseTab(uint64_t id) override;
    bool OnSelectTab(uint64_t id) override;
    void OnContextMenu(POINT on_screen) override;
    void OnCommand(int32_t id) override;

    QmDbView* FindView(uint64_t id) const;
};

/// A layout with a sheet of A4 paper, on which a viewport shows the model if there is anything in it.
void ViewWndNewLayout(QmWindow& window);

/* The strip and the frame around the drawing, which are there when the window was created with `WndTabs`. */

void ViewWndCreateTabs(QmWindow& window);
void ViewWndDestroyTabs(QmWindow& window);
/// Puts them around and below the place that is left for the drawing, and answers that.
RECT ViewWndPlaceTabs(const QmWindow& window, const RECT& place);
