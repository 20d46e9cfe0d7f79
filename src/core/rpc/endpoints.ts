import { type Connection, createConnection } from '#platform/connection/connection';

let server = globalThis.location ? globalThis.location.origin : '';
let connection: Connection | undefined;

/** Where the service is, as "http://host:port"; in the browser it is where the page came from. */
export function setServer(origin: string): void {
  connection?.close();
  connection = undefined;
  server = origin;
}

export function connectionInUse(): Connection {
  connection ??= createConnection(`${server.replace(/^http/, 'ws')}/rpc`);
  return connection;
}

/** Where push streams connect to. */
export const pushAddress = (): string => `${server.replace(/^http/, 'ws')}/push/ws/conn`;
