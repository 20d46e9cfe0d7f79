/*
 * Starts the whole server and returns its address and a way to stop it. The HTTP server, router
 * and connections come first, then the service object that the areas share, then the routes, rooms
 * and world, and only at the end does the server listen. Functions handed out early read the
 * service when called, so nothing may call them before it is assigned. Pushes wait for the
 * database to commit. Stopping goes the other way, with the database closed after everything that
 * uses it.
 */
import { randomBytes } from 'node:crypto';
import { mkdirSync } from 'node:fs';
import { mkdtemp, rm } from 'node:fs/promises';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { holderOf } from './account/sessions';
import { addRoutes, everySecond, forgetting, giving, life, parting, scopes, tables, writing } from './areas';
import { checkCaller } from './base/caller';
import { startClock } from './base/clock';
import { attachConnections } from './base/connection';
import { markFor } from './base/connection/marks';
import { createRouter } from './base/connection/router';
import { createTurns } from './base/connection/turns';
import { type Database, openDatabase } from './base/database';
import { checkRequests } from './base/requests';
import { createSeal } from './base/seal';
import type { RunningService, Service, ServiceOptions } from './base/service';
import { isRunning, openCallOf } from './calls/calls';
import { cameOnline } from './contacts/online';
import { createRequestListener } from './http';
import { maySpeak } from './room/audio/calls';
import { createAudioForwarder } from './room/audio/forwarder';
import { resumeRooms } from './room/heartbeat';
import { isInRoom } from './room/rights';
import { seedWorld } from './world/firstStart';
import { keepBeat } from './world/life';
import { fillRooms } from './world/world';

/** The key that signs tokens and upload addresses is made once for each data folder. */
function signingKey(database: Database): Uint8Array {
  database.run('CREATE TABLE IF NOT EXISTS signing_key (value BLOB NOT NULL) STRICT');
  // The first start finds no row and stores a new key of 32 bytes; later starts on the same
  // database return that one, so what was signed before still checks out. Without a data folder
  // the database is in memory, and each start makes a new key.
  const kept = database.get<{ value: Uint8Array }>('SELECT value FROM signing_key');
  if (kept) return kept.value;
  const value = randomBytes(32);
  database.run('INSERT INTO signing_key VALUES (?)', [value]);
  return value;
}

export async function startService(options: ServiceOptions = {}): Promise<RunningService> {
  const { port = 0, host = '127.0.0.1', dataFolder, site = 'none', world = 'none', delayMs = 0, log = () => {} } = options;
  // Uploaded files need a real folder even when the database is in memory, so without a data
  // folder they go to a temporary one, which close removes.
  const folder = dataFolder ?? (await mkdtemp(join(tmpdir(), 'vemo-')));
  const filesFolder = join(folder, 'files');
  mkdirSync(filesFolder, { recursive: true });
  const database = openDatabase(dataFolder ? join(folder, 'vemo.sqlite') : ':memory:', tables);
  const server = createServer();
  // The service is declared further down. This works because the arrow reads it only when called;
  // a call before that assignment would throw.
  const holder = (accessToken: string) => holderOf(service, accessToken);
  const router = createRouter([checkCaller(holder), checkRequests(Date.now)]);
  const turns = createTurns(server);
  const connections = attachConnections(server, router, {
    turns,
    holderOf: holder,
    mayHear: (uid, roomId) => isInRoom(service, uid, roomId),
    cameOnline: (uid) => cameOnline(service, uid),
    markFor: (uid) => markFor(service.seal, uid),
    delayMs,
    log,
  });
  // It is a function because the server has no address until it listens.
  const address = () => (server.address() as AddressInfo).address;
  const service: Service = {
    database,
    seal: createSeal(signingKey(database)),
    filesFolder,
    sound: createAudioForwarder({
      address,
      mayListen: (uid, roomId) => isInRoom(service, uid, roomId),
      maySpeak: (uid, roomId) => maySpeak({ database }, uid, roomId),
      log,
    }),
    callMedia: createAudioForwarder({
      address,
      mayListen: (uid, callId) => openCallOf(service, uid)?.id === callId,
      maySpeak: (_uid, callId) => isRunning(service, callId),
      hasPictures: true,
      log,
    }),
    // "this" is the caller's service: a test's may have another clock.
    forgetPerson(uid) {
      for (const forget of forgetting) forget(this, uid);
    },
    parted(uid, other) {
      for (const part of parting) part(this, uid, other);
    },
    scopesOf(uid) {
      // Each scope whose check holds gives its name and the others give an empty list, which
      // flatMap drops.
      return scopes.flatMap(([name, holds]) => (holds(this, uid) ? name : []));
    },
    given(gift) {
      for (const count of giving) count(this, gift);
    },
    wrote(sender, receiver) {
      for (const count of writing) count(this, sender, receiver);
    },
    now: Date.now,
    log,
    isConnected: connections.isConnected,
    connected: connections.connected,
    // Nobody hears of what a failed transaction takes back.
    pushToUser: (...push) => database.afterCommit(() => connections.pushToUser(...push)),
    pushToUsers: (...push) => database.afterCommit(() => connections.pushToUsers(...push)),
    pushToAll: (...push) => database.afterCommit(() => connections.pushToAll(...push)),
    pushToRoom: (...push) => database.afterCommit(() => connections.pushToRoom(...push)),
    endRoomPushes: (...room) => database.afterCommit(() => connections.endRoomPushes(...room)),
    endUserPushes: (uid) => database.afterCommit(() => connections.endUserPushes(uid)),
  };
  // Routes, rooms and world must be ready before listen below, or early callers would meet a
  // half-built service.
  addRoutes(router, service);
  resumeRooms(service);
  if (world !== 'none') {
    seedWorld(service, world === 'large');
    fillRooms(service);
  }
  // Any world but 'none' is seeded, but only 'living' and 'large' also get the beat that lets its
  // people act.
  const stopClock = startClock(service, [...everySecond, ...(world === 'living' || world === 'large' ? keepBeat(service, life) : [])]);

  const listener = await createRequestListener(service, site, server, { turns, belongsTo: connections.belongsTo });
  server.on('request', listener.handle);
  // A port that is already taken shows up as an error event, not as a throw, so it has to reject
  // the promise here.
  await new Promise<void>((resolve, reject) => {
    server.once('error', reject);
    server.listen(port, host, resolve);
  });
  // With port 0 the system picks a free port, known only now.
  const { port: actualPort } = server.address() as AddressInfo;

  return {
    ...service,
    address: `http://${host.includes(':') ? `[${host}]` : host}:${actualPort}`,
    async close() {
      // The clock stops first, so that no tick starts on a database that is being closed.
      stopClock();
      await listener.close();
      service.sound.close();
      service.callMedia.close();
      connections.close();
      server.closeAllConnections();
      await new Promise((resolve) => server.close(resolve));
      database.close();
      // Only the temporary folder is deleted; a data folder that was given stays.
      if (!dataFolder) await rm(folder, { recursive: true, force: true });
    },
  };
}
