/*
 * Sends many messages at once over a local relay that keeps cutting its connections, then reads
 * the receiver's side back from the service. It checks three things: each send reports success, no
 * long pause lies between two arrivals, and the receiver has each text once and in the order of
 * sending. People, database, session and messaging are set up before the client is pointed at the
 * relay.
 */
import '#freshIndexedDb';
import { connect, createServer, type Socket } from 'node:net';
import { expect, test } from 'vitest';
import { openUserDatabase } from '#core/database/database';
import { keepPersonalPush } from '#core/push/pushStream';
import { setServer } from '#core/rpc/endpoints';
import { appScope, sessionScope, startSession } from '#core/session';
import { Friendship } from '#proto/friendship/friendship_pb';
import { Messenger } from '#proto/messenger/messenger_pb';
import { signedInPerson } from '#server/testing';
import { connectToService } from '#testing';
import { conversation } from './conversation/conversation';
import { sendMessage } from './sending/sending';
import { userPeer } from './store/session';
import { startMessaging } from './syncing/messaging';

const service = await connectToService();
/**
 * Can be raised through the environment for a longer run; the time limit of the test stays the
 * same.
 */
const MANY = Number(process.env.MANY ?? 40);

/** The way to the service, which breaks again and again. */
async function breakingLine() {
  const sockets = new Set<Socket>();
  const { hostname, port } = new URL(service.address);
  const line = createServer((near) => {
    const far = connect(Number(port), hostname);
    for (const [one, other] of [
      [near, far],
      [far, near],
    ] as const) {
      sockets.add(one);
      one.pipe(other);
      // Node throws when a socket fails without an error listener, which would end the run. The
      // close event follows anyway and does the tidying.
      one.on('error', () => {});
      one.on('close', () => {
        sockets.delete(one);
        // Either half takes the other down with it, so both client and service notice the break.
        // Destroying a socket twice does nothing, so the two handlers don't chase each other.
        other.destroy();
      });
    }
  });
  // Port 0 lets the system choose a free one, which is known only once the server listens.
  await new Promise<void>((resolve) => line.listen(0, '127.0.0.1', resolve));
  const address = line.address();
  if (address && typeof address === 'object') setServer(`http://127.0.0.1:${address.port}`);
  const cutting = setInterval(() => {
    for (const socket of sockets) socket.destroy();
  }, 1200);
  return () => {
    clearInterval(cutting);
    line.close();
  };
}

test('many messages written in a row over a line that breaks arrive once, in order, and none waits for long', async () => {
  const [ana, ben] = [
    signedInPerson(service, {}, { friends: Friendship }),
    signedInPerson(service, {}, { chat: Messenger, friends: Friendship }),
  ];
  await Promise.all([ana.friends.follow({ toUid: ben.uid }), ben.friends.follow({ toUid: ana.uid })]); // strangers may not write so much
  keepPersonalPush(appScope);
  await openUserDatabase(ana.uid);
  startSession(ana.uid, ana.token);
  await startMessaging(sessionScope());
  conversation(userPeer(ben.uid), sessionScope());
  const mend = await breakingLine();
  const arrivals: number[] = [Date.now()];
  const all = Array.from({ length: MANY }, (_, at) => `${at}`);
  // All sends start without waiting for one another, so keeping the order is up to the sending
  // code.
  const sent = all.map((content) =>
    sendMessage(userPeer(ben.uid), { content: { case: 'textMessage', value: { content } } }).then((hasArrived) => {
      arrivals.push(Date.now());
      return hasArrived;
    }),
  );
  expect(new Set(await Promise.all(sent))).toEqual(new Set([true]));
  mend();
  // The first entry is the start, so each arrival is measured against the one before: 0, 300, 900
  // gives waits of 300 and 600.
  const waits = arrivals.slice(1).map((at, place) => at - arrivals[place]!);
  expect(Math.max(...waits)).toBeLessThan(5000);
  const heard: string[] = [];
  // Reads page after page from the highest sequence id seen until one comes back empty. Nothing is
  // filtered for repeats, so a message stored twice under two ids would fail the comparison.
  let from = 0n;
  for (;;) {
    const { syncMessages } = await ben.chat.sync({ sequenceId: from });
    if (!syncMessages.length) break;
    for (const { sequenceId, message } of syncMessages) {
      const content = message?.payload?.content;
      if (content?.case === 'textMessage') heard.push(content.value.content);
      if (sequenceId > from) from = sequenceId;
    }
  }
  expect(heard).toEqual(all);
}, 400_000);
