// input.cpp: dialogs that ask for a text, a value or a size.
#include "commands/dialogs.h"
#include "dialogs/dialog.h"
#include "foundation/language.h"
#include "terrain/road_plan.h"

using enum ControlKind;

// Returns false and leaves text alone when cancelled. The text is cut to most both before it is
// shown and after it is edited, because nothing in the table limits the typing.
bool DgInputValue(HWND parent, POINT at, std::u16string_view title, std::u16string_view prompt, std::u16string& text,
                  size_t most) {
    struct Question {
        std::u16string prompt, answer;
    };
    static const DgTable<Question> table(
        {.number = 1971, .place = DgFrame::OnOwner},
        {{Label, 101, &Question::prompt}, {Edit, 102, &Question::answer, Below, Wide, SIZE{40, 0}}});
    Question question{std::u16string(prompt), std::u16string(CutText(text, most))};
    DgOpening opening{std::u16string(title), {}};
    // The point is in client coordinates of the parent, while the dialog is placed on the screen.
    // With (-1, -1), or either value negative, the dialog goes by the OnOwner place of the table;
    // (0, 0) is a real point.
    if (at.x >= 0 && at.y >= 0) {
        ClientToScreen(parent, &at);
        opening.place = at;
    }
    if (!DgRun(table, question, parent, nullptr, opening)) return false;
    text = CutText(question.answer, most);
    return true;
}

bool DgTextInput(HWND owner, std::u16string_view title, std::u16string& text, size_t most, bool has_lines) {
    struct Input {
        std::u16string text;

        // Selects the whole text on opening, so that typing replaces it.
        static void Select(const Input&, HWND field) { SendMessageW(field, EM_SETSEL, 0, -1); }
    };
    // Built anew for each call, unlike the static tables, because its style depends on has_lines:
    // a static one would keep the style of the first call. ES_WANTRETURN lets Enter start a new
    // line instead of pressing the default button.
    const DgTable<Input> table({.number = 1940}, {{Memo, 102, &Input::text, Wide, DgOpen{&Input::Select},
                                                   DgStyle{has_lines ? DWORD{ES_WANTRETURN} : 0}}});
    Input input{std::u16string(CutText(text, most))};
    if (!DgRun(table, input, owner, nullptr, {std::u16string(title), {}})) return false;
    text = CutText(input.text, most);
    return true;
}

bool DgInputSize(HWND owner, CGePoint& size, const CGePoint& previous) {
    struct Input {
        // The previous size is only shown in the last label; the fields edit size alone.
        CGePoint size, previous;

        std::u16string DescribePrevious() const {
            return FormatText(u"%s : %s x %s", KwTranslate(u"DG_SIZE_PREV"), KwFormatFloat(previous.x, 5),
                              KwFormatFloat(previous.y, 5));
        }
    };
    static const DgTable<Input> table({.number = 1974, .title = u"DG_INPUTSIZE", .place = DgFrame::OnScreen},
                                      {{Label, 101, u"DG_SIZE_W"},
                                       {Edit, 102, AsReal, DgPart(&Input::size, &CGePoint::x)},
                                       {Label, 103, u"DG_SIZE_H"},
                                       {Edit, 104, AsReal, DgPart(&Input::size, &CGePoint::y)},
                                       {Label, 105, &Input::DescribePrevious}});
    // The dialog works on copies, and the caller's size is written after OK only.
    Input input{size, previous};
    if (!DgRun(table, input, owner)) return false;
    size = input.size;
    return true;
}

// Edits the current vertex of the road in a copy and writes back only what differs, so OK without
// a change leaves the road untouched.
void DgInputRPlanVertex(HWND owner, QmDbRPlan& road) {
    using V = QmRPlanVertex;
    static const DgTable<V> table({.number = 124, .title = u"DG_INPUTRPVER", .place = DgFrame::OnScreen},
                                  {{Label, 1047, u"DG_RPVER_X"},
                                   {Edit, 1040, AsReal, DgPart(&V::point, &CGePoint::x)},
                                   {Label, 1048, u"DG_RPVER_Y"},
                                   {Edit, 1041, AsReal, DgPart(&V::point, &CGePoint::y)},
                                   {Label, 1044, u"DG_RPVER_R"},
                                   {Edit, 1037, AsReal, &V::radius},
                                   {Label, 1046, u"DG_RPVER_L1"},
                                   {Edit, 1038, AsReal, &V::clothoid1},
                                   {Label, 1045, u"DG_RPVER_L2"},
                                   {Edit, 1039, AsReal, &V::clothoid2}});
    const size_t index = road.GetCurrent();
    // With no valid current vertex there is nothing to edit, and the call ends without a dialog.
    if (index >= road.GetCount()) return;
    // Copied by value, so the comparison below does not depend on the road still holding this
    // vertex.
    const V before = road.GetValue().vertices[index];
    V edited = before;
    if (!DgRun(table, edited, owner, road.GetDrawing())) return;
    // While the dialog was open, the vertex may have gone.
    if (road.IsGone() || index >= road.GetCount() || road.GetDrawing()->read_only) return;
    // Point and curve are written separately. Radius and both clothoids go together: changing the
    // radius from 100 to 150 passes the two clothoid values along as they were.
    if (edited.point != before.point) road.SetPoint(index, edited.point);
    if (edited.radius != before.radius || edited.clothoid1 != before.clothoid1 || edited.clothoid2 != before.clothoid2)
        road.SetCurve(index, edited.radius, edited.clothoid1, edited.clothoid2);
}
