/** The line between the app and the page in a frame. It breaks when the page goes elsewhere. */
export interface FrameLine {
  post(message: unknown): void;
  close(): void;
}

const isOwn = (address: string) => new URL(address, location.href).origin === location.origin;

/** Whether a page keeps its own address's rights in its frame, so that a message can be for it alone. */
export const hasOwnOrigin = (address: string): boolean => !isOwn(address);

/**
 * What a page in a frame may do. Pages from the app's own address are kept apart like strangers: else they could read
 * what the app keeps there.
 */
export const frameRights = (address: string): string =>
  `allow-scripts allow-forms allow-popups allow-popups-to-escape-sandbox${isOwn(address) ? '' : ' allow-same-origin'}`;

/** Lets the page that has just been loaded from the address talk with the app. No other page gets the line. */
export function connectFrame(frame: HTMLIFrameElement, address: string, receive: (message: unknown) => void): FrameLine {
  const { port1, port2 } = new MessageChannel();
  port1.onmessage = ({ data }) => receive(data);
  frame.contentWindow?.postMessage('vemo-bridge', isOwn(address) ? '*' : new URL(address).origin, [port2]);
  return { post: (message) => port1.postMessage(message), close: () => port1.close() };
}
