import { WebSocket } from 'ws';

/** Lets the app's own connections run in Node 20, which has no WebSocket. A failed one only closes, as in a browser. */
export function provideWebSocket(): void {
  class BrowserSocket extends WebSocket {
    constructor(url: string, protocols?: string[]) {
      super(new URL(url, 'ws://localhost:1'), protocols); // an address without a host leads nowhere here
      this.on('error', () => {});
    }
  }
  if (!globalThis.WebSocket) Object.assign(globalThis, { WebSocket: BrowserSocket });
}
