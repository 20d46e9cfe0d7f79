/*
 * Gathers first lines for a conversation: the stored or fresh proposals of the service, then five
 * drawn by chance from numbered texts and a greeting for players. The genders of writer and reader
 * decide which numbers are open to the draw. Failed requests don't stop it.
 */
import { unaryCall } from '#core/rpc';
import { preferenceStore } from '#core/store/settings';
import { myProfile, myUserInfo } from '#features/account';
import { RANKED_GAME } from '#features/people/rankedGame';
import { playersGreeting } from '#features/teams/greeting';
import { lookupMessage, type PlainMessageKey } from '#l10n';
import { formatIgnoringPound } from '#l10n/serverText';
import { App } from '#proto/app/app_pb';
import { ConfigType } from '#proto/app/configuration_pb';
import { Gender } from '#proto/core/enums_pb';
import type { TagCollection } from '#proto/core/tags/tags_pb';
import { Anchor } from '#proto/misc_v2/misc_v2_pb';

const forAll = [1, 2, 3, 4, 5, 6, 7, 8];
const toPlay = [14, 15, 16, 17];
const SHOWN = 5;

const linesFor = (writer: Gender, reader: Gender): readonly number[] => {
  const toMan = reader === Gender.MALE;
  if (writer === Gender.MALE) return toMan ? [...forAll, ...toPlay] : [...forAll, 9, 10, 11, ...toPlay];
  // A writer whose gender is undefined lands here too, and gets the same lines as a woman.
  return toMan ? [...forAll, 12, 13] : forAll;
};

const QUICK = 'message_item_random_message';
/** What the service proposes to say to everybody; what it proposed last, when it can't be reached. */
async function quickLines(): Promise<string[]> {
  try {
    const { chatQuickMsgConfig } = await unaryCall(App.method.getConfig, { type: ConfigType.CHAT_QUICK_MSG }, { silent: true });
    const lines = chatQuickMsgConfig?.quickMsg.map(formatIgnoringPound).filter(Boolean) ?? [];
    // An empty answer isn't stored, so the lines kept from an earlier one stay in use.
    if (lines.length) preferenceStore.set(QUICK, JSON.stringify(lines));
  } catch {
    // as before
  }
  return JSON.parse(preferenceStore.get(QUICK, '[]'));
}

/** Some first lines that one could write to somebody, another choice each time. Who works with an agency needs none. */
export async function findOpeners(reader: Gender, cards: readonly TagCollection[]): Promise<readonly string[]> {
  const isWorking = await unaryCall(Anchor.method.clanInfo, {}, { silent: true }).then(
    ({ id }) => id > 0,
    () => false,
  );
  if (isWorking) return [];
  const ranked = (all: readonly TagCollection[] | undefined) => all?.find(({ id }) => id === RANKED_GAME);
  // The card is the man's when he reads, and otherwise one's own.
  const card = reader === Gender.MALE ? ranked(cards) : ranked(myProfile.peek()?.gameTags);
  const lines = linesFor(myUserInfo.peek()?.gender ?? Gender.GENDER_UNDEFINED, reader).map((line) =>
    lookupMessage(`im_random_message_${line}` as PlainMessageKey),
  );
  const candidates = [...new Set([...lines, playersGreeting(reader === Gender.MALE, card)])];
  // Each line drawn is taken out of the candidates, so the next draw can't hit it again.
  const drawn = Array.from({ length: SHOWN }, () => candidates.splice(Math.floor(Math.random() * candidates.length), 1)[0]!);
  // The service's lines come first; a drawn line with the same words as one of them drops out, so
  // fewer than five may follow.
  return [...new Set([...(await quickLines()), ...drawn])];
}
