/*
 * Shows the first that applies of four things: the bar of a recorder at work, the new clip, the
 * clip kept from before, or the button that starts a recording. The new clip lives in the caller's
 * signal, where the recorder puts it through keep. Reading that signal while rendering is what
 * makes the note appear once the recording is done.
 */
import type { Signal } from '@preact/signals';
import { useEffect, useMemo, useState } from 'preact/hooks';
import type { Scope } from '#core/scope';
import { VoiceBar } from '#features/chat/input/VoiceBar';
import { createVoiceRecorder } from '#features/chat/input/voiceRecorder';
import { lookupMessage, type PlainMessageKey } from '#l10n';
import { Picture } from '#ui/pictures/Picture';
import type { VoiceClip } from './attachments';
import { VoiceNote } from './VoiceNote';

interface VoiceFieldProps {
  scope: Scope;
  /** What was just said */
  voice: Signal<VoiceClip | undefined>;
  /** What is kept from before, until it is removed or said anew */
  kept?: { readonly address: string; readonly seconds: number } | undefined;
  onRemoveKept?: () => void;
  label: PlainMessageKey;
  shortestSeconds: number;
  tooShortText: PlainMessageKey;
  longestSeconds?: number;
  /** What has to be there first */
  lacks?: () => PlainMessageKey | undefined;
}

/** Lets somebody say something, hear it, and take it back. */
export function VoiceField({ scope, voice, kept, onRemoveKept, label, longestSeconds = 30, ...limits }: VoiceFieldProps) {
  // The initializer runs once, so one recorder serves as long as the component is mounted, with
  // the scope, signal and limits of the first render. Props that change later don't reach it.
  const [recorder] = useState(() => {
    const keep = (clip: File, seconds: number) => {
      voice.value = { clip, seconds };
    };
    return createVoiceRecorder(scope, keep, { longestSeconds, ...limits });
  });
  if (recorder.state.value) {
    return (
      <div class="relative min-h-12 w-full overflow-hidden rounded-card-small">
        <VoiceBar recorder={recorder} toAdd />
      </div>
    );
  }
  // Clears the new clip only. If there is a kept one, it shows again, and removing that is up to
  // onRemoveKept.
  function forget() {
    voice.value = undefined;
  }
  if (voice.value) return <NewVoiceNote voice={voice.value} onDelete={forget} />;
  if (kept) return <VoiceNote address={kept.address} seconds={kept.seconds} onDelete={onRemoveKept} />;
  return (
    <button
      type="button"
      class="pressable flex min-h-11 items-center gap-2 rounded-full bg-accent/10 px-4 font-semibold text-sm"
      onClick={() => void recorder.start()}
    >
      <Picture name="assets/ladder_players/ic_sk_me_addvoice.webp" class="size-4 shrink-0" />
      {lookupMessage(label)}
    </button>
  );
}

/** What was just said, to hear it before others do. */
export function NewVoiceNote({ voice: { clip, seconds }, onDelete }: { voice: VoiceClip; onDelete: () => void }) {
  // One address for each clip, not for each render. It holds the clip in memory until it is
  // revoked, which the effect below does when the address changes or the note goes.
  const address = useMemo(() => URL.createObjectURL(clip), [clip]);
  useEffect(() => () => URL.revokeObjectURL(address), [address]);
  return <VoiceNote address={address} seconds={seconds} onDelete={onDelete} />;
}
