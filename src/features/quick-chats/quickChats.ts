import type { MessageInitShape } from '@bufbuild/protobuf';
import { logWarn } from '#core/log';
import { unaryCall } from '#core/rpc';
import { currentUserId } from '#core/session';
import type { HowOften } from '#core/store/howOften';
import { keptSignal } from '#core/store/keptSignal';
import type { Ground } from '#features/room/ground/ground';
import type { RoomSound } from '#features/room-media/sound';
import { isForeground } from '#platform/foreground';
import { randomId } from '#platform/randomId';
import { MicStatus } from '#proto/channel/enums_pb';
import type { QuickChatSEIInfo, QuickChatSEIInfoSchema } from '#proto/channel/sei_pb';
import { ChannelMusic } from '#proto/channelmusic/channel_music_pb';
import type { SoundEffect } from '#proto/channelmusic/voice_ball_pb';
import { showInTurn } from '#ui/overlay/showInTurn';
import { showLocalizedToast } from '#ui/overlay/toast';
import { findQuickChat, keyOf, type QuickChat, soundOf } from './catalogue';
import { createClipPlayer } from './playing';
import { answerOf, createShown, type Shown } from './shown';

const SOUND = 'sound';
const IMAGE = 'image';
/** A longer time is not believed, since another phone has told it. */
const LONGEST_MS = 30_000;
/** Who has sent so many in one room is asked once what they think of them. */
const ENOUGH_TO_JUDGE = 9;
const askedOnce: HowOften = { key: 'quick_chat_feedback_dialog_shown_in_room', inAll: 1, ofDevice: true };

/** What the service counts isn't worth a word when it fails. */
const report = (call: Promise<unknown>) => void call.catch((error) => logWarn('sound_effect', 'a quick chat isn’t counted', error));

export const effectKey = (id: string) => `effect ${id}`;

/** The short sounds and pictures that people on seats let the room hear and see. */
export function createQuickChats({ scope, seats, sound }: Pick<Ground, 'scope' | 'seats'> & { sound: RoomSound }) {
  const player = createClipPlayer(sound.player, scope);
  let sent = 0;
  const hasEffectShortcut = keptSignal(`channelDisplaySoundEffect-${currentUserId.peek()}`, false);
  const isSeated = (uid: bigint) => seats.all.peek().some(({ micUid }) => micUid === uid);
  const shown = createShown(() => currentUserId.peek(), scope, isSeated);

  const announce = (quickChat: MessageInitShape<typeof QuickChatSEIInfoSchema>) =>
    sound.sendMediaExtraInfo({ content: { case: 'quickChat', value: quickChat } });

  // What others send names only what it is: everybody shows what the service has under that name.
  sound.onMediaExtraInfo((uid, { content }) => content.case === 'quickChat' && void hear(uid, content.value));
  async function hear(uid: bigint, { id, effectType, messageId, replyMessageId, millsDuration }: QuickChatSEIInfo) {
    if (replyMessageId) return shown.answered(replyMessageId, uid);
    const startedAt = Date.now();
    const item = await findQuickChat(`${effectType === IMAGE ? IMAGE : SOUND} ${id}`);
    if (item && !scope.ended)
      shown.show({ messageId, uid, item, startedAt, lengthMs: Math.min(Number(millsDuration), LONGEST_MS), answeredBy: [] });
  }

  /** Whether the person is on a seat and can be heard there; who is muted learns why nothing happens. */
  function maySend(): boolean {
    const seat = seats.mine.peek();
    const isMuted = seat?.micStatus === MicStatus.MUTE;
    if (isMuted) showLocalizedToast('channel_mute_mic_success_toast');
    return seat !== undefined && !isMuted;
  }

  return {
    playing: player.playing,
    /** Whether the room's own sounds have a button in the room */
    hasEffectShortcut,
    setEffectShortcut(isShown: boolean) {
      hasEffectShortcut.value = isShown;
    },
    shown: shown.current,
    /**
     * Lets the room hear or see it, from a seat. A second tap on a sound that plays stops it. The service counts what
     * comes from the ball, and whether people are in a game meanwhile.
     */
    async send(item: QuickChat, { fromBall = false } = {}): Promise<void> {
      const key = keyOf(item);
      if (player.playing.peek() === key) return player.stop();
      if (!maySend()) return;
      const voice = soundOf(item);
      const lengthMs = voice ? await player.play({ id: key, address: voice.voiceUrl }) : 0;
      if (lengthMs === undefined) return;
      const [effectType, id] = key.split(' ');
      const messageId = randomId();
      if (fromBall) report(unaryCall(ChannelMusic.method.reportUseVoiceBallQuickChat, {}, { silent: true }));
      if (!voice || !isForeground.peek()) report(unaryCall(ChannelMusic.method.takeVoiceBall, {}, { silent: true }));
      if (++sent === ENOUGH_TO_JUDGE) void showInTurn(async () => (await import('./feedback')).openQuickChatFeedback(), askedOnce);
      announce({ id: BigInt(id!), effectType, messageId, name: voice?.voiceName, millsDuration: BigInt(Math.round(lengthMs)) });
      shown.show({ messageId, uid: currentUserId.peek(), item, startedAt: Date.now(), lengthMs, answeredBy: [] });
    },
    /** Plays one of the room's own sounds to all, with nobody's face to it. A second tap stops it. */
    async playEffect({ id, downloadUrl: address }: SoundEffect): Promise<void> {
      const key = effectKey(id);
      if (player.playing.peek() === key) return player.stop();
      if (!seats.mine.peek() || seats.mine.peek()?.micStatus === MicStatus.MUTE) showLocalizedToast('channel_sound_effect_open_mic_toast');
      else await player.play({ id: key, address });
    },
    /** Answers what somebody has just played with the sound that belongs to it. */
    async answer({ messageId, item }: Shown): Promise<void> {
      const answer = answerOf(item);
      if (!answer || !maySend()) return;
      const id = `answer ${answer.soundReplyId}`;
      if ((await player.play({ id, address: answer.soundReplyUrl })) === undefined) return;
      announce({ replyMessageId: messageId, soundReplyId: String(answer.soundReplyId), effectType: SOUND });
      shown.answered(messageId, currentUserId.peek());
    },
  };
}

export type RoomQuickChats = ReturnType<typeof createQuickChats>;
