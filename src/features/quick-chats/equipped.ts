import { fromJsonString, toJsonString } from '@bufbuild/protobuf';
import { signal } from '@preact/signals';
import { logError } from '#core/log';
import { preferenceStore } from '#core/store/settings';
import { lookupMessage } from '#l10n';
import { MessageSchema } from '#proto/channelmusic/voice_ball_pb';
import { showLocalizedToast, showToast } from '#ui/overlay/toast';
import { allOf, clearUnread, keyOf, loadQuickChats, type QuickChat, type QuickChats, soundOf } from './catalogue';

const EQUIPPED = 'equipped_sound_effects_v1';
/** The person has chosen by themselves; until then the usual ones are at hand. */
const IS_OWN_CHOICE = 'equipped_can_use_local_v1';
const MOST = 9;

function readKept(): readonly QuickChat[] {
  try {
    return preferenceStore.get(EQUIPPED, []).map((text) => fromJsonString(MessageSchema, text));
  } catch (error) {
    logError('sound_effect_model', 'the equipped quick chats can’t be read', error);
    return [];
  }
}

/** What the person has at hand, in their own order: at most nine. */
export const equipped = signal(readKept());

function keep(items: readonly QuickChat[], isOwnChoice = true) {
  equipped.value = items;
  preferenceStore.set(
    EQUIPPED,
    items.map((item) => toJsonString(MessageSchema, item)),
  );
  if (isOwnChoice) preferenceStore.set(IS_OWN_CHOICE, true);
}

/** All quick chats. Who hasn't chosen yet gets the usual ones at hand; what was chosen is called as it is called now. */
export async function loadToEquip(): Promise<QuickChats | undefined> {
  const catalogue = await loadQuickChats();
  if (!catalogue) return undefined;
  const isOwnChoice = preferenceStore.get(IS_OWN_CHOICE, false);
  const byKey = new Map(allOf(catalogue).map((item) => [keyOf(item), item]));
  keep(isOwnChoice ? equipped.peek().map((item) => byKey.get(keyOf(item)) ?? item) : catalogue.default.slice(0, MOST), isOwnChoice);
  return catalogue;
}

export const isEquipped = (item: QuickChat): boolean => equipped.value.some((other) => keyOf(other) === keyOf(item));

export function equip(item: QuickChat): void {
  const name = soundOf(item)?.voiceName;
  if (isEquipped(item) || (name && equipped.peek().some((other) => soundOf(other)?.voiceName === name))) {
    showToast(`${name ?? ''} ${lookupMessage('quick_chat_has_equipped_tips_suffix')}`.trim());
  } else if (equipped.peek().length >= MOST) {
    showLocalizedToast('quick_chat_equipped_max_limit_tips');
  } else {
    keep([...equipped.peek(), item]);
    clearUnread([item]);
  }
}

export const unequip = (item: QuickChat): void => keep(equipped.peek().filter((other) => keyOf(other) !== keyOf(item)));

/** Takes the one at `from` out and puts it where `to` is then. */
export function moveEquipped(from: number, to: number): void {
  const items = [...equipped.peek()];
  const [item] = items.splice(from, 1);
  if (!item || from === to) return;
  items.splice(to, 0, item);
  keep(items);
}
