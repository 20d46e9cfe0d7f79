/** A line of the chat stands between others, however tall a screenshot is. */
const WIDEST = 150;
const TALLEST = 240;

/** The size in which a picture may stand in the chat of a room: a taller one shows its middle. */
export const fitIntoChat = ({ width, height }: { width: number; height: number }) => ({
  width: Math.min(width, WIDEST),
  height: Math.min(height, TALLEST),
});
