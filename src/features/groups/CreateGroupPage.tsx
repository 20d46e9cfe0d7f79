/*
 * Lets a person fill in a new group and creates it. createForm holds each choice in a signal, the
 * rows on the page read and set them, and the confirm button opens up once there is a name and at
 * least one category. On submit the picture is uploaded first, because the group is created with
 * the key that the upload returns. Then the page closes with the new group as its result and the
 * group's chat opens. When a step before that fails, the page stays with everything chosen, and
 * another try goes on from the upload already made.
 */
import { computed, signal } from '@preact/signals';
import { useState } from 'preact/hooks';
import { uploadFile } from '#core/files/upload';
import type { PageParameters, PageProps } from '#core/pages';
import { currentRoomId } from '#features/room';
import { comma, lookupMessage } from '#l10n';
import { GroupAttribute, GroupSourceType, ValidationSetting } from '#proto/group/enums_pb';
import type { AutoValidationSetting, GroupTag } from '#proto/group/group_info_pb';
import { SectionList, SettingRow, SwitchRow } from '#ui/lists/rows';
import { ThemedTopBar } from '#ui/pages/ThemedTopBar';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { RequiredMark, TextField } from '#ui/write/TextField';
import { AutoApprovalRow } from './approval/AutoApprovalRow';
import { fitsTopics } from './approval/conditions';
import { noteNewPicture } from './GroupAvatar';
import { createGroup } from './groups';
import {
  attributeText,
  chooseAttribute,
  chooseGroupLocation,
  type GroupPlace,
  LONGEST_NAME,
  openGroupCategoryDialog,
  openGroupLabelDialog,
  placeText,
  tagText,
} from './info/settings';
import { openGroupChat } from './openGroupChat';
import { PictureChoice } from './PictureChoice';

/** What the person has chosen for their new group so far. */
function createForm({ source, sourceId: about }: PageParameters<'create_group'>) {
  const picture = signal<File | undefined>(undefined);
  const name = signal('');
  const categories = signal<readonly GroupTag[]>([]);
  const labels = signal<readonly string[]>([]);
  // The empty object means no location; placeId and placeMark are then sent as undefined.
  const place = signal<GroupPlace>({});
  const attribute = signal(GroupAttribute.PUBLIC);
  const isVerified = signal(false);
  const autoApproval = signal<AutoValidationSetting | undefined>(undefined);

  // The last picture handed to the upload, with the promise of its key. It belongs to this form,
  // so it lasts as long as the page.
  let sent: { picture: File; avatarKey: Promise<string> } | undefined;
  /** Another try sends the same picture no second time, also while it is on its way, and so is the same request. */
  async function sendPicture(): Promise<string> {
    const file = picture.peek();
    // A picture is optional. The empty key is sent with the group, and submit then has nothing to
    // note for it.
    if (!file) return '';
    // The promise is kept and not the finished key, so a second submit during the upload waits for
    // the same one. Files are compared by identity: choosing another File starts a new upload,
    // even if its content is the same.
    if (sent?.picture !== file) sent = { picture: file, avatarKey: uploadFile(file).then(({ objectKey }) => objectKey) };
    try {
      return await sent.avatarKey;
    } catch (error) {
      // A failed upload is forgotten so that the next try sends the picture again; otherwise each
      // try would get the same rejected promise. The test is needed because another picture may
      // have been sent during the wait, and that newer upload must be kept.
      if (sent?.picture === file) sent = undefined;
      throw error;
    }
  }

  return {
    picture,
    name,
    categories,
    labels,
    place,
    attribute,
    isVerified,
    autoApproval,
    isComplete: computed(() => Boolean(name.value.trim() && categories.value.length)),
    async submit() {
      const avatarKey = await sendPicture();
      // Where the group comes from is settled in this order. With a sourceId of 30n in the
      // parameters, 30n and the given source are sent. Without one, a person who is in room 12n
      // sends 12n with SOURCE_CHANNEL. With neither, SOURCE_NORMAL is sent. The room is read at
      // the time of the submit, after the upload, and not when the page opens.
      const sourceId = about || currentRoomId.peek();
      const group = await createGroup({
        name: name.value.trim(),
        avatarKey,
        source: about ? source : sourceId ? GroupSourceType.SOURCE_CHANNEL : GroupSourceType.SOURCE_NORMAL,
        sourceId,
        attribute: attribute.value,
        validationSetting: isVerified.value ? ValidationSetting.SETTING_ON : ValidationSetting.SETTING_OFF,
        groupTagIds: categories.value.map(({ tagId }) => tagId),
        groupLabels: labels.value.map((text) => ({ text })),
        placeId: place.value.placeId,
        placeMark: place.value.placeMark,
        autoValidationSetting: autoApproval.value,
      });
      // Needs the groupId, so it can't come before the group is created. GroupAvatar uses the
      // noted key while the service still answers with its placeholder picture.
      if (avatarKey) noteNewPicture(group.groupId, avatarKey);
      return group;
    },
  };
}

/**
 * Joins a dialog to the signal it fills. The dialog is already open when this is called; the
 * signal is set after it has answered.
 */
const chooseInto = async <T,>(target: { value: T }, choice: Promise<T | undefined>) => {
  const chosen = await choice;
  // Only undefined means that nothing was chosen. An empty list is a choice too, so somebody can
  // take away the labels they had picked.
  if (chosen !== undefined) target.value = chosen;
};

export default function CreateGroupPage({ parameters, page }: PageProps<'create_group'>) {
  // The parameters are read once, and the choices live in the form's signals, so that a render
  // loses none of them.
  const [form] = useState(() => createForm(parameters));
  const { name, categories, labels, place, attribute, isVerified, autoApproval } = form;
  const isPublic = attribute.value === GroupAttribute.PUBLIC;

  // Both steps after the first need the finished group. If form.submit rejects, neither the
  // closing nor the chat happens, and the error goes on to the button that called this.
  async function submit() {
    const group = await form.submit();
    page.close(group);
    void openGroupChat(group);
  }

  return (
    <div class="flex size-full flex-col bg-fill">
      <ThemedTopBar title={lookupMessage('chat_group_create_group_title')} />
      <div class="flex min-h-0 flex-1 flex-col gap-4 overflow-y-auto px-4 py-4">
        <p class="text-balance text-center text-ink-quiet text-xs">{lookupMessage('chat_group_create_group_desc')}</p>
        <PictureChoice picture={form.picture} />
        <TextField
          value={name}
          label={lookupMessage('group_create_dialog_name')}
          showLabel
          required
          hint={lookupMessage('chat_group_create_group_hint')}
          maxLength={LONGEST_NAME}
          counter
          class="rounded-card bg-surface p-4"
        />
        <SectionList class="shrink-0 overflow-hidden rounded-card">
          <SettingRow
            title={
              <>
                {lookupMessage('group_tag')}
                <RequiredMark />
              </>
            }
            value={categories.value.map(tagText).join(comma()) || lookupMessage('create_group_choose_group_tag')}
            onTap={async () => {
              await chooseInto(categories, openGroupCategoryDialog(categories.value));
              // Automatic approval may rest on the topics of the group. After the categories have
              // changed, a setting that no longer fits them is dropped. This has to follow the
              // await, as the new categories aren't in the signal before it.
              if (!fitsTopics(autoApproval.value, categories.value)) autoApproval.value = undefined;
            }}
          />
          <SettingRow
            title={lookupMessage('group_info_label')}
            value={labels.value.join(comma()) || lookupMessage('group_info_no_group_tag')}
            onTap={() => chooseInto(labels, openGroupLabelDialog(labels.value))}
          />
          <SettingRow
            title={lookupMessage('group_location')}
            value={placeText(place.value) || lookupMessage('group_info_no_location')}
            onTap={() => chooseInto(place, chooseGroupLocation(place.value))}
          />
          <SettingRow
            title={
              <>
                {lookupMessage('group_create_dialog_public_mode')}
                <RequiredMark />
              </>
            }
            caption={lookupMessage(
              isPublic
                ? 'chat_group_create_group_privacy_section_public_description'
                : 'chat_group_create_group_privacy_section_private_description',
            )}
            value={attributeText(attribute.value)}
            onTap={() => chooseInto(attribute, chooseAttribute(attribute.value))}
          />
          <SwitchRow
            title={lookupMessage('chat_group_validation')}
            checked={isVerified.value}
            onChange={(isOn) => {
              isVerified.value = isOn;
            }}
          />
          <AutoApprovalRow
            group={{ groupTags: [...categories.value], ...place.value }}
            setting={autoApproval.value}
            disabled={!isVerified.value}
            onChange={(setting) => {
              autoApproval.value = setting;
            }}
          />
        </SectionList>
        <CapsuleButton look="dark" wide class="shrink-0" disabled={!form.isComplete.value} onPress={submit}>
          {lookupMessage('confirm')}
        </CapsuleButton>
      </div>
    </div>
  );
}
