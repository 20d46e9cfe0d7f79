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

/** Calls back with the link of a notice that was tapped, until the returned function is called. */
export function onNoticeTap(open: (link: string) => void): () => void {
  const listen = ({ data }: MessageEvent) => typeof data?.open === 'string' && open(data.open);
  navigator.serviceWorker?.addEventListener('message', listen);
  return () => navigator.serviceWorker?.removeEventListener('message', listen);
}
