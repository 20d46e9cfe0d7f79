import { signal } from '@preact/signals';
import { runDownload } from '#core/files/download';
import { logError } from '#core/log';
import { unaryCall } from '#core/rpc';
import { openBox } from '#core/store/box';
import { keptSignal } from '#core/store/keptSignal';
import { preferenceStore } from '#core/store/settings';
import { currentLanguage } from '#l10n';
import { ChannelMusic } from '#proto/channelmusic/channel_music_pb';
import { type GetVoiceBallRespV2, GetVoiceBallRespV2Schema, type Message, type Voice } from '#proto/channelmusic/voice_ball_pb';
import { preloadPicture } from '#ui/pictures/preload';

/** A short sound or a picture that a person lets the whole room hear or see with one tap. */
export type QuickChat = Message;
export type QuickChats = GetVoiceBallRespV2;

const FRESH_MS = 600_000;
const PICTURE_MS = 15_000;
const KEPT = 'quick_sound_categories_v1';
const openCatalogues = () => openBox('quick_sounds', GetVoiceBallRespV2Schema);

export const soundOf = ({ content }: QuickChat): Voice | undefined => (content.case === 'soundEffect' ? content.value : undefined);

/** The picture's address, when it is one */
export const imageOf = ({ content }: QuickChat): string => (content.case === 'emoticon' ? content.value.url : '');

/** Tells it from all others; sounds and pictures are numbered apart. */
export const keyOf = ({ content }: QuickChat): string =>
  content.case === 'soundEffect' ? `sound ${content.value.voiceId}` : `image ${content.value?.id ?? 0n}`;

const UNREAD = 'quick_chat_un_read';

function readMarks(): ReadonlySet<string> {
  const kept = preferenceStore.get(UNREAD, []);
  return new Set(kept.filter((key) => / \d+$/.test(key)));
}

const marks = signal(readMarks());
/** The ways to the settings have a dot until these were opened, and then again when something new comes. */
const isHinted = keptSignal('has_quick_chat_un_read', true);

export function setHint(isDue: boolean) {
  isHinted.value = isDue;
}

function setMarks(keys: ReadonlySet<string>) {
  marks.value = keys;
  preferenceStore.set(UNREAD, [...keys]);
}

/** Whether one of these came lately and wasn't looked at yet. */
export const hasUnread = (items: readonly QuickChat[]): boolean => items.some((item) => marks.value.has(keyOf(item)));
export const hasAnyUnread = (): boolean => isHinted.value && marks.value.size > 0;

export function clearUnread(items: readonly QuickChat[]): void {
  if (!hasUnread(items)) return;
  const seen = new Set(items.map(keyOf));
  setMarks(new Set([...marks.peek()].filter((key) => !seen.has(key))));
}

/** Each of them, the usual ones first */
export const allOf = ({ default: usual, categoryList }: QuickChats): readonly QuickChat[] => [
  ...usual,
  ...categoryList.flatMap(({ messageList }) => messageList),
];

/** The usual ones are at hand anyway; of all others those are new that weren't there before. */
function markNew(before: QuickChats, now: QuickChats) {
  const known = new Set([...allOf(before), ...now.default].map(keyOf));
  const found = allOf(now)
    .map(keyOf)
    .filter((key) => !known.has(key));
  if (!found.length) return;
  setMarks(new Set([...marks.peek(), ...found]));
  setHint(true);
}

/** When it was last asked for, and in which language the names are */
let asked = { at: Number.NEGATIVE_INFINITY, language: '' };

async function fetchCatalogue(kept: QuickChats | undefined): Promise<QuickChats | undefined> {
  try {
    const catalogue = await unaryCall(ChannelMusic.method.getVoiceBallListV2, {}, { silent: true });
    if (kept) markNew(kept, catalogue);
    void (await openCatalogues()).set(KEPT, catalogue);
    // So that each is there when it is wanted.
    for (const item of allOf(catalogue)) {
      const sound = soundOf(item);
      if (sound) void runDownload(sound.voiceUrl);
      else void preloadPicture(imageOf(item), PICTURE_MS).catch(() => {}); // then it comes when it is shown
    }
    return catalogue;
  } catch (error) {
    logError('sound_effect', 'getNetQuickSoundEffects from net with error', error);
    return undefined;
  }
}

/**
 * All quick chats, by category, and the usual ones: at once as they were the last time, and asked for anew every ten
 * minutes at most. Nothing when they were never loaded and can't be now.
 */
export async function loadQuickChats(now = Date.now()): Promise<QuickChats | undefined> {
  const kept = (await openCatalogues()).get(KEPT);
  const language = currentLanguage.peek();
  const isOther = asked.language !== '' && asked.language !== language;
  if (kept && !isOther && now - asked.at < FRESH_MS) return kept;
  asked = { at: now, language: isOther ? asked.language : language };
  const fetched = fetchCatalogue(kept);
  if (!isOther) return kept ?? fetched;
  const renamed = await fetched;
  if (renamed) asked = { at: now, language }; // until then the next one asks again
  return renamed ?? kept;
}

/** Looks for new ones, for those who have used them before. */
export async function checkQuickChats(): Promise<void> {
  if ((await openCatalogues()).get(KEPT)) await loadQuickChats();
}

/** What the service has under this key, if anything. */
export async function findQuickChat(key: string): Promise<QuickChat | undefined> {
  const catalogue = await loadQuickChats();
  return catalogue && allOf(catalogue).find((item) => keyOf(item) === key);
}
