/* The smallest host: starts the engine and shuts it down again. */
#include <morvelant.h>
#include <stdio.h>

int main(void) {
    if (!qmInitialize()) return 1;
    puts("Morvelant is running.");
    return qmUninitialize(0) ? 0 : 1;
}
