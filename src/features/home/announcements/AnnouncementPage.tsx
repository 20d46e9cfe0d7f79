/*
 * Shows a picture with a countdown and closes when the time is up, when it is skipped or when the
 * picture is pressed, which also follows the link. Both the announcement and its picture come as
 * page parameters.
 */
import { useEffect, useMemo } from 'preact/hooks';
import { type PageProps, pushRouteLink, withQuery } from '#core/pages';
import { lookupMessage } from '#l10n';
import type { OpenScreenAdMeta } from '#proto/app/app_pb';
import { Picture } from '#ui/pictures/Picture';
import { useSecondsLeft } from '#ui/tell/secondsLeft';

/**
 * Goes into links as `channel_source`; web addresses, paths that begin with a slash and links with
 * `channel_live` stay as they are.
 */
const SOURCE = 43;

/** Pages of the app, but not rooms, are told where the person comes from. */
export const announcedLink = (link: string): string =>
  /^(https?:\/\/|\/)/.test(link) || link.includes('channel_live') ? link : withQuery(link, `channel_source=${SOURCE}`);

/** Something that the house tells when the app starts. It goes by itself, and home lies ready below. */
export default function AnnouncementPage({ parameters, page }: PageProps<'splash_ads'>) {
  const announcement = parameters.announcement as OpenScreenAdMeta | undefined;
  const picture = parameters.picture instanceof Blob ? parameters.picture : undefined;
  // Made only once, because the address keeps the Blob in memory until the cleanup below revokes
  // it.
  const address = useMemo(() => (picture ? URL.createObjectURL(picture) : ''), []);
  // The end is fixed at the first drawing: a duration of 3 ends 3000 ms later, and a missing one
  // or 0 counts as 5 seconds.
  const left = useSecondsLeft(useMemo(() => Date.now() + (announcement?.showDuration || 5) * 1000, []));
  useEffect(() => () => URL.revokeObjectURL(address), []);
  // Its address alone, after a reload, shows nothing.
  const isOver = !left || !address;
  useEffect(() => {
    if (isOver) page.closeWhenOnTop();
  }, [isOver]);
  function open() {
    const link = announcement?.jumpUrl;
    // Closed before the link is pushed, so that this page isn't left beneath the new one.
    page.close();
    if (link) void pushRouteLink(announcedLink(link));
  }
  return (
    <div class="relative flex size-full flex-col bg-white">
      <button type="button" aria-label={lookupMessage('more')} class="min-h-0 flex-1" onClick={open}>
        {address && <img src={address} alt="" draggable={false} class="size-full object-cover" />}
      </button>
      <button
        type="button"
        class="pressable touch-target absolute inset-e-4 top-[calc(env(safe-area-inset-top)+16px)] min-h-7 min-w-17.5 rounded-full bg-black/50 px-3 text-sm text-white tabular-nums"
        onClick={() => page.close()}
      >
        {lookupMessage('splash_ads_skip', { leftTimes: left })}
      </button>
      <Picture name="assets/watermark/logo_ads.png" class="mx-auto -mt-4 -mb-4 size-28 pb-[env(safe-area-inset-bottom)]" />
    </div>
  );
}
