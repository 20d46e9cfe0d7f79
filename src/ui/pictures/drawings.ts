import type { PictureName } from './names';

/** What the build keeps of a picture: markup that takes the text's colour and can move, or the address of an image. */
export type Drawing = { width: number; height: number; mirrored?: true; motion?: string } & (
  | { box: string; body: string }
  | { address: string }
);

const drawings = new Map<string, Drawing>();

/** The modules call it that the build makes for every picture whose name a source file mentions. */
export function addDrawing(name: string, drawing: Drawing): void {
  drawings.set(name, drawing);
}

export const drawingOf = (name: string): Drawing | undefined => drawings.get(name);

/** Whether a name that was put together from data is one of the app's pictures. */
export const hasPicture = (name: string): name is PictureName => drawings.has(name);
