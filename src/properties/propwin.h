// propwin.h: the property window: all values of what is selected in a drawing window, or of the drawing, its view and its
// paper, to be read and changed.
#pragma once

#include "foundation/object.h"
#include "platform/graphics/look.h"
#include "properties/rows.h"
#include "view/window.h"

#include <set>

/// Lives as long as its window. What it shows is read anew before it is painted: a change only says that it is stale.
class QmPropWnd : public CKwHandled {
public:
    const HWND frame;
    bool visible = true;
    /// The share of the names in the width of the rows.
    double splitter = 0.5;

    /// Null when the parent can take no window.
    static QmPropWnd* Create(HWND parent, const RECT& place);
    ~QmPropWnd() override;
    /// By its frame; null when that is gone.
    static QmPropWnd* Find(HWND frame);

    /// Shows what belongs to a drawing window; null: nothing. Each of them shows no more than one other.
    void Attach(QmWindow* window);
    void Resize(const RECT& place);
    /// Values are stale; with `rebuild` everything is made anew at once.
    void Update(bool rebuild);
    void SetVisible(bool on);
    void SetSplitter(double share);

private:
    static constexpr size_t MaxRows = 300, MaxKinds = 30, MaxText = 4095;
    enum Id { KindsId = 701, ListId = 702, FieldId = 703 };

    struct Row : QmPropDesc {
        std::u16string value;
        bool varies = false;
        /// In the grid; -1 under a heading that is closed.
        int top = -1;

        int32_t GetChoice() const;
        std::u16string GetText() const;
    };
    /// What the rows were made of.
    struct Source {
        int32_t view = 0, block = 0;
        uint32_t selection = 0;

        explicit Source(const QmDbView* view);
        bool operator==(const Source&) const = default;
    };

    HWND shown = nullptr;  ///< the drawing window
    Source source{nullptr};
    bool is_stale = true;
    std::vector<QmSelKind> kinds;
    std::vector<Row> rows;
    /// An id, as rows come and go; 0: none.
    int32_t current = 0;
    std::set<std::u16string> closed;  ///< headings

    HWND kind_list = nullptr, scroll_bar = nullptr, tip = nullptr;
    HGDIOBJ bold = nullptr;
    RECT grid{};
    int content_height = 0, scroll = 0;
    int pressed = -1, hot = -1;  ///< buttons
    bool drags_splitter = false;

    HWND editor = nullptr;
    int32_t edited = 0;
    std::u16string unedited;  ///< what the row said before
    bool has_chosen = false;

    explicit QmPropWnd(HWND frame);
    static LRESULT HandleFrame(HWND window, UINT message, WPARAM wparam, LPARAM lparam);
    LRESULT Handle(UINT message, WPARAM wparam, LPARAM lparam);
    void Hear(int id, int code, HWND from);

    /* What it shows. */

    /// Null when it shows none, or that is gone.
    QmWindow* GetWindow() const;
    QmDbView* GetView() const;
    /// What a button runs is there.
    bool IsEnabled(int button) const;
    int32_t GetChosenKind() const;
    void Refresh();
    void ListKinds();
    void ReadRows(const QmDbView& view, const QmSelRows& selection);
    const Row* FindRow(int32_t id) const;

    /* Where it stands, defined in propwin_paint.cpp. */

    static int GetRowHeight() { return Look::GetLineHeight() + 4; }
    void LayOut();
    void PlaceRows();
    void ScrollTo(int to);
    int GetSplitterX() const;
    RECT GetRowPlace(const Row& row) const;
    RECT GetValuePlace(const Row& row) const;
    RECT GetButtonPlace(int button) const;
    int FindButton(POINT at) const;
    /// Also a heading.
    const Row* FindRowAt(POINT at) const;
    bool IsOnSplitter(POINT at) const;
    void Paint(HDC dc) const;
    void PaintRow(HDC dc, const Row& row, const QmPropOwner& owner) const;
    void PaintValue(HDC dc, const RECT& place, const Row& row, const QmPropOwner& owner) const;

    /* The mouse and the keys. */

    void Press(POINT at);
    void Release(POINT at);
    void Move(POINT at);
    void ToggleHeading(const Row& heading);
    bool HandleKey(WPARAM key);
    void GoTo(int32_t id);
    void Step(int by);

    /* Changing values, defined in propwin_edit.cpp. */

    /// `activated`: it was the current row already.
    void OpenEditor(bool activated);
    void CloseEditor(bool accept);
    void OpenField(const Row& row);
    void OpenList(const Row& row);
    void TakeChoice();
    void AskText(const Row& row);
    void AskPattern(const Row& row);
    void AskColor(int32_t id);
    void AskRgb(const Row& row);
    void AskToStep(const Row& row);
    void TakeNextState(const Row& row);
    /// Of the commands that edit what can be chosen from.
    void OpenTable(const Row& row);
    /// Asks something; false when it was cancelled, or the answer is about what is no longer shown.
    template <class Ask>
    bool AskFor(Ask ask);
    void Apply(int32_t id, const std::u16string& text);
    void FocusDrawing() const;
};
