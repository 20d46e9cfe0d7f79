/*
 * Opens a sheet that loads the groups of the room's owner, sorts them into those that can be
 * chosen and those merely listed, and saves a choice. `FanGroups` takes the current choice from
 * `room.fanGroup.entrance` and sends changes through `update`. That call doesn't write `entrance`
 * itself, so the switch and the check marks move when the signal receives a new entrance.
 */
import { useSignal } from '@preact/signals';
import { useEffect } from 'preact/hooks';
import { unaryCall } from '#core/rpc';
import { GroupAvatar } from '#features/groups/GroupAvatar';
import { lookupMessage } from '#l10n';
import { formatIgnoringPound } from '#l10n/serverText';
import { GroupAttribute, MemberRole } from '#proto/group/enums_pb';
import type { GroupInfo } from '#proto/group/group_info_pb';
import { Group } from '#proto/group/group_pb';
import { EmptyStateView, LoadingView, NetworkErrorView } from '#ui/lists/StatePlaceholder';
import { runWithLoading, showLocalizedToast, showRequestError, showSheet } from '#ui/overlay';
import { Picture } from '#ui/pictures/Picture';
import { Switch } from '#ui/press/Switch';
import { TapGuard } from '#ui/press/TapGuard';
import type { Room } from '../room';

/** Lets those who look after the room choose which of its owner's groups guests are invited into. */
export const chooseFanGroup = (room: Room): Promise<void> =>
  showSheet(() => <FanGroups room={room} />, { name: 'fan_group', inRoom: true, title: lookupMessage('channel_group_setting') });

/**
 * Asked for in a single request; no further page is fetched.
 */
const MOST_GROUPS = 100;

interface Found {
  available: GroupInfo[];
  /** Private ones of somebody else */
  unavailable: GroupInfo[];
}

/**
 * Rejects when the request fails, which `load` turns into the error view; the call is marked
 * silent.
 */
async function loadGroups(uid: bigint): Promise<Found> {
  const { groups } = await unaryCall(Group.method.getGroupListByUser, { uid, count: MOST_GROUPS }, { silent: true });
  const found: Found = { available: [], unavailable: [] };
  for (const { groupInfo, role } of groups) {
    // Both conditions must hold. A private group in which the owner is an ordinary member is
    // unavailable; a group that isn't private, or one where the owner has another role, can be
    // chosen.
    const isForeign = role === MemberRole.ROLE_NORMAL && groupInfo?.attribute === GroupAttribute.PRIVATE;
    // Entries without group information are dropped, as there would be no id to save and nothing
    // to draw.
    if (groupInfo) found[isForeign ? 'unavailable' : 'available'].push(groupInfo);
  }
  return found;
}

function FanGroups({ room }: { room: Room }) {
  const { entrance, update } = room.fanGroup;
  const found = useSignal<Found | undefined>(undefined);
  const failure = useSignal<unknown>(undefined);
  async function load() {
    // Clearing the old failure first makes a retry show the loading view again instead of the
    // error.
    failure.value = undefined;
    try {
      found.value = await loadGroups(room.info.ownerUid);
    } catch (error) {
      failure.value = error;
    }
  }
  useEffect(() => void load(), []);

  // 0n stands for no group chosen. It is falsy, so turning on the switch then saves the first
  // available group, whereas an earlier choice is kept when the switch is turned.
  const chosen = entrance.value?.groupInfo?.groupId ?? 0n;
  // Closed and not yet known differ for the rows below. With no entrance at all they can be
  // tapped, and the tap both chooses the group and opens it to guests; with a closed entrance they
  // stay disabled until the switch is on.
  const isOpen = entrance.value?.isOpen ?? false;
  // Takes both values because the service is told group and visibility together. On failure only
  // the error is shown: `entrance` is untouched, so the sheet still displays the previous choice.
  async function save(groupId: bigint, open: boolean) {
    try {
      await runWithLoading(() => update(groupId, open));
      showLocalizedToast('channel_set_fan_group_tips');
    } catch (error) {
      showRequestError(error);
    }
  }

  // The order matters: a failure also leaves `found` undefined, so testing for that first would
  // show loading forever.
  if (failure.value) return <NetworkErrorView error={failure.value} onRetry={load} />;
  if (!found.value) return <LoadingView />;
  const { available, unavailable } = found.value;
  // Empty means that both lists are. If only unavailable groups exist they are still listed,
  // without the switch.
  if (!available.length && !unavailable.length) return <EmptyStateView picture="assets/default/empty_people.webp" />;
  return (
    <div class="flex flex-col px-4 pb-6">
      {available.length > 0 && (
        <div class="flex items-center justify-between pb-1 font-bold text-sm">
          <span id="shows_fan_group">{lookupMessage('channel_group_display_tab')}</span>
          <Switch checked={isOpen} labelledBy="shows_fan_group" onChange={(open) => save(chosen || available[0]!.groupId, open)} />
        </div>
      )}
      {available.map((group) => (
        <TapGuard
          key={group.groupId}
          disabled={entrance.value !== undefined && !isOpen}
          onTap={() => (group.groupId === chosen ? undefined : save(group.groupId, true))}
          class="flex items-start gap-3 py-2.5 text-start"
        >
          <GroupCard group={group} />
          <Picture
            name={group.groupId === chosen ? 'assets/channel/channel_ic_choose_on.webp' : 'assets/channel/channel_ic_choose_off.webp'}
            class="mt-1 size-4 shrink-0"
          />
        </TapGuard>
      ))}
      {unavailable.length > 0 && <h3 class="pt-4 pb-1 font-bold text-sm">{lookupMessage('channel_unavailable_group_tab')}</h3>}
      {unavailable.map((group) => (
        <div key={group.groupId} class="my-2.5 overflow-hidden rounded-card bg-white/5">
          <div class="flex items-start gap-3 p-2.5 opacity-30">
            <GroupCard group={group} />
          </div>
          <p class="bg-gold/10 px-3 py-1.25 text-2xs text-gold">{lookupMessage('cannot_choose_fan_group')}</p>
        </div>
      ))}
    </div>
  );
}

/**
 * Serves both lists. The first chip reads online/total, so 3 of 12 gives 3/12, and a missing
 * online count becomes 0/12.
 */
function GroupCard({ group }: { group: GroupInfo }) {
  const { name, introduction, memberNumber, onlineMemberNum, placeName, placeMark, groupLabels, groupTags } = group;
  // With `||` an empty place name falls back to the city too, not just a missing one.
  const place = placeName || placeMark?.cityName;
  const chip = 'shrink-0 rounded-full px-1.5 py-0.5 font-semibold text-2xs';
  return (
    <>
      <GroupAvatar group={group} size={54} />
      <span class="flex min-w-0 flex-1 flex-col gap-1">
        <b dir="auto" class="line-clamp-2 font-semibold text-sm">
          {name}
        </b>
        <span class="flex gap-1 overflow-hidden">
          <span class={`bg-white/10 ${chip}`}>
            {onlineMemberNum ?? 0}/{memberNumber}
          </span>
          {[...groupTags.map(({ text }) => formatIgnoringPound(text)), ...groupLabels.map(({ text }) => text)].map((text) => (
            <span key={text} class={`bg-accent/10 text-accent ${chip}`}>
              {text}
            </span>
          ))}
        </span>
        {introduction && <span class="line-clamp-2 text-2xs text-ink-quiet">{introduction}</span>}
        {place && <span class="text-2xs">{place}</span>}
      </span>
    </>
  );
}
