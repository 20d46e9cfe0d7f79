/*
 * Puts the buttons for a group into the bar of its conversation. Everyone gets the way to the
 * group's page; members also get those that suit the group and their role, such as the daily
 * check-in of a family, the applications to join, and inviting friends. The check-in keeps a small
 * state of its own, the person's place for the day, which is asked for when the button appears and
 * set by the first successful check-in.
 */
import { computed, signal } from '@preact/signals';
import { useState } from 'preact/hooks';
import { logWarn } from '#core/log';
import { openPage } from '#core/pages';
import { unaryCall } from '#core/rpc';
import { currentUserId } from '#core/session';
import { lookupMessage } from '#l10n';
import { ValidationSetting } from '#proto/group/enums_pb';
import type { GroupInfo } from '#proto/group/group_info_pb';
import { Group } from '#proto/group/group_pb';
import { showAppDialog } from '#ui/overlay';
import { AvatarImage } from '#ui/pictures/AvatarImage';
import { Picture } from '#ui/pictures/Picture';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { CompactIconButton } from '#ui/press/CompactIconButton';
import type { GroupModel } from './group';
import { ApplicationsDot } from './joining/ApplicationsDot';
import { inviteFriends } from './members/inviteFriends';

/** What can be done at once from a group's conversation; the rest is behind its name. */
export function GroupActions({ group }: { group: GroupModel }) {
  // Undefined as long as the group isn't loaded. The member buttons wait for it, while the button
  // to the group's page needs just the id and is there from the start.
  const info = group.info.value;
  const { groupId } = group;
  return (
    <>
      {info?.isInGroup && <MemberActions group={group} info={info} />}
      <CompactIconButton label={lookupMessage('more')} class="size-8" onPress={() => void openPage('group_info_page', { groupId })}>
        <Picture name="assets/my/ico_me_bar_options_up_blank.webp" class="size-6" />
      </CompactIconButton>
    </>
  );
}

/**
 * Takes info as a separate property, already tested by the caller, so that nothing in here has to
 * deal with a group that isn't loaded.
 */
function MemberActions({ group, info }: { group: GroupModel; info: GroupInfo }) {
  const { groupId } = group;
  // Being a manager isn't enough for the applications button: it also needs validationSetting to
  // be on. Inviting follows its own rule, mayInvite from the group model.
  const isManager = group.isManager.value;
  return (
    <>
      {info.isFamily && <CheckIn groupId={groupId} />}
      {isManager && info.validationSetting === ValidationSetting.SETTING_ON && (
        <CompactIconButton
          label={lookupMessage('chat_group_join_group_applications')}
          class="size-8"
          onPress={() => void openPage('group_applications_page', { groupId })}
        >
          <Picture name="assets/home/ic_24_discover_notification.webp" class="size-6" />
          <ApplicationsDot info={info} class="absolute inset-e-0.5 top-0.5" />
        </CompactIconButton>
      )}
      {group.mayInvite.value && (
        <CompactIconButton label={lookupMessage('group_invite_member')} class="size-8" onPress={() => void inviteFriends(groupId)}>
          <Picture name="assets/im/invitation.webp" class="size-6" />
        </CompactIconButton>
      )}
    </>
  );
}

/** Tells a family once a day that one is there. */
function createCheckIn(groupId: bigint) {
  // The person's rank among those who have checked in. 0 stands both for not yet checked in and
  // for not yet known, and everything below tests against it.
  const place = signal(0);
  // Starts as soon as the button is created and isn't waited for. It is silent because nobody has
  // pressed anything yet; a failure is logged and leaves place at 0, so a tap then tries the
  // check-in itself.
  unaryCall(Group.method.getCheckInState, { groupId }, { silent: true }).then(
    ({ checkInResult }) => {
      place.value = checkInResult?.rank ?? 0;
    },
    (error) => logWarn('group_im', 'whether the person has checked in is not known', error),
  );
  async function checkIn() {
    // With place at 3, a tap shows 3 and sends nothing. With 0 the check-in is sent first, and a
    // rank of 5 in its answer turns the button's picture and opens the dialog with 5. An error
    // here isn't caught but goes on to the button.
    if (!place.peek()) place.value = (await unaryCall(Group.method.familyCheckIn, { groupId })).checkInResult?.rank ?? 0;
    // An answer without a rank leaves place at 0, and then there is no dialog to show. place is
    // read again because the line before may have changed it.
    if (place.peek()) void showPlace(place.peek());
  }
  return { isDone: computed(() => place.value > 0), checkIn };
}

function CheckIn({ groupId }: { groupId: bigint }) {
  // One state for each button on screen. Creating it in the render itself would send
  // getCheckInState again with every render.
  const [{ isDone, checkIn }] = useState(() => createCheckIn(groupId));
  return (
    <CompactIconButton label={lookupMessage('group_family_check_in')} class="size-8" onPress={checkIn}>
      <Picture name={isDone.value ? 'assets/group/ic_group_signed.webp' : 'assets/group/ic_group_sign.webp'} class="size-6" />
    </CompactIconButton>
  );
}

/**
 * The place is passed as a plain number, so an open dialog keeps the number it was opened with.
 */
const showPlace = (place: number) =>
  showAppDialog(
    (dialog) => (
      <div class="mx-10 flex w-72 max-w-full flex-col items-center gap-4 rounded-sheet bg-surface p-6 text-center">
        <AvatarImage uid={currentUserId.value} size={80} />
        <h2 class="font-bold text-lg">{lookupMessage('group_family_check_in')}</h2>
        <p class="text-ink-quiet text-sm">
          {lookupMessage('group_family_rank')} <strong class="text-accent text-xl">{place}</strong>{' '}
          {lookupMessage('group_family_in_the_group')}
        </p>
        <CapsuleButton look="dark" wide onPress={() => dialog.close()}>
          {lookupMessage('ok')}
        </CapsuleButton>
      </div>
    ),
    { label: lookupMessage('group_family_check_in') },
  );
