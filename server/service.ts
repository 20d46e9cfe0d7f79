/*
 * Runs the whole service on one HTTP server. startService opens the database, builds the service
 * object that the areas share, adds their routes, fills a world if one is asked for, starts the
 * background work and only then listens. The live connections and the service need each other, so
 * what is handed to the connections are functions that look up the service when they are called.
 * Pushes go by way of database.afterCommit, so they follow the fate of the transaction they were
 * made in. The result is the service itself with its address and a close that takes everything
 * down again.
 */
import { randomBytes } from 'node:crypto';
import { mkdirSync } from 'node:fs';
import { mkdtemp, rm } from 'node:fs/promises';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { DescMethod } from '@bufbuild/protobuf';
import type { MethodImpl } from '@connectrpc/connect';
import { holderOf } from './account/sessions';
import { addRoutes, tables } from './areas';
import { checkCaller } from './caller';
import { attachConnections, type Pushes } from './connection';
import { createRouter } from './connection/router';
import { type Database, openDatabase } from './database';
import { createRequestListener, type SiteKind } from './http';
import { maySpeak } from './room/audio/calls';
import { type AudioForwarder, createAudioForwarder } from './room/audio/forwarder';
import { startRoomSweep } from './room/heartbeat';
import { startHours } from './room/hourRank';
import { isInRoom } from './room/rooms';
import { createSeal, type Seal } from './seal';
import { startLife } from './world/life';
import { fillRooms, seedWorld } from './world/world';

export interface Router {
  /**
   * Generic over the method, so the types of a handler's request and answer follow from the method
   * it is registered for.
   */
  rpc<Method extends DescMethod>(method: Method, handler: MethodImpl<Method>): unknown;
}

/** What every part of the service is given. */
export interface Service extends Pushes {
  readonly database: Database;
  readonly seal: Seal;
  readonly filesFolder: string;
  readonly sound: AudioForwarder;
  /** Milliseconds since 1970. */
  now(): number;
  log(line: string): void;
}

export interface ServiceOptions {
  /** 0 takes a free port. */
  port?: number;
  host?: string;
  /** Where the SQLite file and the uploads stay. Without it all is forgotten when the service closes. */
  dataFolder?: string;
  site?: SiteKind;
  /** "living": its people come, go and talk; "large": the same with 500 rooms; "still": they stay where they are. */
  world?: 'none' | 'still' | 'living' | 'large';
  log?(line: string): void;
}

export interface RunningService extends Service {
  /** "http://127.0.0.1:4000" */
  readonly address: string;
  close(): Promise<void>;
}

/** The key that signs tokens and upload addresses is made once for each data folder. */
function signingKey(database: Database): Uint8Array {
  database.run('CREATE TABLE IF NOT EXISTS signing_key (value BLOB NOT NULL) STRICT');
  // A kept key is used again, so what was signed before a restart still holds. A database in
  // memory begins empty, so there each start makes a new key.
  const kept = database.get<{ value: Uint8Array }>('SELECT value FROM signing_key');
  if (kept) return kept.value;
  const value = randomBytes(32);
  database.run('INSERT INTO signing_key VALUES (?)', [value]);
  return value;
}

export async function startService(options: ServiceOptions = {}): Promise<RunningService> {
  const { port = 0, host = '127.0.0.1', dataFolder, site = 'none', world = 'none', log = () => {} } = options;
  // Without a data folder the database is in memory, but uploads still need a place on the disk: a
  // new temporary folder, which close removes.
  const folder = dataFolder ?? (await mkdtemp(join(tmpdir(), 'vemo-')));
  const filesFolder = join(folder, 'files');
  mkdirSync(filesFolder, { recursive: true });
  const database = openDatabase(dataFolder ? join(folder, 'vemo.sqlite') : ':memory:', tables);
  const server = createServer();
  // `service` is declared further down. That works because this function reads it only when
  // called; calling it before that declaration has run would throw a ReferenceError.
  const holder = (accessToken: string) => holderOf(service, accessToken);
  const router = createRouter([checkCaller(holder)]);
  const connections = attachConnections(server, router, {
    holderOf: holder,
    mayHear: (uid, roomId) => isInRoom(service, uid, roomId),
    log,
  });
  const service: Service = {
    database,
    seal: createSeal(signingKey(database)),
    filesFolder,
    sound: createAudioForwarder({
      // Looked up at each call, because server.address() is null until the server listens.
      address: () => (server.address() as AddressInfo).address,
      mayListen: (uid, roomId) => isInRoom(service, uid, roomId),
      maySpeak: (uid, roomId) => maySpeak({ database }, uid, roomId),
      log,
    }),
    now: Date.now,
    log,
    isConnected: connections.isConnected,
    // Nobody hears of what a failed transaction takes back.
    pushToUser: (...push) => database.afterCommit(() => connections.pushToUser(...push)),
    pushToRoom: (...push) => database.afterCommit(() => connections.pushToRoom(...push)),
    endRoomPushes: (...room) => database.afterCommit(() => connections.endRoomPushes(...room)),
    endUserPushes: (uid) => database.afterCommit(() => connections.endUserPushes(uid)),
  };
  // The connections already hold this router; it gets the methods of the areas here, before the
  // first request can arrive.
  addRoutes(router, service);
  // The world is filled before the server listens, so nobody meets it half made.
  if (world !== 'none') {
    seedWorld(service, world === 'large');
    fillRooms(service);
  }
  const stopSweep = startRoomSweep(service);
  const stopHours = startHours(service);
  const stopLife = world === 'living' || world === 'large' ? startLife(service) : () => {};

  const listener = await createRequestListener(service, site, server);
  server.on('request', listener.handle);
  // A port that is taken is reported as an "error" event and not thrown by listen, so both
  // outcomes are turned into this promise.
  await new Promise<void>((resolve, reject) => {
    server.once('error', reject);
    server.listen(port, host, resolve);
  });
  // With port 0 the system has chosen one, so the address has to be built from what the server
  // says, not from the option.
  const { port: actualPort } = server.address() as AddressInfo;

  return {
    ...service,
    address: `http://${host.includes(':') ? `[${host}]` : host}:${actualPort}`,
    // The order matters: the background work stops first, then the listener, sound and
    // connections, and the database closes last, when nothing here needs it any more.
    async close() {
      stopLife();
      stopSweep();
      stopHours();
      await listener.close();
      service.sound.close();
      connections.close();
      // server.close calls back only when the last connection has ended, so one that is kept open
      // would hold it up.
      server.closeAllConnections();
      await new Promise((resolve) => server.close(resolve));
      database.close();
      // A folder that the caller named is theirs and stays.
      if (!dataFolder) await rm(folder, { recursive: true, force: true });
    },
  };
}
