/** Whether a picture has more than one frame: a GIF that repeats its frames' headers, or a WebP that says so at its beginning. */
export async function isMoving(picture: Blob): Promise<boolean> {
  const bytes = new Uint8Array(await picture.arrayBuffer());
  const text = (from: number, to: number) => String.fromCharCode(...bytes.subarray(from, to));
  if (text(8, 16) === 'WEBPVP8X') return (bytes[20]! & 2) > 0;
  if (text(0, 3) !== 'GIF') return false;
  let frames = 0;
  // Each frame has a control block: 21 F9 04, four bytes, 00.
  for (let at = bytes.indexOf(0x21); at >= 0 && frames < 2; at = bytes.indexOf(0x21, at + 1))
    if (bytes[at + 1] === 0xf9 && bytes[at + 2] === 4 && bytes[at + 7] === 0) frames++;
  return frames > 1;
}
