import { signal } from '@preact/signals';
import { lookupMessage } from '#l10n';

export interface MediaRules {
  /** How many may be chosen */
  max: number;
  /** Whether videos may be chosen too: one in place of pictures, or some "beside" them. */
  videos?: boolean | 'beside';
  videoMegabytes?: number;
  /** What is chosen already and stays */
  beside?: readonly File[];
  /** Takes a new picture with the phone's camera instead of one that is there; "front" is for one's own face. */
  camera?: boolean | 'front';
}

/** Why a file can't be chosen: not a kind that is wanted, beside the other kind, too large, one too many */
export type MediaRefusal = 'type' | 'mixed' | 'size' | 'count';

const VIDEO_MEGABYTES = 100;
const pictureTypes = ['image/png', 'image/jpeg', 'image/gif', 'image/webp'];
export const isVideo = (file: File) => file.type.startsWith('video/');

export const acceptedTypes = ({ videos }: MediaRules): string => [...pictureTypes, ...(videos ? ['video/*'] : [])].join(',');

export function refusalText(reason: MediaRefusal, { max, videos, videoMegabytes = VIDEO_MEGABYTES }: MediaRules): string {
  if (reason === 'type') return lookupMessage('asset_picker_unSupportedAssetType');
  if (reason === 'mixed') return lookupMessage('asset_picker_toast_select_photo_video_error');
  if (reason === 'size') return lookupMessage('asset_picker_toast_select_size_error').replace('%d', String(videoMegabytes));
  return lookupMessage(videos ? 'asset_picker_exceed_max_select_tip_video_and_photo' : 'asset_picker_exceedMaxSelectTip').replace(
    '%d',
    String(max),
  );
}

/** Which files of those at hand are chosen, in the order of choosing. What is refused comes with the reason. */
export function createMediaPicker(rules: MediaRules) {
  const files = signal<readonly File[]>([]);
  const chosen = signal<readonly File[]>([]);
  const goTogether = rules.videos === 'beside';

  function refusal(file: File): MediaRefusal | undefined {
    const { max, videos, videoMegabytes = VIDEO_MEGABYTES, beside = [] } = rules;
    if (!pictureTypes.includes(file.type) && !(videos && isVideo(file))) return 'type';
    const [first] = [...beside, ...chosen.value];
    if (!goTogether && first && isVideo(first) !== isVideo(file)) return 'mixed';
    if (isVideo(file) && file.size > videoMegabytes * 1024 * 1024) return 'size';
    if (!goTogether && isVideo(file)) return undefined;
    return beside.length + chosen.value.length >= max ? 'count' : undefined;
  }

  /** Chooses a file or takes it back; answers why it can't be chosen. */
  function toggle(file: File): MediaRefusal | undefined {
    if (chosen.value.includes(file)) {
      chosen.value = chosen.value.filter((other) => other !== file);
      return undefined;
    }
    const reason = refusal(file);
    if (!reason) chosen.value = isVideo(file) && !goTogether ? [file] : [...chosen.value, file];
    return reason;
  }

  /** Chooses a file beside the others, unless it is among them; answers why it can't be chosen. */
  const choose = (file: File): MediaRefusal | undefined => (chosen.value.includes(file) ? undefined : toggle(file));

  /** Takes in files from the device and chooses as many of them as the rules allow; answers why not all. */
  function add(added: readonly File[]): MediaRefusal | undefined {
    files.value = [...files.value, ...added];
    let reason: MediaRefusal | undefined;
    for (const file of added) {
      // A second video would push out the first without a word.
      const pushesOut = !goTogether && isVideo(file) && chosen.value.some(isVideo);
      const refused = pushesOut ? 'count' : toggle(file);
      reason ??= refused;
    }
    return reason;
  }

  return { rules, files, chosen, toggle, choose, add };
}

export type MediaPicker = ReturnType<typeof createMediaPicker>;
