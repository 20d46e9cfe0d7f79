import { WebSocket } from 'ws';

/** Lets the app's own connections run in Node 20, which has no WebSocket. A failed one only closes, as in a browser. */
export function provideWebSocket(): void {
  class BrowserSocket extends WebSocket {
    constructor(url: string, protocols?: string[]) {
      super(url, protocols);
      this.on('error', () => {});
    }
  }
  if (!globalThis.WebSocket) Object.assign(globalThis, { WebSocket: BrowserSocket });
}
