/*
 * Edits a group's picture, name and introduction as a draft held in three signals, which reaches
 * the group only on saving. The group model comes in through the page parameters, so the update
 * runs on the very object the opening page holds. Saving uploads a chosen picture first, because
 * the update carries the key that the upload returns, then sends a single update and closes the
 * page.
 */
import { signal } from '@preact/signals';
import { useState } from 'preact/hooks';
import { uploadFile } from '#core/files/upload';
import type { PageProps } from '#core/pages';
import { lookupMessage } from '#l10n';
import { ThemedTopBar, TopBarAction } from '#ui/pages/ThemedTopBar';
import { TextField } from '#ui/write/TextField';
import { GroupAvatar, largeGroupPicture, noteNewPicture } from '../GroupAvatar';
import type { GroupModel } from '../group';
import { PictureChoice } from '../PictureChoice';
import { LONGEST_NAME } from './settings';

const LONGEST_INTRODUCTION = 60;

/** Changes a group's picture, name and introduction together. */
export default function EditGroupPage({ parameters, page }: PageProps<'update_group_info_page'>) {
  const group = parameters.chatGroupInfoModel as GroupModel;
  // The group must be loaded before this page opens: the assertion checks nothing at run time, and
  // reading the name of a missing info would throw in the first render.
  const info = group.info.value!;
  // The info as it stood when the page opened. useState ignores its argument after the first
  // render, so a later change of the group's info does not move the baseline that save compares
  // with.
  const [before] = useState(info);
  const [picture] = useState(() => signal<File | undefined>(undefined));
  const [name] = useState(() => signal(before.name));
  const [introduction] = useState(() => signal(before.introduction));

  async function save() {
    // The key stays '' when no picture was chosen. A failed upload throws here, so nothing is sent
    // and the page stays open with the draft.
    const avatarKey = picture.value ? (await uploadFile(picture.value)).objectKey : '';
    if (avatarKey) noteNewPicture(group.groupId, avatarKey);
    // Only what the person has changed: somebody else may have changed the rest meanwhile.
    const [newName, newIntroduction] = [name.value.trim(), introduction.value];
    // With "Tea" before, typing "Tea " trims back to "Tea" and the name is left out. The
    // introduction is not trimmed, so one added space there counts as a change.
    await group.update({
      avatarKey,
      ...(newName !== before.name && { name: newName }),
      ...(newIntroduction !== before.introduction && { introduction: newIntroduction }),
    });
    page.close();
  }

  return (
    <div class="flex size-full flex-col bg-surface">
      <ThemedTopBar
        title={lookupMessage('group_info')}
        actions={
          <TopBarAction disabled={!name.value.trim()} onPress={save}>
            {lookupMessage('my_save')}
          </TopBarAction>
        }
      />
      <div class="flex min-h-0 flex-1 flex-col gap-6 overflow-y-auto p-4">
        <PictureChoice picture={picture} large={largeGroupPicture(info)} mayChange={group.isOwner.value}>
          <GroupAvatar group={info} size={80} class="rounded-card" />
        </PictureChoice>
        <TextField
          value={name}
          label={lookupMessage('update_group_info_page_group_name')}
          showLabel
          hint={lookupMessage('chat_group_create_group_hint')}
          maxLength={LONGEST_NAME}
          counter
        />
        <TextField
          value={introduction}
          label={lookupMessage('update_group_info_page_group_introduce')}
          showLabel
          hint={lookupMessage('edit_group_description_hint')}
          lines={3}
          maxLength={LONGEST_INTRODUCTION}
          counter
        />
      </div>
    </div>
  );
}
