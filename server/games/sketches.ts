/** Points of an ellipse between two angles, in turns: 0 is on the right, and it goes clockwise. */
function arc(x: number, y: number, width: number, height = width, from = 0, to = 1): number[] {
  // One point for every started 24th of a turn, and one more to close the range: a full turn gives
  // 25 points, a half turn 13, and 0.15 to 0.85 gives 18.
  const steps = Math.ceil(24 * Math.abs(to - from)) + 1;
  // `from` and `to` have to differ: with a single point, the division by `steps - 1` below would
  // be 0 / 0.
  return Array.from({ length: steps }, (_, step) => {
    // Dividing by `steps - 1` puts the first point on `from` and the last on `to`, so a full turn
    // ends where it began and the outline closes.
    const angle = 2 * Math.PI * (from + ((to - from) * step) / (steps - 1));
    // `width` and `height` are distances from the middle, not whole sizes: arc(500, 390, 240, 200)
    // starts at 740, 390 and is at 500, 590 after a quarter turn. As y grows downwards here, 0 to
    // 0.5 is the lower half.
    return [Math.round(x + width * Math.cos(angle)), Math.round(y + height * Math.sin(angle))];
  }).flat();
}

/**
 * Level lines as x, y, x, y, 120 apart; they end at 400 and 600, where the two upright lines of
 * sketch 19 stand, so both must move together.
 */
const rungs = [300, 420, 540, 660, 780].map((y) => [400, y, 600, y]);

/** What the world's people can draw, by the word's place in its list. */
export const sketches: Readonly<Record<number, readonly number[][]>> = {
  1: [
    [220, 800, 220, 450, 780, 450, 780, 800, 220, 800],
    [160, 460, 500, 200, 840, 460],
    [440, 800, 440, 610, 560, 610, 560, 800],
  ],
  7: [arc(500, 500, 300, 300, 0.15, 0.85), arc(620, 500, 260, 260, 0.2, 0.8)],
  8: [[450, 850, 450, 580], [550, 850, 550, 580], arc(500, 390, 240, 200)],
  9: [arc(450, 500, 260, 150), [700, 500, 850, 380, 850, 620, 700, 500], arc(310, 460, 15), arc(330, 560, 50, 30, 0, 0.5)],
  10: [arc(500, 450, 320, 260, 0.5, 1), [180, 450, 820, 450], [500, 450, 500, 780], arc(450, 780, 50, 50, 0, 0.5)],
  12: [arc(330, 500, 130), arc(670, 500, 130), arc(500, 490, 40, 30, 0.5, 1), [200, 480, 100, 400], [800, 480, 900, 400]],
  16: [
    [430, 850, 430, 450, 570, 450, 570, 850, 430, 850],
    [500, 450, 500, 400],
    [500, 400, 450, 320, 500, 220, 550, 320, 500, 400],
  ],
  19: [[400, 200, 400, 880], [600, 200, 600, 880], ...rungs],
  23: [arc(500, 500, 320), [500, 500, 500, 280], [500, 500, 650, 560], [500, 190, 500, 220], [500, 780, 500, 810]],
  30: [arc(300, 500, 130), [430, 500, 850, 500], [780, 500, 780, 590], [850, 500, 850, 610]],
};
