interface CardText {
  readonly text: string;
  /** The middle of the line, from the top */
  readonly y: number;
  readonly size: number;
  readonly colour: string;
}

/** Draws lines of text in the middle of a ground of two colours, as a picture that can be sent or kept. */
export async function drawCard(
  texts: readonly CardText[],
  { width = 750, height = 900, ground = ['#2b1d5c', '#0d0822'] } = {},
): Promise<Blob> {
  const canvas = new OffscreenCanvas(width, height);
  const context = canvas.getContext('2d')!;
  const gradient = context.createLinearGradient(0, 0, 0, height);
  for (const [place, colour] of ground.entries()) gradient.addColorStop(place / (ground.length - 1), colour);
  context.fillStyle = gradient;
  context.fillRect(0, 0, width, height);
  context.textAlign = 'center';
  context.textBaseline = 'middle';
  for (const { text, y, size, colour } of texts) {
    context.font = `700 ${size}px Poppins, sans-serif`;
    context.fillStyle = colour;
    context.fillText(text, width / 2, y, width * 0.88);
  }
  return canvas.convertToBlob({ type: 'image/png' });
}
