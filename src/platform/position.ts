const options: PositionOptions = { timeout: 10_000, maximumAge: 60_000 };

export interface Position {
  readonly latitude: number;
  readonly longitude: number;
}

/** Where the device is. The browser may ask the person first, and fails when they refuse or nobody can tell in time. */
export const devicePosition = (): Promise<Position> =>
  new Promise((resolve, reject) =>
    navigator.geolocation.getCurrentPosition(({ coords: { latitude, longitude } }) => resolve({ latitude, longitude }), reject, options),
  );

/** Whether it failed because the device has its location switched off. */
export const isLocationOff = (error: unknown): boolean =>
  error instanceof GeolocationPositionError && error.code === GeolocationPositionError.POSITION_UNAVAILABLE;
