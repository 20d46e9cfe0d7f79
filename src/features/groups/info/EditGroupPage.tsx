import { signal } from '@preact/signals';
import { useState } from 'preact/hooks';
import { uploadFile } from '#core/files/upload';
import type { PageProps } from '#core/pages';
import { lookupMessage } from '#l10n';
import { showRequestError } from '#ui/overlay';
import { ThemedTopBar, TopBarAction } from '#ui/pages/ThemedTopBar';
import { TextField } from '#ui/write/TextField';
import { GroupAvatar, largeGroupPicture, noteNewPicture } from '../GroupAvatar';
import type { GroupModel } from '../group';
import { PictureChoice } from '../PictureChoice';

const NAME_LENGTH = 24;
const INTRODUCTION_LENGTH = 60;

/** Changes a group's picture, name and introduction together. */
export default function EditGroupPage({ parameters, page }: PageProps<'update_group_info_page'>) {
  const group = parameters.chatGroupInfoModel as GroupModel;
  const info = group.info.value!;
  const [picture] = useState(() => signal<File | undefined>(undefined));
  const [name] = useState(() => signal(info.name));
  const [introduction] = useState(() => signal(info.introduction));

  async function save() {
    try {
      const avatarKey = picture.value ? (await uploadFile(picture.value)).objectKey : '';
      if (avatarKey) noteNewPicture(group.groupId, avatarKey);
      const newName = name.value.trim();
      await group.update({ avatarKey, name: newName === info.name ? '' : newName, introduction: introduction.value });
      page.close();
    } catch (error) {
      showRequestError(error);
    }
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
          maxLength={NAME_LENGTH}
          counter
        />
        <TextField
          value={introduction}
          label={lookupMessage('update_group_info_page_group_introduce')}
          showLabel
          hint={lookupMessage('edit_group_description_hint')}
          lines={3}
          maxLength={INTRODUCTION_LENGTH}
          counter
        />
      </div>
    </div>
  );
}
