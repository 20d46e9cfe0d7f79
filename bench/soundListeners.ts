/*
 * Plays one room for the parent process: opens a speaker and many listeners, reports ready, waits
 * for the word to speak, and sends back how much arrived and how late. Speaker and listeners share
 * this process, so both ends of a delay are read from the same clock.
 */
import { openPeer } from '#server/room/audio/testPeer';

/** A room full of listeners, and one who speaks, in a process of their own. The parent hands their offers to the service. */
const [listeners, seconds] = process.argv.slice(2).map(Number) as [number, number];
const AT_A_TIME = 20;

/**
 * Several offers are under way at once; the uid leads an answer back to its peer.
 */
const answers = new Map<number, (answer: string) => void>();
/**
 * The index is the sequence number of a packet.
 */
const saidAt: number[] = [];
const delays: number[] = [];
const pause = (ms: number) => new Promise((later) => setTimeout(later, ms));
const open = (uid: number) =>
  openPeer(
    (offer) =>
      new Promise((answered) => {
        answers.set(uid, answered);
        process.send?.({ uid, offer });
      }),
    (sequence) => delays.push(performance.now() - saidAt[sequence]!),
  );

let speak = () => {};
const asked = new Promise<void>((resolve) => {
  speak = resolve;
});
process.on('message', (message: { uid: number; answer: string } | 'speak') => {
  if (message === 'speak') speak();
  else answers.get(message.uid)?.(message.answer);
});

const speaker = await open(1);
const peers: (typeof speaker)[] = [];
const connectEach = async (first: number) => {
  // Twenty chains start at uids 2 to 21 and go on in steps of twenty, so no uid is opened twice.
  for (let uid = first; uid < listeners + 2; uid += AT_A_TIME) peers.push(await open(uid));
};
await Promise.all(Array.from({ length: AT_A_TIME }, (_, index) => connectEach(index + 2)));
process.send?.('ready');
await asked;
for (const start = performance.now(); performance.now() - start < 2 * seconds * 1000; await pause(5)) {
  // Catches up to one packet per 20 ms: after 100 ms, five have been said. The time is noted
  // before `say` runs, as its argument is worked out first.
  while (saidAt.length < (performance.now() - start) / 20) speaker.say(saidAt.push(performance.now()) - 1);
}
// Gives the last packets time to arrive before they are counted.
await pause(500);
const heard = peers.reduce((sum, peer) => sum + peer.heard, 0) / (saidAt.length * listeners);
const settled = delays.slice(delays.length >> 1).sort((one, other) => one - other);
// Exits only once the message has been handed over.
process.send?.({ heard, delay: settled[settled.length >> 1] }, () => process.exit());
