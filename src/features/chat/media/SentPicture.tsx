import { useEffect, useState } from 'preact/hooks';
import { comebacks } from '#platform/connection/network';
import { LoadingMark } from '#ui/lists/LoadingMark';
import { Picture } from '#ui/pictures/Picture';
import type { ChatMessage } from '../store/message';
import { useFileAddress } from './files';
import { isGone, refreshAddresses } from './freshAddresses';

interface Loaded {
  address: string;
  width: number;
  height: number;
}
/** What has been shown once takes its place at once when it is drawn again. */
const known = new Map<string, Loaded>();
/** How many times longer one side may be than the other */
const MOST_UNEVEN = 3;
const MOST_TRIES = 3;

interface SentPictureProps {
  message: ChatMessage;
  /** Its address, or the place on this device where it waits to be sent */
  source: string;
  /** The longest sides, as CSS lengths */
  maxWidth: string;
  maxHeight: string;
  class?: string;
}

/** A picture that somebody sent, as large as there is room for it. An address that is too old is renewed once. */
export function SentPicture({ message, source, maxWidth, maxHeight, class: className = '' }: SentPictureProps) {
  const address = useFileAddress(source);
  const [loaded, setLoaded] = useState(known.get(source));
  const [failed, setFailed] = useState(!source);
  const [tries, setTries] = useState(0);
  const comeback = comebacks.value;

  // One's own picture stays in view until the same one from the service has loaded.
  useEffect(() => {
    if (!address || loaded?.address === address) return undefined;
    let wanted = true;
    const picture = new Image();
    picture.onload = () => {
      const next = { address, width: picture.naturalWidth, height: picture.naturalHeight };
      known.set(source, next);
      if (!wanted) return;
      setFailed(false);
      setLoaded(next);
    };
    picture.onerror = async () => {
      const refreshed = wanted && (await refreshAddresses(message));
      if (!wanted) return;
      // The new address may be the old one: then what failed was the way there.
      if (refreshed && tries < MOST_TRIES) setTries(tries + 1);
      else setFailed(true);
    };
    picture.src = address;
    return () => {
      wanted = false;
    };
  }, [address, comeback, tries]);

  if (!loaded) {
    return (
      <span class="grid size-18 place-items-center rounded-chip bg-surface text-ink-faint">
        {failed ? (
          <Picture
            name={isGone(message.payload) ? 'assets/default/ico_invalid_picture_white.webp' : 'assets/im/img_default_photoLoadfailed.webp'}
            class="size-8"
          />
        ) : (
          <LoadingMark size={24} />
        )}
      </span>
    );
  }
  const { width, height } = loaded;
  // Of a very long or wide one only the beginning is shown; the whole of it opens with a tap.
  const ratio = Math.min(MOST_UNEVEN, Math.max(1 / MOST_UNEVEN, width / height));
  return (
    <img
      src={loaded.address}
      alt=""
      draggable={false}
      class={`min-h-12 min-w-12 rounded-chip object-cover object-top ${className}`}
      style={{ width: `min(${width}px, ${maxWidth}, ${maxHeight} * ${ratio})`, aspectRatio: ratio }}
    />
  );
}
