import { devicePosition } from './position';

export type PermissionKind =
  'camera' | 'photos' | 'microphone' | 'contacts' | 'location' | 'calendar' | 'storage' | 'music' | 'notifications';

/** `denied`: the browser would ask again. `blocked`: only the person can change it, in the settings. */
export type PermissionState = 'granted' | 'denied' | 'blocked';

const names: Partial<Record<PermissionKind, string>> = {
  camera: 'camera',
  microphone: 'microphone',
  location: 'geolocation',
  notifications: 'notifications',
};

/** The present state, without asking the person. For what the browser lets people pick by hand (pictures, music), none is needed. */
export async function permissionStatus(kind: PermissionKind): Promise<PermissionState> {
  const name = names[kind];
  if (!name) return 'granted';
  try {
    const { state } = await navigator.permissions.query({ name: name as PermissionName });
    return state === 'prompt' ? 'denied' : state === 'denied' ? 'blocked' : state;
  } catch {
    return 'denied'; // some browsers tell it only when asked for the thing itself
  }
}

/** Lets the browser ask the person, if it has to. */
export async function askPermission(kind: PermissionKind): Promise<PermissionState> {
  if ((await permissionStatus(kind)) === 'granted') return 'granted';
  try {
    await request(kind);
    return 'granted';
  } catch {
    return permissionStatus(kind);
  }
}

async function request(kind: PermissionKind): Promise<void> {
  if (kind === 'camera' || kind === 'microphone') {
    const stream = await navigator.mediaDevices.getUserMedia(kind === 'camera' ? { video: true } : { audio: true });
    for (const track of stream.getTracks()) track.stop();
  } else if (kind === 'location') {
    await devicePosition();
  } else if (kind === 'notifications') {
    const answer = await Notification.requestPermission();
    if (answer !== 'granted') throw new Error(answer);
  }
}
