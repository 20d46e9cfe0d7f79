/** Fetches a picture, so that it is there when it is shown. False when it can't be had in time. */
export async function preloadPicture(address: string, limitMs: number): Promise<boolean> {
  const image = new Image();
  image.src = address;
  const isLate = new Promise<boolean>((done) => setTimeout(() => done(false), limitMs));
  return Promise.race([
    isLate,
    image.decode().then(
      () => true,
      () => false,
    ),
  ]);
}
