/* A small host: starts the engine, opens a file through the plug-in beside the library, looks at the picture of it, and
 * shuts the engine down. */
#include <morvelant.h>
#include <stdio.h>
#include <stdlib.h>
#include <string.h>

/* Programs may have functions of their own by names that the library knows, too. Nobody calls these. */
void SelectObject(void) { abort(); }
void Rectangle(void) { abort(); }
void CreatePen(void) { abort(); }

/* Whether the picture of the drawing differs from one of an empty place. */
static int ShowsSomething(void* drawing) {
    static unsigned char drawn[10000], empty[10000];
    void* const view = qmDrwGetFirstObject(drawing, 7);
    qmDrwRegenViews(drawing, 0);
    const int32_t size = qmViewRasterizeMem(view, 0, 0, 0, 3, 4, 10);
    if (!size || size > (int32_t)sizeof drawn) return 0;
    qmViewRasterizeMem(view, drawn, 0, 0, 3, 4, 10);
    qmViewRasterizeMem(view, empty, 10, 0, 13, 4, 10);
    return memcmp(drawn, empty, (size_t)size) != 0;
}

int main(void) {
    if (!qmInitialize()) return 1;
    void* drawing = qmCreateDrawing();
    if (!qmDrwLoad(drawing, u"any.one", 0, 0)) return 2;
    if (!ShowsSomething(drawing)) return 3;
    qmDeleteDrawing(drawing);
    puts("Morvelant is running.");
    return qmUninitialize(0) ? 0 : 4;
}
