// All in pixels, from the top left corner of the drawing.

export interface Point {
  x: number;
  y: number;
}

export interface Size {
  width: number;
  height: number;
}

/** `x` and `y` are those of the top left corner. */
export interface Box extends Point, Size {}
