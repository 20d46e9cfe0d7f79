/*
 * Plays half an hour of a room's evening against a clock moved by hand, to check that what is said
 * stays fresh and that a guest gets replies. People of the world first talk among themselves, then
 * Mia comes in and sends scripted questions while beats let the others answer, come and go. Both
 * services share one database, but only the copy follows the moved clock. Everything is read back
 * from the room's chat at the end.
 */
import { expect, test } from 'vitest';
import { Channel } from '#proto/channel/channel_pb';
import { createRandom } from '#server/base/random';
import type { Service } from '#server/base/service';
import { signedInPerson, useService } from '#server/testing';
import { whoIsIn } from '#server/world/life';
import { enterRoom } from '../presence';
import { roomOf } from '../rooms';
import { talkWithGuests } from './conversation';
import { remark } from './exchanges';
import { saidIn } from './listening';
import { comeAndGo } from './visits';

const service = await useService({ world: 'still' });
const BEAT_MS = 2500;

/**
 * The bar parts the messages, and {0} to {2} stand for people who are in the room when the message
 * is sent.
 */
const questions: Readonly<Record<string, string>> = {
  'Tea and talk': `Hi {0}! What do you do for a living? | {1}, do you have any pets? | and you? | What is everybody drinking? | whose room is this
    | what do you guys talk about here? | who is sitting up there? | can you hear me? | {2}, where r u from? | how old are you {2} | are you a real person?
    | what's your favourite song? | which song is this | tell me a joke | what time is it? | Do you know how tall the Eiffel tower is? | can we be friends?
    | {0} where do you work again? | how is everybody tonight? | bye, it was nice`,
  'Open mic': `hello, what song is this? | how do I sing here? | {0}, will you sing something for us? | what should I sing? | who is singing now? | {1} do you have siblings?`,
};

test.each(Object.keys(questions))(
  'in thirty minutes in “%s” nobody reads a line twice, and each question is answered within six seconds',
  async (name) => {
    const { id } = service.database.get<{ id: bigint }>('SELECT id FROM room WHERE name = ?', [name])!;
    const random = createRandom(3);
    let time = Date.now();
    const later: Service = { ...service, now: () => time };
    // Remarks keep twelve minutes between them, so at most rounds 0, 12 and 24 can leave talk in
    // the chat.
    for (let round = 0; round < 30; round++, time += 60_000) remark(later, random, id);
    const mia = signedInPerson(service, { nickname: 'Mia' }, { room: Channel });
    enterRoom(later, roomOf(service, id), mia.uid);

    const lines: { at: number; by: bigint; text: string }[] = [];
    const read = () => saidIn(service, id);
    const asked = questions[name]!.split('|').map((text) => text.trim());
    const unanswered: string[] = [];
    for (const end = time + 30 * 60_000, begun = time; time < end; time += BEAT_MS) {
      const beat = (time - begun) / BEAT_MS;
      const visited = whoIsIn(service, id);
      // One question per 30 beats, or 75 seconds: beats 8, 38, 68 and so on give 24 turns, enough
      // for the longest list.
      if (beat % 30 === 8 && asked.length) {
        const names = visited.company.map(
          (uid) => service.database.get<{ nickname: string }>('SELECT nickname FROM profile WHERE uid = ?', [uid])!.nickname,
        );
        // The remainder keeps the place within the company: with two people, {2} becomes the first
        // one's name.
        const message = asked.shift()!.replaceAll(/{(\d)}/g, (_, place) => names[Number(place) % names.length]!);
        await mia.room.sendImMessage({ channelId: id, message: { content: { case: 'text', value: { message } } } });
        const before = read().length;
        // An answer falls due 800 ms after it is thought of, so it needs a second beat to be said.
        for (let wait = 0; wait < 2; wait++, time += BEAT_MS) talkWithGuests(later, random, whoIsIn(service, id));
        if (
          !read()
            .slice(before)
            .some(({ text }) => /\p{L}/u.test(text))
        )
          unanswered.push(message);
      }
      talkWithGuests(later, random, whoIsIn(service, id));
      if (random.chance(0.08)) comeAndGo(later, random, whoIsIn(service, id));
    }
    for (const { uid, text } of read()) lines.push({ at: 0, by: uid, text });
    if (process.env.PROTOCOL)
      console.log(
        lines
          .map(
            ({ by, text }) =>
              `${by === mia.uid ? '>>> ' : ''}${service.database.get<{ nickname: string }>('SELECT nickname FROM profile WHERE uid = ?', [by])!.nickname}: ${text}`,
          )
          .join('\n'),
      );
    // Signs without a letter may come again, and so may Mia's own words.
    const said = lines.filter(({ by, text }) => by !== mia.uid && /\p{L}/u.test(text)).map(({ text }) => text);
    // Keeps later copies only: a, b, a leaves the second a, since its first place is 0 and not 2.
    expect(said.filter((text, place) => said.indexOf(text) !== place)).toEqual([]);
    expect(unanswered).toEqual([]);
  },
);
