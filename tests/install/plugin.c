/* A plug-in in C: whatever file it is asked for holds one line. */
#include <morvelant.h>
#include <morvelant_plugin.h>
#include <string.h>

int32_t QmPlug_CountIfaces(void) { return 1; }
int32_t QmPlug_GetIType(int32_t index) { return 2 + index; }
void QmPlug_GetFileExt(int32_t index, char* extensions, char* filter) {
    strcpy(extensions, index == 0 ? "one" : "");
    strcpy(filter, "One line|*.one|");
}
int32_t QmPlug_Import(int32_t index, void* drawing, const char16_t* file, QmPlugProgress progress, char16_t* message) {
    (void)index, (void)file, (void)message;
    progress(2, 1);
    return qmBlockAddLine(qmDrwGetFirstObject(drawing, 5), 0, 0, 3, 4) != 0;
}
