// dialog_template.h: a dialog as a table of its controls. Their places follow from their texts, in any language:
//
//     using enum ControlKind;
//     const DialogTemplate size{.number = 1974, .title = u"Input Size", .items = {
//         {Label, 101, u"Width"},  {Edit, 102},
//         {Label, 103, u"Height"}, {Edit, 104},
//         {DefaultButton, 1, u"OK"}, {Button, 2, u"Cancel"}}};
//
// Each control stands below the one before; a field stands beside its label, and whatever says so beside what is before
// it. What stands in rows lines up in columns, inside each group for itself; fields do so also in groups below each
// other. The buttons at the end go to the bottom right. Tab follows the order of the table.
#pragma once

#include "platform/graphics/region.h"

#include <string>
#include <vector>

enum class ControlKind {
    Label,
    Picture,  ///< drawn by the dialog
    Button,
    DefaultButton,  ///< pressed by Enter
    ToolButton,     ///< with a small picture
    DrawnButton,
    Check,
    Radio,
    Edit,
    Memo,  ///< text of several lines
    List,
    DrawnList,
    Choice,  ///< a list that drops down
    DrawnChoice,
    EditChoice,  ///< one that can be typed into
    Slider,
    Custom,  ///< of the class that `text` names
    Group,   ///< begins a group with a title, which goes on up to End
    Box,     ///< likewise, without anything to be seen
    End
};

struct DialogItem {
    ControlKind kind;
    int id = 0;
    std::u16string text;
    /// At least: letters and lines, or pixels of pictures and custom controls. 0: what the text needs, or what is usual.
    SIZE size{};
    enum Place { Usual, Beside, Below } place = Usual;
    bool wide = false;       ///< takes what room there is to its right; a custom control or picture also below
    DWORD style = 0;         ///< besides that of its kind
    bool is_hidden = false;  ///< the others have its room
};

struct DialogTemplate {
    int number = 0;
    std::u16string title;
    std::vector<DialogItem> items;
    bool resizable = false;  ///< by the user. Who handles WM_SIZE places the controls himself.
    SIZE least{};            ///< of the window, when its controls need less
};

struct DialogLayout {
    SIZE size{};               ///< of the client area
    std::vector<RECT> places;  ///< of each item
};

/// Lists and texts of several lines take what a larger client area has to spare.
DialogLayout LayOutDialog(const DialogTemplate& made, SIZE client = {});
