/*
 * Builds the sheet for volumes: a slider for the room and, for who is seated and has an own voice
 * to set, the settings of the microphone. The rows keep no state of their own. They draw the
 * values of the sound and voice objects and hand each change to the setters there.
 */
import type { ReadonlySignal } from '@preact/signals';
import { lookupMessage, type PlainMessageKey } from '#l10n';
import type { Reverb } from '#platform/audio-room/reverb';
import { SwitchRow } from '#ui/lists/rows';
import { showLocalizedToast, showSheet } from '#ui/overlay';
import { Chip } from '#ui/press/chips';
import { Slider } from '#ui/press/Slider';
import { type OwnVoice, reverbs } from './ownVoice';
import type { RoomSound } from './sound';

/** Quieter than this nobody is understood; the microphone's button is there for silence. */
const QUIETEST = 10;

/**
 * The Record type asks for a text for each reverb, so one that is added to the type doesn't
 * compile until it has a name here.
 */
const names: Readonly<Record<Reverb, PlainMessageKey>> = {
  none: 'channel_ktv_modulation_reverberation_original',
  karaoke: 'channel_ktv_modulation_reverberation_ktv',
  liveConcert: 'channel_ktv_modulation_reverberation_vocal_concert',
  concertHall: 'channel_ktv_modulation_reverberation_concert_hall',
  studio: 'channel_ktv_modulation_reverberation_studio',
  pop: 'channel_ktv_modulation_reverberation_pop',
  rock: 'channel_ktv_modulation_reverberation_rock',
};

/** Lets people choose how loudly they hear the room, and those on a seat how they are heard. */
export const openVolumeSheet = (sound: RoomSound, isSeated: ReadonlySignal<boolean>): Promise<void> =>
  showSheet(
    () => (
      <div class="flex flex-col gap-4 px-4 pb-6">
        <div class="rounded-card bg-white/5">
          <VolumeRow title="channel_voice_setting_room_volume" value={sound.volume.value} min={0} onChange={sound.setVolume} />
        </div>
        {isSeated.value && sound.ownVoice && <OwnVoiceSettings voice={sound.ownVoice} />}
      </div>
    ),
    { name: 'channel_volume', title: lookupMessage('volume_setting'), inRoom: true },
  );

/**
 * The owner keeps the value and passes it back in after a change; the row only shows and reports
 * it.
 */
interface VolumeRowProps {
  title: PlainMessageKey;
  value: number;
  /**
   * The lowest value that the slider offers: 0 for the room, which can be silenced here, but
   * QUIETEST for the microphone.
   */
  min: number;
  onChange: (volume: number) => void;
}

/**
 * The label wraps the slider, so the title names it. The number has a fixed width and digits of
 * equal width, which keeps the slider from changing its length between 9 and 10.
 */
export const VolumeRow = ({ title, value, min, onChange }: VolumeRowProps) => (
  <label class="flex min-h-14 items-center gap-3 px-4 py-2 font-semibold text-sm">
    <span class="min-w-20">{lookupMessage(title)}</span>
    <Slider min={min} value={value} class="flex-1" onInput={onChange} />
    <span class="w-8 text-end tabular-nums">{value}</span>
  </label>
);

/**
 * Volume, gain and monitoring are offered to everybody who gets this part. The transparent voice
 * is added only while `isParty` holds and the reverbs only while `isKaraoke` does; the two are
 * checked independently.
 */
const OwnVoiceSettings = ({ voice }: { voice: OwnVoice }) => (
  <>
    <div class="rounded-card bg-white/5">
      <VolumeRow title="channel_voice_setting_microphone_volume" value={voice.volume.value} min={QUIETEST} onChange={voice.setVolume} />
      <SwitchRow title={lookupMessage('channel_room_microphone_volume_gain')} checked={voice.isBoosted.value} onChange={voice.setBoosted} />
      <SwitchRow
        title={lookupMessage('channel_voice_setting_monitor_volume')}
        checked={voice.isMonitored.value}
        onChange={(on) => {
          voice.setMonitored(on);
          // Only switching on is explained; switching off goes without a word.
          if (on) showLocalizedToast('channel_voice_setting_monitor_open_toast');
        }}
      />
      {voice.isParty.value && (
        <SwitchRow
          title={lookupMessage('channel_transparent_voice')}
          checked={voice.isTransparent.value}
          onChange={(on) => {
            voice.setTransparent(on);
            // The setting has already been handed on by now: the toast informs and doesn't ask,
            // despite the word "dialog" in its key.
            if (on) showLocalizedToast('channel_transparent_phone_voice_dialog_title');
          }}
        />
      )}
    </div>
    {voice.isKaraoke.value && (
      <section aria-labelledby="reverb" class="flex flex-col gap-2">
        <h3 id="reverb" class="font-semibold text-sm">
          {lookupMessage('channel_ktv_modulation_reverberation')}
        </h3>
        <div class="flex flex-wrap gap-2">
          {reverbs.map((reverb) => (
            <Chip key={reverb} look="accent" selected={voice.reverb.value === reverb} onPress={() => voice.setReverb(reverb)}>
              {lookupMessage(names[reverb])}
            </Chip>
          ))}
        </div>
      </section>
    )}
  </>
);
