/*
 * Swaps the English names inside a message payload for those in a reader's language. A table maps
 * content cases to functions that change the value in place, and both exported functions look
 * through a reply to the message that it quotes. isTranslated tells whether the table covers the
 * content, so a caller can skip looking up a language or send one copy to everybody. translate
 * then does the work, and leaves content without an entry as it is.
 */
import type { LocalizableString } from '#proto/core/text_pb';
import type { Payload } from '#proto/messenger/message_pb';
import { modes, modeText } from '#server/championship/schedule';
import { named } from '#server/configuration/names';
import { isNamedByGame } from '#server/profile/tagCollections';

/** "5V5 Classic" */
function toldMode(text: LocalizableString | undefined, language: string): void {
  // Finds the mode by its default wording, so text that matches no mode, or has been translated
  // already, stays unchanged.
  const mode = modes.find((one) => modeText(one) === text?.defaultValue);
  if (text && mode) text.defaultValue = modeText(mode, language);
}

type Content = Payload['content'];
/**
 * Ties each function's parameter to the value type of its content case, so an entry with the wrong
 * fields fails to compile.
 */
type Translations = {
  readonly [Case in NonNullable<Content['case']>]?: (value: Extract<Content, { case: Case }>['value'], language: string) => void;
};

/** What games, their modes and kinds of rooms are called, and what people choose to tell of themselves, is kept in English. */
const translations: Translations = {
  championGameInvite(value, language) {
    // The season name has to be translated first, because modeDesc copies the result on the next
    // line.
    toldMode(value.seasonName, language);
    if (value.modeDesc) value.modeDesc.value = value.seasonName?.defaultValue ?? value.modeDesc.value;
    if (value.mode) value.mode.value = named(value.mode.value, language);
  },
  championMatch({ mode }, language) {
    if (mode) mode.value = named(mode.value, language);
  },
  championTeamApply: ({ gameInfo }, language) => toldMode(gameInfo?.gameDesc, language),
  channelShareMessage({ tabName }, language) {
    if (tabName) tabName.defaultValue = named(tabName.defaultValue, language);
  },
  gameInviteMessage(value, language) {
    value.tabName = named(value.tabName, language);
  },
  gameTagMessage({ tagCollection: card }, language) {
    if (!card) return;
    card.localizedName = named(card.localizedName, language);
    for (const section of card.sections) {
      section.localizedName = named(section.localizedName, language);
      // The heading of such a section is translated above, but its tags keep the names they came
      // with.
      if (isNamedByGame(section.wellKnownType)) continue;
      for (const tag of section.tagsSelectorInput?.tags ?? []) tag.localizedName = named(tag.localizedName, language);
    }
  },
  groupGameInviteMessage(value, language) {
    value.tabName = named(value.tabName, language);
  },
};

/** What an answer quotes is read by others, too. */
const readIn = (payload: Payload): Payload | undefined =>
  payload.content.case === 'replyMessage' ? payload.content.value.originMessage?.payload : payload;

/** Whether each reader gets their own words for something in it */
export function isTranslated(payload: Payload): boolean {
  // A reply without an original payload yields undefined here and counts as not translated.
  const { content } = readIn(payload) ?? {};
  return content?.case !== undefined && content.case in translations;
}

export function translate(payload: Payload, language: string): void {
  const { content } = readIn(payload) ?? {};
  // The cast is needed because TypeScript can't see that the function and the value belong to the
  // same case.
  if (content?.case) (translations[content.case] as ((value: unknown, language: string) => void) | undefined)?.(content.value, language);
}
