; hatches.pat: the hatch patterns that come with the engine.
;
; A pattern begins with "*", its name, a comma and what it is. Each line below it stands for parallel lines:
;   angle, x,y of a point on one of them, shift along and distance of the next one, dashes
; Angles are degrees. A negative dash is a gap, and 0 is a dot. Lengths are drawing units at a scale of 1.

*SOLID,Filled with one colour
45, 0,0, 0,1

*LINES,Parallel lines
0, 0,0, 0,3

*LINES45,Parallel lines at 45 degrees
45, 0,0, 0,3

*CROSS45,Crossed lines at 45 degrees
45, 0,0, 0,3
135, 0,0, 0,3

*GRID,Square grid
0, 0,0, 0,5
90, 0,0, 0,5

*BRICK,Brickwork
0, 0,0, 0,5
90, 0,0, 5,10, 5,-5

*TILES,Roof tiles or slabs, joint on joint
0, 0,0, 0,5
90, 0,0, 0,10

*DASHES,Staggered dashes
0, 0,0, 5,3, 6,-4

*DOTS,Staggered dots
0, 0,0, 2,2, 0,-4

*CONCRETE,Concrete: stones and sand
0, 0,0, 6,10.392305, 2.4,-9.6
60, 0,0, 6,10.392305, 2.4,-9.6
120, 2.4,0, 6,10.392305, 2.4,-9.6
0, 6.2,7.5, 6,10.392305, 1.4,-10.6
60, 6.2,7.5, 6,10.392305, 1.4,-10.6
120, 7.6,7.5, 6,10.392305, 1.4,-10.6
0, 4.5,1.2, 6,10.392305, 0,-12
0, 8.3,2.9, 6,10.392305, 0,-12
0, 3.1,4.6, 6,10.392305, 0,-12
0, 6.4,5.1, 6,10.392305, 0,-12
0, 10.2,5.6, 6,10.392305, 0,-12
0, 9.6,8.8, 6,10.392305, 0,-12
0, 5,9.4, 6,10.392305, 0,-12

*EARTH,Earth
45, -0.424264,0.707107, 5,5, 4.6,-5.4
45, -1.626346,1.909188, 5,5, 4.6,-5.4
45, -2.828427,3.11127, 5,5, 4.6,-5.4
135, 3.959798,4.242641, 5,5, 4.6,-5.4
135, 5.16188,5.444722, 5,5, 4.6,-5.4
135, 6.363961,6.646804, 5,5, 4.6,-5.4

*INSULATION,Soft insulation
45, 0,0, 3.535534,3.535534, 3.535534,-3.535534
135, 10,0, 3.535534,3.535534, 3.535534,-3.535534

*INSULATION-HARD,Hard insulation boards
0, 0,0, 0,5
45, 0,0, 3.535534,3.535534, 3.535534,-3.535534

*SAND,Sand
0, 0,0, 2.3,1.9, 0,-5.3
0, 1.1,0.7, 1.7,2.9, 0,-4.1
0, 2.9,1.3, 3.7,2.3, 0,-7.9

*STEEL,Steel: pairs of lines
45, 0,0, 0,4
45, -0.707107,0.707107, 0,4

*WOOD,Wood along the grain
0, 0,0, 0,7
0, 3,1.6, 11,7, 24,-3
0, 9,3, 17,7, 31,-5
0, 0,5.2, 7,7, 17,-4

*WATER,Water
0, 0,0, 4,6, 14,-4
0, 4,1.5, 4,6, 7,-11
0, 6,3, 4,6, 3,-15

*GRASS,Grass
60, 0,0, 6,10.392305, 2.2,-9.8
120, 0,0, 6,10.392305, 2.2,-9.8
90, 0,0, 10.392305,6, 2.8,-17.98461
