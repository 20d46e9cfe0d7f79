/*
 * Shows a group with its members, its announcement and its settings, and lets those who may change
 * them do so. One group model is made for the page and passed to each section together with its
 * loaded info. A change goes to the service through the model, or through a direct call followed
 * by a refresh, and the sections then draw what the model holds; they keep no copies of their own,
 * so a switch stays where it was when its change fails. Which sections and rows can be seen or
 * tapped depends on whether the person is in the group and manages it.
 */
import type { ComponentChildren } from 'preact';
import { useEffect, useState } from 'preact/hooks';
import { openPage, type PageProps } from '#core/pages';
import { unaryCall } from '#core/rpc';
import { lookupMessage } from '#l10n';
import { type GroupAttribute, GroupNotificationSetting, MuteStatus, ValidationSetting } from '#proto/group/enums_pb';
import type { GroupInfo } from '#proto/group/group_info_pb';
import { Group } from '#proto/group/group_pb';
import { runWithLoading, showLocalizedToast, showRequestError, showTwoButtonDialog } from '#ui/overlay';
import { AvatarImage } from '#ui/pictures/AvatarImage';
import { Picture } from '#ui/pictures/Picture';
import { SectionList, SettingRow, SwitchRow } from '#ui/rows';
import { LoadingView, NetworkErrorView } from '#ui/StatePlaceholder';
import { TapGuard } from '#ui/TapGuard';
import { ThemedTopBar } from '#ui/ThemedTopBar';
import { AutoApprovalRow } from './approval/AutoApprovalRow';
import { editAnnouncement } from './editAnnouncement';
import { GroupAvatar } from './GroupAvatar';
import { createGroupModel, type GroupModel } from './group';
import { setNotification } from './groups';
import { Membership } from './Membership';
import { attributeText, chooseAttribute, chooseGroupLocation, openGroupCategoryDialog, openGroupLabelDialog, tagText } from './settings';

/** As many as fit in one line of the widest column */
const FACES = 9;

/** Runs a change of the group, and says why when it fails. */
const change = (action: () => Promise<unknown>) => () => runWithLoading(action).catch(showRequestError);

/** What a group is, who is in it, and how it is looked after. */
export default function GroupInfoPage({ parameters, scope, page }: PageProps<'group_info_page'>) {
  // Made once and bound to the page's scope. A missing groupId becomes 0n.
  const [group] = useState(() => createGroupModel(parameters.groupId ?? 0n, scope));
  // Kept in state so that the first load and the retry button share one function. It returns
  // nothing, as useEffect would take a returned value for its clean-up. The error is dropped
  // because the page shows a failure from the state of the members.
  const [load] = useState(() => () => void group.refresh().catch(() => {}));
  useEffect(load, []);
  // Loaded info goes before everything else: the error view appears when there is no info and the
  // members have failed. Once there is something to show, a failed member list doesn't replace the
  // page.
  const info = group.info.value;
  return (
    <div class="flex size-full flex-col bg-fill [--top-bar-ground:transparent]">
      <ThemedTopBar title={lookupMessage('group_info')} />
      {info ? (
        <div class="flex min-h-0 flex-1 flex-col gap-4 overflow-y-auto px-4 pb-6">
          <HeaderCard group={group} info={info} />
          <Members group={group} info={info} />
          <About group={group} info={info} />
          {info.isInGroup && group.isManager.value && <Joining group={group} info={info} />}
          {info.isInGroup && <Settings group={group} info={info} />}
          <Membership group={group} info={info} leave={() => page.close()} />
        </div>
      ) : group.members.state.value === 'failed' ? (
        <NetworkErrorView onRetry={load} />
      ) : (
        <LoadingView />
      )}
    </div>
  );
}

/**
 * The info stands beside the group, although the group holds it too, because the page has already
 * tested that it is there. Sections can read it without asking again.
 */
interface SectionProps {
  group: GroupModel;
  info: GroupInfo;
}

const Card = ({ title, children }: { title: ComponentChildren; children: ComponentChildren }) => (
  <section class="flex flex-col gap-2">
    <h2 class="flex items-center gap-2 font-semibold text-sm">{title}</h2>
    <div class="overflow-hidden rounded-card bg-surface">{children}</div>
  </section>
);

/**
 * The arrow for editing stretches its tap area over the card with a ::before layer. The button
 * that copies the id is lifted above that layer with z-10; without it, a tap on the id would open
 * the edit page.
 */
function HeaderCard({ group, info }: SectionProps) {
  // The edit page is given the group model itself and not its id, so both pages work on the same
  // signals.
  const mayEdit = group.isManager.value;
  async function copyId() {
    // Waits for the clipboard, so that the toast doesn't speak of a copy that hasn't been made.
    await navigator.clipboard.writeText(info.groupDisplayId);
    showLocalizedToast('channel_msg_clip_toast');
  }
  return (
    <section class="relative flex flex-col gap-3 rounded-card bg-surface p-4">
      <div class="flex items-center gap-2">
        <GroupAvatar group={info} size={48} />
        <div class="flex min-w-0 flex-1 flex-col items-start gap-1">
          <p dir="auto" class="max-w-full truncate font-bold text-base">
            {info.name}
          </p>
          {info.groupDisplayId && (
            <button
              type="button"
              class="pressable touch-target relative z-10 flex items-center gap-1.5 text-xs"
              onClick={() => void copyId()}
            >
              <span class="text-ink-quiet">{lookupMessage('group_id_prefix', { content: info.groupDisplayId })}</span>
              <Picture name="assets/group/ic_16_copy.webp" class="size-4 text-ink-quiet" />
            </button>
          )}
        </div>
        {mayEdit && (
          <TapGuard
            label={lookupMessage('group_info')}
            class="before:absolute before:inset-0"
            onTap={() => void openPage('update_group_info_page', { chatGroupInfoModel: group })}
          >
            <Picture name="assets/group/ic_arrow_gray_normal_bright.webp" class="size-4 text-ink-faint" />
          </TapGuard>
        )}
      </div>
      <p dir="auto" class="line-clamp-3 border-divider border-t pt-3 text-sm">
        {info.introduction || <span class="text-ink-quiet">{lookupMessage('chat_group_empty_introduction')}</span>}
      </p>
    </section>
  );
}

/** "● 12/40 | Toplimit: 500" */
export function MemberCounts({ group, info }: SectionProps) {
  // The number online comes from its own signal in the model, the other two from info, so the
  // first can change while the others stay.
  return (
    <span class="flex items-center gap-1 font-normal text-ink-quiet text-xs">
      <span class="size-1 rounded-full bg-accent" />
      <span>
        <span class="text-accent">{group.online.value}</span>/{info.memberNumber}
      </span>
      <span class="opacity-30">|</span>
      <span>
        {lookupMessage('group_member_top_limit')} {info.maxMemberNum}
      </span>
    </span>
  );
}

function Members({ group, info }: SectionProps) {
  // Takes at most nine from the start of the loaded members: 40 give nine faces and 4 give four.
  // The row is one face high and hides what runs over, so on a narrow screen the faces that wrap
  // to a second line aren't seen. A member without userInfo gets uid 0n.
  const uids = group.members.items.value.slice(0, FACES).map(({ userInfo }) => userInfo?.uid ?? 0n);
  return (
    <Card
      title={
        <>
          {lookupMessage('group_members')} <MemberCounts group={group} info={info} />
        </>
      }
    >
      <TapGuard
        label={lookupMessage('group_members')}
        class="flex min-h-18 w-full items-center gap-2 p-4"
        onTap={() => void openPage('group_member_page', { groupId: group.groupId })}
      >
        <span class="flex h-10 flex-1 flex-wrap gap-2 overflow-hidden">
          {uids.map((uid) => (
            <AvatarImage key={String(uid)} uid={uid} size={40} />
          ))}
        </span>
        <Picture name="assets/group/ic_arrow_gray_normal_bright.webp" class="size-4 shrink-0 text-ink-faint" />
      </TapGuard>
    </Card>
  );
}

const Media = ({ groupId }: { groupId: bigint }) => (
  <Card title={lookupMessage('tag_group_media')}>
    <TapGuard class="flex w-full p-4" onTap={() => void openPage('chat_group_media_record', { groupId, index: 0 })}>
      <span class="flex min-w-14 flex-col items-center gap-1 text-2xs text-ink-quiet">
        <Picture name="assets/im/ic_im_group_info_media_picture.webp" class="size-8" />
        {lookupMessage('word_photo')}
      </span>
    </TapGuard>
  </Card>
);

function About({ group, info }: SectionProps) {
  // This section is shown to people outside the group as well, so the role is tested together with
  // the membership. Everything that can be edited in here hangs on this one value.
  const mayEdit = group.isManager.value && info.isInGroup;
  // Takes the first announcement. An empty list gives undefined, and the hint for an empty
  // announcement is shown instead.
  const [announcement] = info.announcements;
  const labels = info.groupLabels.map(({ text }) => text);
  // Builds the tap action of a row from two steps: choose opens a dialog, send takes its result to
  // the service. Without the right to edit it returns undefined, so the row gets no action at all.
  // The type T ties the two together, so send receives just what the dialog gives.
  const update = <T,>(choose: () => Promise<T | undefined>, send: (choice: T) => Promise<unknown>) =>
    mayEdit
      ? async () => {
          try {
            const choice = await choose();
            // Undefined means that the dialog was left without a choice, and nothing is sent. An
            // empty list is sent and clears the value: for the place, [] leaves place undefined
            // and sends placeId 0n. The loading cover begins here and not around choose, where it
            // would lie over the open dialog.
            if (choice !== undefined) await runWithLoading(() => send(choice));
          } catch (error) {
            showRequestError(error);
          }
        }
      : undefined;
  // Categories go through group.update. Labels and place are sent with service methods of their
  // own, so each is followed by group.refresh to bring the new value into info. The refresh is
  // part of the same promise, and the loading cover stays until it is done.
  const { groupId } = group;
  return (
    <>
      <Card title={lookupMessage('chat_group_announcement')}>
        <TapGuard disabled={!mayEdit} class="w-full p-4 text-start text-sm disabled:opacity-100" onTap={() => editAnnouncement(group)}>
          <span dir="auto" class="whitespace-pre-wrap">
            {announcement?.text || <span class="text-ink-quiet">{lookupMessage('chat_group_empty_announcement')}</span>}
          </span>
        </TapGuard>
      </Card>
      {info.isInGroup && <Media groupId={groupId} />}
      <SectionList class="shrink-0 overflow-hidden rounded-card">
        <SettingRow
          title={lookupMessage('group_tag')}
          value={info.groupTags.map(tagText).join(', ')}
          onTap={update(
            () => openGroupCategoryDialog(info.groupTags),
            (tags) => group.update({ groupTagIds: tags.map(({ tagId }) => tagId) }),
          )}
        />
        <SettingRow
          title={lookupMessage('group_info_label')}
          value={labels.join(', ') || lookupMessage('group_info_no_group_tag')}
          onTap={update(
            () => openGroupLabelDialog(labels),
            (texts) => unaryCall(Group.method.updateGroupLabels, { groupId, labels: texts.map((text) => ({ text })) }).then(group.refresh),
          )}
        />
        <SettingRow
          title={lookupMessage('group_info_group_location')}
          value={info.placeMark?.cityName || info.placeName || lookupMessage('group_info_no_location')}
          onTap={update(
            () => chooseGroupLocation(info.placeId),
            ([place]) => unaryCall(Group.method.updateGroupPlaceMark, { groupId, placeId: place?.placeId ?? 0n }).then(group.refresh),
          )}
        />
      </SectionList>
    </>
  );
}

function Joining({ group, info }: SectionProps) {
  // The switch, the automatic approval and the row of applications all follow this value. With
  // validation off, the approval row is disabled and the applications row is gone.
  const isOn = info.validationSetting === ValidationSetting.SETTING_ON;
  // change gives back a function, and the last pair of brackets runs it at once. An error is shown
  // inside it and isn't thrown on to toggle.
  const set = (validationSetting: ValidationSetting) => change(() => group.update({ validationSetting }))();
  async function toggle(next: boolean) {
    // Turning validation off is sent straight away; turning it on asks first.
    if (!next) return set(ValidationSetting.SETTING_OFF);
    const isSure = await showTwoButtonDialog({
      message: lookupMessage('chat_group_open_validation_desc'),
      confirmLabel: lookupMessage('confirm'),
    });
    // Saying no sends nothing. The switch then still shows the setting from info, because checked
    // is taken from there and not from the tap.
    if (isSure) await set(ValidationSetting.SETTING_ON);
  }
  return (
    <Card title={lookupMessage('group_joining_setting')}>
      <SwitchRow title={lookupMessage('chat_group_validation')} checked={isOn} onChange={toggle} />
      <AutoApprovalRow
        group={info}
        setting={info.autoValidationSetting}
        disabled={!isOn}
        onChange={(autoValidationSetting) => change(() => group.update({ autoValidationSetting }))()}
      />
      {isOn && (
        <SettingRow
          title={lookupMessage('chat_group_join_group_applications')}
          dot={info.unreadApplicationCount > 0}
          onTap={async () => {
            // The refresh waits for the applications page, since answers given there change
            // unreadApplicationCount and with it the dot on this row.
            await openPage('group_applications_page', { groupId: group.groupId });
            await group.refresh();
          }}
        />
      )}
    </Card>
  );
}

function Settings({ group, info }: SectionProps) {
  // The switch is the reverse of what the service stores: it is on when notifications are off.
  // That is why onChange passes !next, so that turning the switch on calls setNotification with
  // false.
  const isQuiet = info.notificationSetting === GroupNotificationSetting.NOTIFICATION_OFF;
  // Silence for the whole group, unlike the switch above it, is offered to managers only.
  const isMuted = info.muteStatus === MuteStatus.GROUP_BANNING;
  return (
    <Card title={lookupMessage('chat_group_setting')}>
      <SwitchRow
        title={lookupMessage('chat_group_mute_notifications')}
        checked={isQuiet}
        onChange={(next) => change(() => setNotification(info, !next))()}
      />
      {group.isManager.value && (
        <>
          <SwitchRow
            title={lookupMessage('chat_group_total_silence')}
            checked={isMuted}
            onChange={(next) =>
              change(async () => {
                // The toast comes after the service has agreed. If muteAll fails, the rest is
                // skipped and change shows the error in its place.
                await group.muteAll(next);
                showLocalizedToast(next ? 'chat_group_banning' : 'chat_group_unbanning');
              })()
            }
          />
          <SettingRow
            title={lookupMessage('chat_group_privacy_setting')}
            value={attributeText(info.attribute)}
            onTap={async () => {
              // The dialog is opened outside change, so the loading cover doesn't appear until
              // there is a choice to send.
              const attribute: GroupAttribute | undefined = await chooseAttribute();
              // Leaving the dialog without a choice gives undefined, and the group stays as it is.
              if (attribute) await change(() => group.update({ attribute }))();
            }}
          />
        </>
      )}
    </Card>
  );
}
