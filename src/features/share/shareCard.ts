import { logWarn } from '#core/log';

interface ShareCard {
  /** The address of the face */
  face: string;
  name: string;
  /** "ID 600378", "12" */
  detail: string;
}

const SIZE = 800;
const FACE = 360;
const INK = '#1d2d46';

function load(address: string): Promise<HTMLImageElement> {
  const image = new Image();
  image.src = address;
  return image.decode().then(() => image);
}

/** One line in the middle, as much of it as there is room for */
function write(pen: CanvasRenderingContext2D, text: string, y: number, size: number, weight: number) {
  pen.font = `${weight} ${size}px Poppins, system-ui, sans-serif`;
  let shown = text;
  while (pen.measureText(shown).width > SIZE - 80) shown = `${Array.from(shown.replace(/…$/, '')).slice(0, -1).join('')}…`;
  pen.fillText(shown, SIZE / 2, y);
}

/** Somebody, or a group, as a picture for other apps. They do without when it can't be drawn. */
export async function drawShareCard({ face, name, detail }: ShareCard): Promise<File | undefined> {
  try {
    const canvas = document.createElement('canvas');
    canvas.width = canvas.height = SIZE;
    const pen = canvas.getContext('2d')!;
    const ground = pen.createLinearGradient(0, 0, SIZE, SIZE);
    for (const [place, colour] of [
      [0, '#d9ccff'],
      [0.5, '#ffffff'],
      [1, '#ffd1e3'],
    ] as const)
      ground.addColorStop(place, colour);
    pen.fillStyle = ground;
    pen.fillRect(0, 0, SIZE, SIZE);

    const left = (SIZE - FACE) / 2;
    pen.save();
    pen.beginPath();
    pen.roundRect(left, 108, FACE, FACE, 60);
    pen.clip();
    pen.drawImage(await load(face), left, 108, FACE, FACE);
    pen.strokeStyle = 'rgb(0 0 0 / 8%)';
    pen.lineWidth = 36; // the outer half is cut
    pen.stroke();
    pen.restore();

    pen.fillStyle = INK;
    pen.textAlign = 'center';
    write(pen, name, 560, 54, 700);
    write(pen, detail, 630, 36, 600);
    write(pen, 'Vemo', 740, 30, 700);
    const drawn = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, 'image/png'));
    return drawn ? new File([drawn], 'vemo.png', { type: 'image/png' }) : undefined;
  } catch (error) {
    logWarn('share', 'the card could not be drawn', error);
    return undefined;
  }
}
