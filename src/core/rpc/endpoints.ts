import { logInfo } from '#core/log';
import { type Connection, createConnection } from '#platform/connection/connection';
import { type Endpoint, TLSConfigMode } from '#proto/network/network_pb';
import { serviceUrl, setOrigin } from './serviceUrl';

/** So much time spent on pings is remembered. */
const REMEMBERED_MS = 1_800_000;

interface PooledConnection {
  address: string;
  connection: Connection;
  pings: number;
  answered: number;
  totalMs: number;
}

const pool = (address: string, url: string): PooledConnection => ({
  address,
  connection: createConnection(url),
  pings: 0,
  answered: 0,
  totalMs: 0,
});

let home: PooledConnection | undefined;
let others: PooledConnection[] = [];
let preferred: PooledConnection | undefined;
let pushEndpoint: Endpoint | undefined;

/** The service that the page came from: the only one until it names others. */
const homeAddress = () => serviceUrl('').replace(/^https?:\/\//, '');

function urlOf(endpoint: Endpoint | undefined, path: string): string {
  if (!endpoint?.address || endpoint.address === homeAddress()) return serviceUrl(path).replace(/^http/, 'ws');
  const scheme = endpoint.tlsConfig?.mode === TLSConfigMode.DISABLE ? 'ws' : 'wss';
  return `${scheme}://${endpoint.address}${endpoint.address.includes(':') ? '' : ':443'}${path}`;
}

/** @internal Where the service is, as "http://host:port", for a start outside a browser. */
export function setServer(address: string): void {
  for (const { connection } of [...others, ...(home ? [home] : [])]) connection.close();
  setOrigin(address);
  home = preferred = pushEndpoint = undefined;
  others = [];
}

function homeConnection(): PooledConnection {
  home ??= pool(homeAddress(), urlOf(undefined, '/rpc'));
  return home;
}

/** The connection for calls: the one with the best record. */
export const connectionInUse = (): Connection => (preferred ?? homeConnection()).connection;

/** Where calls go, and where the next start begins with them. */
export const addressInUse = (): string => (preferred ?? homeConnection()).address;

/** Keeps one connection to each endpoint that the service names. Until all were compared, calls go to the one `inUse` before. */
export function setEndpoints(endpoints: readonly Endpoint[], inUse?: string): void {
  const wanted = endpoints.filter(({ address }) => address && address !== homeAddress());
  // What is not named any more serves its running calls to the end, then closes by itself.
  others = wanted.map(
    (endpoint) => others.find(({ address }) => address === endpoint.address) ?? pool(endpoint.address, urlOf(endpoint, '/rpc')),
  );
  if (preferred && !others.includes(preferred)) preferred = undefined;
  preferred ??= others.find(({ address }) => address === inUse);
}

/** Asks every endpoint for a sign of life and prefers the one that answers most reliably, then fastest. */
export async function comparePings(ping: (connection: Connection, seq: bigint) => Promise<unknown>): Promise<void> {
  const all = [...others, homeConnection()];
  for (const candidate of all) {
    const start = performance.now();
    // What was long ago doesn't count for ever.
    if (candidate.totalMs > REMEMBERED_MS) Object.assign(candidate, { pings: 0, answered: 0, totalMs: 0 });
    const answered = await ping(candidate.connection, BigInt(candidate.answered)).then(
      () => true,
      () => false,
    );
    candidate.pings += 1;
    candidate.totalMs += performance.now() - start;
    if (answered) candidate.answered += 1;
  }
  const reliability = ({ answered, pings }: PooledConnection) => answered / pings;
  const cost = ({ totalMs, pings }: PooledConnection) => totalMs / pings;
  // Others may have been named while these were asked.
  const named = all.filter((candidate) => candidate === home || others.includes(candidate));
  const [best] = named.sort((a, b) => reliability(b) - reliability(a) || cost(a) - cost(b));
  if (best !== preferred) logInfo('network', `calls go to ${best?.address}`);
  preferred = best;
}

export function setPushEndpoint(endpoint: Endpoint | undefined): void {
  if (endpoint?.address) pushEndpoint = endpoint;
}

/** Where push streams connect to. */
export const pushUrl = (): string => urlOf(pushEndpoint, '/push/ws/conn');
