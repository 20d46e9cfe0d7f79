import { openPeer } from '#server/room/audio/testPeer';

/** A room full of listeners, and one who speaks, in a process of their own. The parent hands their offers to the service. */
const [listeners, seconds] = process.argv.slice(2).map(Number) as [number, number];
const answers = new Map<number, (answer: string) => void>();
process.on('message', ({ uid, answer }: { uid: number; answer: string }) => answers.get(uid)?.(answer));
const open = (uid: number) =>
  openPeer(
    (offer) =>
      new Promise((answered) => {
        answers.set(uid, answered);
        process.send?.({ uid, offer });
      }),
  );

const speaker = await open(1);
const peers: Awaited<ReturnType<typeof open>>[] = [];
for (let uid = 2; uid < listeners + 2; uid++) peers.push(await open(uid));
process.send?.('start');
const start = performance.now();
let said = 0;
while (performance.now() - start < seconds * 1000) {
  for (; said < (performance.now() - start) / 20; said++) speaker.say(said);
  await new Promise((later) => setTimeout(later, 5));
}
process.send?.('stop');
await new Promise((later) => setTimeout(later, 500));
const heard = peers.reduce((sum, peer) => sum + peer.heard, 0);
process.send?.({ heard: heard / (said * listeners) }, () => process.exit());
