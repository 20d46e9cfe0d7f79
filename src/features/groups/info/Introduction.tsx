/*
 * Shows a strip with a group's introduction until it is closed, and only on the first visit. A
 * JSON map in the user settings records the groups already shown. It is read on mounting and
 * written as soon as there is an introduction, so a visit counts even if the strip is never
 * closed.
 */
import { useSignal } from '@preact/signals';
import { useEffect } from 'preact/hooks';
import { userSettingGetText, userSettingSet } from '#core/store/userSettings';
import { lookupMessage } from '#l10n';
import type { GroupInfo } from '#proto/group/group_info_pb';
import { Picture } from '#ui/pictures/Picture';
import { CompactIconButton } from '#ui/press/CompactIconButton';

const SHOWN = 'im_group_introduction_tips';

/**
 * A record that cannot be parsed, or that holds null, counts as nothing shown yet.
 */
function shownBefore(): Record<string, string> {
  try {
    return JSON.parse(userSettingGetText(SHOWN)) ?? {};
  } catch {
    return {};
  }
}

/** Tells who looks into a group for the first time what it is about. */
export function Introduction({ info: { groupId, introduction } }: { info: GroupInfo }) {
  // One key for each group: group 42 gives "42_3". Changing the suffix would make every strip
  // appear once more.
  const session = `${groupId}_3`;
  // Only the first render uses this value, so recording the visit below does not hide the strip
  // while it is being read.
  const isShown = useSignal(!shownBefore()[session]);
  useEffect(() => {
    // Reads the map afresh so that groups recorded since mounting are kept. An empty introduction
    // records nothing, which leaves the strip free to appear when a text arrives.
    if (introduction) userSettingSet(SHOWN, JSON.stringify({ ...shownBefore(), [session]: session }));
  }, [introduction]);
  if (!introduction || !isShown.value) return null;
  return (
    <section class="flex shrink-0 items-start gap-2 border-divider border-t bg-surface py-2 ps-4 pe-1">
      <Picture name="assets/group/img_group_introduction_topic.webp" class="mt-1 size-6 shrink-0" />
      <div class="min-w-0 flex-1 py-1">
        <h2 class="truncate font-bold text-sm">{lookupMessage('im_group_introduction')}</h2>
        <p dir="auto" class="line-clamp-2 text-ink-quiet text-xs">
          {introduction}
        </p>
      </div>
      <CompactIconButton
        label={lookupMessage('close')}
        class="size-9"
        onPress={() => {
          isShown.value = false;
        }}
      >
        <Picture name="assets/group/img_group_introduction_close.webp" class="size-5 text-ink-quiet" />
      </CompactIconButton>
    </section>
  );
}
