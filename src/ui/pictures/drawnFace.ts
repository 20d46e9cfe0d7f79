/** A face that the service draws for who has none yet, and keeps for them under its key. */
export const drawnFaceUrl = (key: string, gender: number, country: string): string =>
  `${globalThis.location?.origin ?? ''}/avatar/${key}?gender=${gender}&country=${country}&x-oss-process=image/resize,w_288,h_288/format,webp`;
