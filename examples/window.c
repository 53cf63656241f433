/* window.c: a window in which people look at a drawing and draw: a row of buttons, and below them the engine's drawing
 * window with its property window beside it and a command line at its foot. */
#include "floorplan.h"

#include <morvelant.h>
#include <morvelant_windows.h>

/* Commands, by their numbers; a button has the number of its command. */
enum { Save = 4 };
static const struct {
    int32_t command;
    const char16_t* name;
} buttons[] = {{Save, u"Save"}, {7, u"Print"},       {202, u"Line"},     {205, u"Polyline"},
               {211, u"Text"},  {231, u"Dimension"}, {308, u"Move"},     {304, u"Undo"},
               {305, u"Redo"},  {421, u"Zoom"},      {403, u"Show all"}, {501, u"Layers"}};
enum { ButtonCount = sizeof buttons / sizeof *buttons, ButtonWidth = 88, ButtonHeight = 28, Gap = 8 };
enum { ValuesWidth = 300, CommandsHeight = 88 };

/* A property of the drawing: it has changed since it was saved. */
enum { DrawingChanged = 599 };

/* Below the drawing there are tabs, for its layouts. */
enum { WithTabs = 256 };

static void* drawing;
static void* drawing_window;
static void* property_window;
static void* command_line;

/* The user decides what becomes of changes. */
static int MayClose(HWND host) {
    if (!qmPropGetBool(drawing, DrawingChanged)) return 1;
    const int answer =
        MessageBoxW(host, u"Save what you have changed?", u"Floor plan", MB_YESNOCANCEL | MB_ICONQUESTION);
    if (answer == IDYES) qmWndExeCommand(drawing_window, Save, 0);
    return answer == IDNO || (answer == IDYES && !qmPropGetBool(drawing, DrawingChanged));
}

static LRESULT HostProc(HWND host, UINT message, WPARAM wparam, LPARAM lparam) {
    RECT client;
    switch (message) {
        case WM_SIZE:
            GetClientRect(host, &client);
            client.top = ButtonHeight + 2 * Gap;
            qmPropwinResize(property_window, 0, client.top, ValuesWidth, client.bottom - client.top);
            qmWndResize(drawing_window, ValuesWidth, client.top, client.right - ValuesWidth,
                        client.bottom - CommandsHeight - client.top);
            qmCmdwinResize(command_line, ValuesWidth, client.bottom - CommandsHeight, client.right - ValuesWidth,
                           CommandsHeight);
            return 0;
        case WM_COMMAND:
            /* The answer comes when the command has ended. Until then its messages arrive here as well. */
            qmWndExeCommand(drawing_window, (int32_t)(wparam & 0xFFFF), 0);
            return 0;
        case WM_SETFOCUS:
            qmWndSetFocus(drawing_window);
            return 0;
        case WM_CLOSE:
            if (MayClose(host)) DestroyWindow(host);
            return 0;
        case WM_DESTROY:
            PostQuitMessage(0);
            return 0;
        default:
            return DefWindowProcW(host, message, wparam, lparam);
    }
}

void ShowInWindow(void* shown, void* view) {
    drawing = shown;
    WNDCLASSW host_class = {0};
    host_class.lpfnWndProc = HostProc;
    host_class.lpszClassName = u"Floorplan";
    host_class.hCursor = LoadCursorW(0, MAKEINTRESOURCEW(IDC_ARROW));
    host_class.hbrBackground = CreateSolidBrush(GetSysColor(COLOR_BTNFACE));
    RegisterClassW(&host_class);
    HWND host = CreateWindowExW(0, u"Floorplan", u"Floor plan", WS_OVERLAPPEDWINDOW | WS_CLIPCHILDREN, 60, 30, 1280,
                                840, 0, 0, 0, 0);
    for (int i = 0; i < ButtonCount; i++)
        CreateWindowExW(0, u"BUTTON", buttons[i].name, WS_CHILD | WS_VISIBLE, Gap + i * (ButtonWidth + Gap), Gap,
                        ButtonWidth, ButtonHeight, host, (HMENU)(uintptr_t)buttons[i].command, 0, 0);
    drawing_window = qmCreateWindow(host, WithTabs, 0, 0, 100, 100);
    property_window = qmCreatePropwin(host, 0, 0, ValuesWidth, 100);
    command_line = qmCreateCmdwin(host, 0, 0, 100, CommandsHeight);
    qmWndSetPropwin(drawing_window, property_window);
    qmWndSetCmdwin(drawing_window, command_line);
    qmWndSelectView(drawing_window, view);
    ShowWindow(host, SW_SHOW);
    SendMessageW(host, WM_SIZE, 0, 0);
    qmWndZoomRect(drawing_window, 0, 0, 0, 0);
    qmWndSetFocus(drawing_window);

    MSG message;
    while (GetMessageW(&message, 0, 0, 0) > 0) {
        TranslateMessage(&message);
        DispatchMessageW(&message);
    }
    qmDeleteWindow(drawing_window);
}
