/* gtk.c: a drawing inside a GTK program, below a toolbar and above a line that tells where the mouse is. */
#include <gdk/gdkx.h>
#include <glib-unix.h>
#include <gtk/gtk.h>
#include <morvelant.h>
#include <morvelant_windows.h>

/* Commands go by their numbers. */
static const struct {
    const char* name;
    int32_t command;
} buttons[] = {{"Line", 202}, {"Circle", 208}, {"Undo", 304}, {"Show all", 403}, {"Layers", 501}};

static HWND frame;
static void* drawing_window;
static int in_engine; /* one of its loops runs, and waits for GTK */

/* The engine has something to do. */
static gboolean TakeMessages(gint connection, GIOCondition condition, gpointer data) {
    MSG message;
    while (!in_engine && PeekMessageW(&message, 0, 0, 0, PM_REMOVE)) {
        TranslateMessage(&message);
        DispatchMessageW(&message);
    }
    return G_SOURCE_CONTINUE;
}

/* Commands and dialogs wait in loops of the engine. GTK goes on inside of them. */
static BOOL RunGtk(void* data) {
    in_engine++;
    gtk_main_iteration();
    in_engine--;
    return 1;
}

static void RunCommand(GtkToolButton* button, gpointer command) {
    if (!IsWindowEnabled(frame)) return; /* A dialog is open. */
    qmWndSetFocus(drawing_window);
    qmWndExeCommand(drawing_window, GPOINTER_TO_INT(command), 0);
}

static GtkWidget* place;

static void ShowPlace(void* window, int32_t held, int32_t keys, int32_t px, int32_t py, double x, double y) {
    char text[80];
    g_snprintf(text, sizeof text, "%.2f, %.2f", x, y);
    gtk_label_set_text(GTK_LABEL(place), text);
}

/* The place can be marked and copied: then the keys are for GTK. */
static gboolean TakeKeyboard(GtkWidget* label, GdkEvent* event, gpointer data) {
    SetFocus(0);
    return FALSE;
}

static void Resize(GtkWidget* area, GdkRectangle* size, gpointer data) {
    SetWindowPos(frame, 0, 0, 0, size->width, size->height, SWP_NOMOVE | SWP_NOZORDER);
    qmWndResize(drawing_window, 0, 0, size->width, size->height);
}

int main(int argc, char** argv) {
    gdk_set_allowed_backends("x11");
    gtk_init(&argc, &argv);
    if (!qmInitialize()) return 1;

    GtkWidget* const host = gtk_window_new(GTK_WINDOW_TOPLEVEL);
    GtkWidget* const column = gtk_box_new(GTK_ORIENTATION_VERTICAL, 0);
    GtkWidget* const toolbar = gtk_toolbar_new();
    GtkWidget* const area = gtk_drawing_area_new();
    place = gtk_label_new("");
    gtk_label_set_selectable(GTK_LABEL(place), TRUE);
    gtk_window_set_default_size(GTK_WINDOW(host), 900, 600);
    gtk_container_add(GTK_CONTAINER(host), column);
    gtk_box_pack_start(GTK_BOX(column), toolbar, FALSE, FALSE, 0);
    gtk_box_pack_start(GTK_BOX(column), area, TRUE, TRUE, 0);
    gtk_box_pack_start(GTK_BOX(column), place, FALSE, FALSE, 4);
    for (size_t i = 0; i < G_N_ELEMENTS(buttons); i++) {
        GtkToolItem* const button = gtk_tool_button_new(NULL, buttons[i].name);
        g_signal_connect(button, "clicked", G_CALLBACK(RunCommand), GINT_TO_POINTER(buttons[i].command));
        gtk_toolbar_insert(GTK_TOOLBAR(toolbar), button, -1);
    }
    g_signal_connect(host, "destroy", G_CALLBACK(gtk_main_quit), NULL);
    g_signal_connect(place, "button-press-event", G_CALLBACK(TakeKeyboard), NULL);
    gtk_widget_show_all(host);

    /* The engine has a connection of its own to the screen, where the area has to be before it is named there. */
    const Window native = GDK_WINDOW_XID(gtk_widget_get_window(area));
    gdk_display_sync(gtk_widget_get_display(area));
    GtkAllocation size;
    gtk_widget_get_allocation(area, &size);
    frame = EmbedWindow(native, 0, 0, size.width, size.height);
    drawing_window = qmCreateWindow(frame, 0, 0, 0, size.width, size.height);
    g_signal_connect(area, "size-allocate", G_CALLBACK(Resize), NULL);
    DriveIdle(RunGtk, NULL);
    const guint source = g_unix_fd_add(GetMessageConnection(), G_IO_IN, TakeMessages, NULL);
    /* One of the messages may open a menu. GTK has to listen all the same. */
    g_source_set_can_recurse(g_main_context_find_source_by_id(NULL, source), TRUE);
    qmOnEventMouseMove((void*)ShowPlace);

    void* const drawing = qmCreateDrawing();
    qmWndSelectView(drawing_window, qmDrwGetFirstObject(drawing, 7));
    qmWndSetFocus(drawing_window);
    gtk_main();
    qmDeleteWindow(drawing_window);
    qmDeleteDrawing(drawing);
    return !qmUninitialize(1);
}
