/* floorplan.h: what the files of this program share. */
#ifndef FLOORPLAN_H
#define FLOORPLAN_H

/** Until the user closes the window. */
void ShowInWindow(void* view);

#endif
