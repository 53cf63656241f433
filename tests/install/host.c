/* A small host: starts the engine, opens a file through the plug-in beside the library, and shuts the engine down. */
#include <morvelant.h>
#include <stdio.h>

int main(void) {
    if (!qmInitialize()) return 1;
    void* drawing = qmCreateDrawing();
    if (!qmDrwLoad(drawing, u"any.one", 0, 0)) return 2;
    qmDeleteDrawing(drawing);
    puts("Morvelant is running.");
    return qmUninitialize(0) ? 0 : 3;
}
