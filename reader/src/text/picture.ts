/** Three bytes a pixel, red first. */
export interface Picture {
  width: number;
  height: number;
  rgb: Uint8Array;
}

/** Turned clockwise by so many quarters. */
export function turnPicture({ width, height, rgb }: Picture, quarters: number): Picture {
  // Zero, four and so on give back the very same bytes, not a copy, so writing into the result
  // would also change the picture passed in.
  if (quarters % 4 === 0) return { width, height, rgb };
  const isOnItsSide = quarters % 2 === 1;
  const turned = new Uint8Array(rgb.length);
  const newWidth = isOnItsSide ? height : width;
  for (let y = 0; y < height; y++) {
    for (let x = 0; x < width; x++) {
      // With one quarter, the top left pixel of a picture 4 wide and 3 high goes to x 2, y 0: the
      // top right of one 3 wide.
      const [newX, newY] =
        quarters === 1
          ? [height - 1 - y, x]
          : quarters === 2
            ? [width - 1 - x, height - 1 - y]
            : [y, width - 1 - x];
      const [from, to] = [(y * width + x) * 3, (newY * newWidth + newX) * 3];
      turned[to] = rgb[from] ?? 0;
      turned[to + 1] = rgb[from + 1] ?? 0;
      turned[to + 2] = rgb[from + 2] ?? 0;
    }
  }
  return { width: newWidth, height: isOnItsSide ? width : height, rgb: turned };
}
