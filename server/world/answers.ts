import type { Random } from '#server/base/random';
import type { Service } from '#server/base/service';
import { type Facts, homeOf, languagesOf, storyOf, titlesIn } from './facts';
import { freshLine, type Kind, keepRead, type Speech } from './lines';
import { type Story, talkIn } from './talk';
import type { Heard } from './understanding';

/** Who has nothing to say shows that they have read it. */
const signs = ['❤️', '😄', '👍', '🙂', '😊', '🙌', '💜', '✨'] as const;
export const signOf = (random: Random): string => random.pick(signs);

/** What only somebody can do or tell who is in a room with the other. */
const onlyInRooms: readonly Heard[] = ['room', 'owner', 'people', 'seat', 'hearMe', 'winner', 'playing'];

const isStory = (heard: Heard, language: string): heard is Story & Heard => heard in talkIn(language).story && heard !== 'weather';

/** Whether somebody has paid for this one's company, and still waits for it or has it */
const isHired = ({ database }: Service, uid: bigint, customer: bigint): boolean =>
  Boolean(
    database.get('SELECT 1 FROM companion_order WHERE companion_uid = ? AND uid = ? AND paid_at IS NOT NULL AND ended_at IS NULL', [
      uid,
      customer,
    ]),
  );

/** Which lines answer to what somebody wants, as far as it depends on how things are. */
function kindFor(service: Service, heard: Heard, { by, to, language }: Speech, facts: Facts): Kind {
  const isInRoom = 'room' in facts;
  if (!isInRoom && onlyInRooms.includes(heard)) return 'elsewhere';
  if (isStory(heard, language) || heard === 'languages') return 'tells';
  switch (heard) {
    case 'room':
      return 'roomIs';
    case 'owner':
      return facts.ownerUid?.() === `${by}` ? 'ownerMe' : facts.ownerUid?.() === `${to}` ? 'ownerYou' : 'owner';
    case 'hearMe':
      return facts.isHeard?.() ? 'heard' : 'unheard';
    case 'howSing':
      return facts.hasStage?.() ? 'howSing' : 'howSingElsewhere';
    case 'sing':
      return facts.nextSong?.() ? 'singsNext' : 'sing';
    case 'gift':
      return 'noGift';
    case 'order':
      return isHired(service, by, to) ? 'awaits' : 'order';
    case 'seat':
      return 'howSpeak'; // hosts give seats by themselves
  }
  return heard;
}

/** What somebody says of themselves in the fewest words, if there is something to say. */
export const wordsAbout = (service: Service, uid: bigint, heard: Heard, language: string): string | undefined =>
  isStory(heard, language) ? storyOf(service, uid, heard, language) : heard === 'home' ? homeOf(service, uid, language) : undefined;

/** What one of the world's people answers to what they have understood; nothing where they would have to repeat themselves. */
export function answerFor(service: Service, random: Random, heard: Heard, speech: Speech, facts: Facts = {}): string | undefined {
  const { by, language } = speech;
  const it = () => (heard === 'languages' ? languagesOf(service, by, language) : wordsAbout(service, by, heard, language));
  const line = freshLine(service, random, kindFor(service, heard, speech, facts), speech, {
    anySong: () => random.pick(titlesIn(language)),
    ...facts,
    it,
  });
  // Others don't say the same of themselves.
  const told = line && it();
  if (told) keepRead(service, [speech.to], told);
  return line;
}
