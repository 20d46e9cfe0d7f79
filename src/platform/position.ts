const WAIT = 10_000;

export interface Position {
  readonly latitude: number;
  readonly longitude: number;
}

/** Where the device is, or nothing when it can't tell or the person doesn't want it to. The browser may ask them. */
export const devicePosition = (): Promise<Position | undefined> =>
  new Promise((resolve) =>
    navigator.geolocation.getCurrentPosition(
      ({ coords: { latitude, longitude } }) => resolve({ latitude, longitude }),
      () => resolve(undefined),
      { timeout: WAIT },
    ),
  );
