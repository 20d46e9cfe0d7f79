/** Calls the handler when a device for sound has gone, such as earphones that were pulled out. */
export function onAudioDeviceGone(handler: () => void, signal: AbortSignal): void {
  const devices = globalThis.navigator?.mediaDevices;
  if (!devices?.enumerateDevices) return;
  const count = async () => (await devices.enumerateDevices()).filter(({ kind }) => kind !== 'videoinput').length;
  let known = count();
  const look = async () => {
    const before = await known;
    known = count();
    if ((await known) < before) handler();
  };
  devices.addEventListener('devicechange', look, { signal });
}
