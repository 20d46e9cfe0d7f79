import type { IceUdpMuxListener } from 'node-datachannel';

/** Whenever something comes to a port, the library looks at all of its connections. */
const CONNECTIONS_EACH = 100;
/** Ports that nobody owns (RFC 6335) */
const [FIRST, COUNT] = [49_152, 16_384];
const TRIES = 20;

interface Port {
  readonly number: number;
  /** Keeps it open. */
  readonly listener: IceUdpMuxListener;
  connections: number;
}

/** By the address at which they listen; none for all addresses of the machine. */
const ports = new Map<string | undefined, Port[]>();

/** A port for one more connection. Counting it out again is the connection's own affair. */
export async function findPort(address?: string): Promise<Port> {
  const { IceUdpMuxListener } = await import('node-datachannel');
  const open = ports.get(address) ?? [];
  ports.set(address, open);
  let port = open.find(({ connections }) => connections < CONNECTIONS_EACH);
  for (let tries = 1; !port; tries++) {
    const number = FIRST + Math.floor(Math.random() * COUNT);
    try {
      port = { number, listener: new IceUdpMuxListener(number, address), connections: 0 };
      open.push(port);
    } catch (error) {
      if (tries === TRIES) throw error; // somebody else has it, as a rule
    }
  }
  return port;
}
