import { type ReadonlySignal, signal, untracked } from '@preact/signals';
import { logWarn } from '#core/log';
import { currentHomeTab } from '#core/pages/home';
import { subscribePush, whenHeard } from '#core/push';
import { unaryCall } from '#core/rpc';
import { type Scope, setScopedTimeout, watch } from '#core/scope';
import { currentUserId, sessionScope } from '#core/session';
import { createNewMark } from '#core/store/newMark';
import { lookupMessage } from '#l10n';
import { Messenger } from '#proto/messenger/messenger_pb';
import {
  type GetSayHiEnterInfoResp,
  type SayHiContentConfig,
  type SayHiMessageDetail,
  SayHiMessagePushSchema,
} from '#proto/messenger/say_hi_pb';
import { showInTurn } from '#ui/overlay';
import { showAnchoredPopup } from '#ui/tell/anchoredPopup';

const entrance = signal<GetSayHiEnterInfoResp | undefined>(undefined);
/** Which newcomers wait to be greeted, and whether a greeting goes out by itself */
export const greetingEntrance: ReadonlySignal<GetSayHiEnterInfoResp | undefined> = entrance;

const NEW_AGAIN_MS = 300_000;
const isListSeen = signal(false);

/** The list of newcomers draws the eye again a while after it was looked at: others have come. */
export const newcomerListMark = {
  isDue: () => !isListSeen.value,
  clear() {
    if (isListSeen.peek()) return;
    isListSeen.value = true;
    setScopedTimeout(sessionScope(), () => (isListSeen.value = false), NEW_AGAIN_MS);
  },
};

async function refreshGreetings(): Promise<void> {
  try {
    entrance.value = await unaryCall(Messenger.method.getSayHiEnterInfo, {}, { silent: true });
  } catch (error) {
    logWarn('say_hi_bubble', 'who waits to be greeted is not known', error);
  }
}

/** Follows who is new, until the session ends. */
export function keepGreetings(session: Scope): void {
  session.own(() => {
    entrance.value = undefined;
    isListSeen.value = false;
  });
  subscribePush(SayHiMessagePushSchema, whenHeard(refreshGreetings, session), session);
  // Nobody tells when somebody no longer waits.
  watch(session, () => {
    if (currentHomeTab.value === 'message') untracked(() => void refreshGreetings());
  });
}

/** Greets a newcomer with one of the prepared greetings or, without one, lets them pass. */
export async function answerNewcomer({ messageId }: SayHiMessageDetail, configId = 0n): Promise<void> {
  await unaryCall(Messenger.method.actionSayHiMessage, { messageId, configId });
  await refreshGreetings();
}

export const sendGreeting = ({ configId }: SayHiContentConfig, toUid: bigint): Promise<unknown> =>
  unaryCall(Messenger.method.sendSayHiContent, { configId, toUid });

export const fetchGreetings = async (onlyPass = false): Promise<readonly SayHiContentConfig[]> =>
  (await unaryCall(Messenger.method.getSayHiContentConfig, { onlyPass })).contentConfig;

/** Lets a greeting go out by itself to whoever is new, or none any more. */
export async function setAutoGreeting(configId = 0n): Promise<void> {
  await unaryCall(Messenger.method.autoSayHiContentConfig, { autoSend: configId > 0n, configId });
  await refreshGreetings();
}

export const isVoice = ({ content }: SayHiContentConfig): boolean => content.case === 'sayHiVoice';

/** What a greeting says in one line; nothing for one that isn't written yet. */
export function greetingText({ content }: SayHiContentConfig): string {
  if (content.case === 'sayHiVoice') return content.value.voiceUrl && `${content.value.second}"`;
  return content.value?.text ?? '';
}

const HINT_MS = 5000;

const newcomersMark = createNewMark(() => `channel_activity_box_${currentUserId.value}_message`, { ofDevice: true });

/** Tells once, beside the way to the chats, that newcomers wait to be greeted. */
export async function hintAtNewcomers(anchor: () => Element | null): Promise<void> {
  const point = () =>
    new Promise<void>((onClose) => {
      newcomersMark.clear();
      showAnchoredPopup(anchor()!, lookupMessage('greeting_newcomers_wait'), { duration: HINT_MS, onClose });
    });
  if (newcomersMark.isDue()) await showInTurn(point, { when: () => newcomersMark.isDue() && !!anchor()?.checkVisibility() });
}
