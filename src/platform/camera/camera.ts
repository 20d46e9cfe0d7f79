/*
 * Holds the camera while it is switched on and the app is in front. One effect asks for the camera
 * and fills `plain`; a second derives `softened` from it, and `track` prefers the softened one.
 * Cleanups stop what each effect has started.
 */
import { computed, effect, signal } from '@preact/signals';
import { isForeground } from '../foreground';
import { softenPicture } from './softPicture';

/**
 * The device's camera while it is on, for one's own eyes and for sending. In another app it rests. `softness` goes from 0
 * to 1.
 */
export function openCamera({ softness, onTrouble }: { softness: () => number; onTrouble(error: unknown): void }) {
  const isOn = signal(false);
  const isFront = signal(true);
  const plain = signal<MediaStreamTrack | undefined>(undefined);
  const softened = signal<MediaStreamTrack | undefined>(undefined);
  const isTooSlow = signal(false);
  const isSoft = computed(() => softness() > 0 && !isTooSlow.value);

  const giveUp = () => {
    isTooSlow.value = true;
  };

  const ends = [
    effect(() => {
      if (!isOn.value || !isForeground.value) return undefined;
      let track: MediaStreamTrack | undefined;
      // The camera may be granted after the cleanup has run; this flag lets the late track be
      // stopped at once instead of staying on unseen.
      let isOver = false;
      const wishes = {
        facingMode: isFront.value ? 'user' : 'environment',
        width: { ideal: 640 },
        height: { ideal: 480 },
        frameRate: { max: 24 },
      };
      navigator.mediaDevices.getUserMedia({ video: wishes }).then((stream) => {
        [track] = stream.getVideoTracks();
        if (isOver) track?.stop();
        else plain.value = track;
      }, onTrouble);
      return () => {
        isOver = true;
        track?.stop();
        plain.value = undefined;
      };
    }),
    effect(() => {
      // `isSoft` changes only between yes and no, so moving softness from 0.3 to 0.6 keeps the
      // same track; the drawing asks for the strength itself.
      const soft = plain.value && isSoft.value ? softenPicture(plain.value, softness, giveUp) : undefined;
      softened.value = soft?.track;
      return soft?.end;
    }),
  ];

  return {
    isOn,
    isFront,
    track: computed(() => softened.value ?? plain.value),
    close() {
      isOn.value = false;
      for (const end of ends) end();
    },
  };
}
