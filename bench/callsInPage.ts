import { unaryCall } from '#core/rpc';
import { Network } from '#proto/network/network_pb';
import { middleOf } from './middle';

const ROUNDS = 40;
/** Of many in a row, for the page's clock is coarse. */
const TRIPS = 25;
/** The service takes 100 calls a second of one connection; who asks faster measures that. */
const PAUSE_MS = 250;

/** The app holds back a method that is called in a burst, so the calls go to many. */
export const methods = Array.from({ length: ROUNDS * TRIPS }, (_, number) => ({ ...Network.method.pingPong, name: `PingPong${number}` }));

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
  for (let round = 0; round < ROUNDS; round++) {
    await new Promise((go) => setTimeout(go, PAUSE_MS));
    times.echo.push(await timeOf(echo));
    times.call.push(await timeOf(call));
  }
  return { echo: middleOf(times.echo), call: middleOf(times.call) };
}

async function timeOf(trip: () => Promise<unknown>) {
  const start = performance.now();
  for (let done = 0; done < TRIPS; done++) await trip();
  return ((performance.now() - start) * 1000) / TRIPS;
}
