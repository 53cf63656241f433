/* floorplan.h: what the files of this program share. */
#ifndef FLOORPLAN_H
#define FLOORPLAN_H

/** Shows a view of a drawing until the user closes the window. */
void ShowInWindow(void* drawing, void* view);

#endif
