/** What the build keeps of a picture: markup that takes the text's colour, or the address of an image. */
export type Drawing = { box: string; body: string; mirrored?: true } | { address: string; width: number; height: number };

const drawings = new Map<string, Drawing>();

/** Called by the modules that the build makes for every picture whose name a source file mentions. */
export function addDrawing(name: string, drawing: Drawing): void {
  drawings.set(name, drawing);
}

export const drawingOf = (name: string): Drawing | undefined => drawings.get(name);
