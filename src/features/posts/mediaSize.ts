/** The width that the limits below were drawn for; they grow with the screen. */
const WIDTH = 343;
const LEAST_WIDTH = 120;
const MOST_HEIGHT = 194;
const LEAST_HEIGHT = 90;

interface Size {
  width: number;
  height: number;
}

/** How large a picture or a video that stands alone is shown: in its own proportions, neither a thread nor a tower. */
export function fitSingleMedia({ width, height }: Size): { width: string; aspectRatio: string } {
  const own = width && height ? { width, height } : { width: WIDTH, height: 201 };
  const ratio = own.width / own.height;
  const isWide = ratio >= WIDTH / MOST_HEIGHT;
  const shownWidth = isWide
    ? Math.max(Math.min(own.width, WIDTH), LEAST_WIDTH)
    : Math.max(Math.min(own.height, MOST_HEIGHT), LEAST_HEIGHT) * ratio;
  return { width: `${((shownWidth / WIDTH) * 100).toFixed(1)}%`, aspectRatio: ratio.toFixed(3) };
}
