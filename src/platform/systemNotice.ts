export interface SystemNotice {
  title: string;
  body: string;
  icon: string;
  /** A later notice about the same takes its place. */
  tag: string;
  /** What a tap opens: the link of a page */
  link: string;
}

/** Tells among the notices of the device, for who has allowed it and looks at no tab of the app. */
export async function showSystemNotice({ title, link, ...more }: SystemNotice): Promise<void> {
  if (!('Notification' in globalThis) || Notification.permission !== 'granted') return;
  const worker = await navigator.serviceWorker?.getRegistration();
  worker?.active?.postMessage({ notice: { title, ...more, data: link } });
}

/** Nobody has said yes or no to notices yet. */
export const mayAskForNotices = (): boolean => 'Notification' in globalThis && Notification.permission === 'default';

/** Calls back whenever the person has allowed or forbidden notices, also by the browser's own settings. */
export async function onNoticesDecided(tell: (isAllowed: boolean) => void, signal?: AbortSignal): Promise<void> {
  // Some browsers don't tell. There the next start sees it.
  const permission = await globalThis.navigator?.permissions?.query({ name: 'notifications' }).catch(() => undefined);
  permission?.addEventListener('change', () => tell(permission.state === 'granted'), signal && { signal });
}

/** Whether the device can be told of news while the app is closed. */
export const hearsWhileClosed = (): boolean => 'PushManager' in globalThis && Notification.permission === 'granted';

/**
 * Where the device hears of news while the app is closed, for the service that has this key. The browser asks its maker's push
 * service for it, so it fails without the internet.
 */
export async function newsAddress(applicationServerKey: string): Promise<string> {
  const { pushManager } = await navigator.serviceWorker.ready;
  const subscribe = () => pushManager.subscribe({ userVisibleOnly: true, applicationServerKey });
  const old = await pushManager.getSubscription();
  const subscription = await subscribe().catch(async (error) => {
    if (!(await old?.unsubscribe())) throw error; // it was for a service with another key
    return subscribe();
  });
  return JSON.stringify(subscription);
}

/** From now on the device hears of nothing while the app is closed, whether or not the service learns of it. */
export async function forgetNewsAddress(): Promise<void> {
  const worker = await globalThis.navigator?.serviceWorker?.getRegistration();
  await (await worker?.pushManager?.getSubscription())?.unsubscribe();
}

/** Takes back what the device still shows about a topic, or all of it: what has been read is no news. */
export async function dropNotices(tag?: string): Promise<void> {
  const worker = await globalThis.navigator?.serviceWorker?.getRegistration();
  for (const notice of (await worker?.getNotifications({ tag })) ?? []) notice.close();
}

/** Calls back with the link of a notice that was tapped, until the returned function is called. */
export function onNoticeTap(open: (link: string) => void): () => void {
  const listen = ({ data }: MessageEvent) => typeof data?.open === 'string' && open(data.open);
  navigator.serviceWorker?.addEventListener('message', listen);
  return () => navigator.serviceWorker?.removeEventListener('message', listen);
}
