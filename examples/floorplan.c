/* floorplan.c: a host program. It starts the engine and says who answers. */
#include <morvelant.h>
#include <stdio.h>

int main(void) {
    if (!qmInitialize()) return 1;
    puts("Morvelant is running.");
    return qmUninitialize(0) ? 0 : 1;
}
