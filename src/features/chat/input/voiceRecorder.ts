import { type ReadonlySignal, signal, untracked } from '@preact/signals';
import { logError } from '#core/log';
import { type Scope, watch } from '#core/scope';
import { currentCall } from '#features/calls/currentCall';
import { currentRoom } from '#features/room';
import type { PlainMessageKey } from '#l10n';
import { type Recording, type RecordingProgress, startRecording } from '#platform/recorder';
import { showLocalizedToast } from '#ui/overlay';
import { requestPermission } from '#ui/permissions';
import { stopVoice } from '../media/voicePlayer';

/** How many moments of loudness are shown */
const LEVELS = 32;

interface VoiceState {
  seconds: number;
  /** How much of the time for it is used, from 0 to 1 */
  part: number;
  /** Loudness of the last moments in decibels, the latest last */
  levels: readonly number[];
}

interface RecorderOptions {
  /** What is shorter is not kept. */
  shortestSeconds?: number;
  tooShortText?: PlainMessageKey;
  /** Then it ends by itself. */
  longestSeconds?: number;
  /** What has to be there before it begins, told to who has forgotten it */
  lacks?: () => PlainMessageKey | undefined;
}

/** Ends the recording that runs, if there is one, and gives whether it was long enough. */
let finishRunning: (() => Promise<boolean>) | undefined;

/**
 * What somebody is still saying belongs to what they send: wait for this first. False when it was too short, which they
 * have read by then: whether to send without it is theirs to decide.
 */
export const finishRecording = async (): Promise<boolean> => (await finishRunning?.()) ?? true;

/** Who talks with others isn't recorded: what belongs to them would be sent, or they would hear what doesn't. */
function hindrance(): PlainMessageKey | undefined {
  const room = currentRoom.value;
  const call = currentCall.value;
  if (room?.films.showing.value) return 'channel_yt_playing_send_im';
  return room?.seats.mine.value || (call && call.state.value !== 'isInvited') ? 'not_allowed_to_record_on_mic' : undefined;
}

/** Records what somebody says and hands it on, in a conversation or for a post. */
export function createVoiceRecorder(
  scope: Scope,
  onRecorded: (clip: File, seconds: number) => unknown,
  { shortestSeconds = 1, tooShortText = 'im_record_too_short', longestSeconds = 60, lacks = () => undefined }: RecorderOptions = {},
) {
  const state = signal<VoiceState | undefined>(undefined);
  let recording: Promise<Recording> | undefined;
  let stopWatching = () => {};

  function follow({ seconds, level }: RecordingProgress) {
    if (!state.peek()) return;
    state.value = {
      seconds: Math.floor(seconds),
      part: Math.min(1, seconds / longestSeconds),
      levels: [...state.peek()!.levels, level].slice(-LEVELS),
    };
    if (seconds >= longestSeconds) void finish();
  }

  async function start(): Promise<void> {
    const hindered = untracked(hindrance) ?? untracked(lacks);
    if (hindered) return showLocalizedToast(hindered);
    // While they were asked for the microphone, a call may have begun.
    if (!(await requestPermission('microphone')) || scope.ended || state.peek() || untracked(hindrance)) return;
    stopVoice();
    state.value = { seconds: 0, part: 0, levels: [] };
    finishRunning = finish;
    stopWatching = watch(scope, () => {
      const text = hindrance();
      if (text) void cancel(text);
    });
    scope.own(forget);
    recording = startRecording({ signal: scope.signal, onProgress: follow });
    recording.catch((error) => {
      logError('chatting_input_state', 'startRecorder error', error);
      state.value = undefined;
      forget();
      if (!scope.ended) showLocalizedToast('permission_setting_microphone');
    });
  }

  /** Only one can end it: the person, the clock, or who sends what it belongs to. */
  function takeRecording() {
    const taken = recording;
    recording = undefined;
    return taken;
  }

  /** Ends the recording; it is handed on, unless it is too short. */
  async function finish(): Promise<boolean> {
    const { seconds = 0 } = state.peek() ?? {};
    state.value = undefined;
    forget();
    const clip = await (await takeRecording())?.stop();
    if (!clip) return true;
    if (seconds < shortestSeconds) {
      showLocalizedToast(tooShortText);
      return false;
    }
    await onRecorded(clip, seconds);
    return true;
  }

  function forget() {
    stopWatching();
    if (finishRunning === finish) finishRunning = undefined;
  }

  async function cancel(reason: PlainMessageKey = 'channel_music_cancel_the_mic_success'): Promise<void> {
    state.value = undefined;
    forget();
    showLocalizedToast(reason);
    (await takeRecording())?.cancel();
  }

  return { state: state as ReadonlySignal<VoiceState | undefined>, start, finish, cancel: () => cancel() };
}

export type VoiceRecorder = ReturnType<typeof createVoiceRecorder>;
