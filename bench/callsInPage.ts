import { unaryCall } from '#core/rpc';
import { Network } from '#proto/network/network_pb';

/** The app holds back a method that is called in a burst, so the calls go to many. */
export const methods = Array.from({ length: 2000 }, (_, number) => ({ ...Network.method.pingPong, name: `PingPong${number}` }));

/** Microseconds there and back */
export interface RoundTrips {
  echo: number;
  call: number;
}

/** Both kinds take turns, so that a busy machine slows both. */
export async function measure(): Promise<RoundTrips> {
  const socket = new WebSocket(`${location.origin.replace('http', 'ws')}/echo`);
  socket.binaryType = 'arraybuffer';
  await new Promise((open) => socket.addEventListener('open', open));
  const bytes = new Uint8Array(64);
  const echo = () =>
    new Promise((answered) => {
      socket.onmessage = answered;
      socket.send(bytes);
    });
  let calls = 0;
  const call = () => unaryCall(methods[calls++ % methods.length] ?? Network.method.pingPong, { seq: 7n });

  const times: Record<keyof RoundTrips, number[]> = { echo: [], call: [] };
  for (let round = 0; round < 100; round++) {
    times.echo.push(await timeOf(echo));
    times.call.push(await timeOf(call));
  }
  return { echo: median(times.echo), call: median(times.call) };
}

const median = (list: number[]) => list.sort((a, b) => a - b)[list.length >> 1] ?? 0;

/** Of many in a row, for the page's clock is coarse. */
async function timeOf(trip: () => Promise<unknown>) {
  const trips = 100;
  const start = performance.now();
  for (let done = 0; done < trips; done++) await trip();
  return ((performance.now() - start) * 1000) / trips;
}
