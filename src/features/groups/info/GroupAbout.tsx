/*
 * Shows a group's announcement, media, categories, labels and location, and lets managers change
 * all but the media from the same place. What is displayed comes from the info, while changes go
 * out through the group model. A tap on an editable row opens a chooser and sends its result
 * behind a loading indicator. The announcement and the media appear for members only; the three
 * rows below appear for everybody who gets this section.
 */
import { openPage } from '#core/pages';
import { comma, lookupMessage } from '#l10n';
import { SectionList, SettingRow } from '#ui/lists/rows';
import { runWithLoading } from '#ui/overlay';
import { Picture } from '#ui/pictures/Picture';
import { TapGuard } from '#ui/press/TapGuard';
import { editAnnouncement } from './editAnnouncement';
import { GroupCard, type GroupCardProps } from './GroupCard';
import { chooseGroupLocation, openGroupCategoryDialog, openGroupLabelDialog, placeText, tagText } from './settings';

const Media = ({ groupId }: { groupId: bigint }) => (
  <GroupCard title={lookupMessage('tag_group_media')}>
    <TapGuard class="flex w-full p-4" onTap={() => void openPage('chat_group_media_record', { groupId, index: 0 })}>
      <span class="flex min-w-14 flex-col items-center gap-1 text-2xs text-ink-quiet">
        <Picture name="assets/im/ic_im_group_info_media_picture.webp" class="size-8" />
        {lookupMessage('word_photo')}
      </span>
    </TapGuard>
  </GroupCard>
);

/** What a group says about itself. Who looks after it changes it here. */
export function GroupAbout({ group, info }: GroupCardProps) {
  // Reading the signal while rendering subscribes the component, so the rows gain or lose their
  // tap action when the person's role changes.
  const mayEdit = group.isManager.value;
  // Only the first announcement is shown. With an empty list this is undefined, and the
  // placeholder text stands in, as it does for an announcement whose text is ''.
  const [announcement] = info.announcements;
  // Plain texts serve twice: joined as the row's value, and handed to the label dialog as what is
  // set now.
  const labels = info.groupLabels.map(({ text }) => text);
  /** What a tap does for who may edit: they choose, and their choice is sent. */
  const editing = <T,>(choose: () => Promise<T | undefined>, send: (choice: T) => Promise<unknown>) =>
    mayEdit
      ? async () => {
          // Undefined means that nothing was chosen, so nothing is sent. The test is against
          // undefined and not for truthiness, so that an empty choice such as [] still goes out.
          // The setters for labels and place are passed on without their object, so they have to
          // work without `this`.
          const choice = await choose();
          if (choice !== undefined) await runWithLoading(() => send(choice));
        }
      : undefined;
  return (
    <>
      {info.isInGroup && (
        <>
          <GroupCard title={lookupMessage('chat_group_announcement')}>
            <TapGuard disabled={!mayEdit} class="w-full p-4 text-start text-sm disabled:opacity-100" onTap={() => editAnnouncement(group)}>
              <span dir="auto" class="whitespace-pre-wrap">
                {announcement?.text || <span class="text-ink-quiet">{lookupMessage('chat_group_empty_announcement')}</span>}
              </span>
            </TapGuard>
          </GroupCard>
          <Media groupId={group.groupId} />
        </>
      )}
      <SectionList class="shrink-0 overflow-hidden rounded-card">
        <SettingRow
          title={lookupMessage('group_tag')}
          value={info.groupTags.map(tagText).join(comma())}
          onTap={editing(
            () => openGroupCategoryDialog(info.groupTags),
            (tags) => group.update({ groupTagIds: tags.map(({ tagId }) => tagId) }),
          )}
        />
        <SettingRow
          title={lookupMessage('group_info_label')}
          value={labels.join(comma()) || lookupMessage('group_info_no_group_tag')}
          onTap={editing(() => openGroupLabelDialog(labels), group.setLabels)}
        />
        <SettingRow
          title={lookupMessage('group_info_group_location')}
          value={placeText(info) || lookupMessage('group_info_no_location')}
          onTap={editing(() => chooseGroupLocation(info), group.setPlace)}
        />
      </SectionList>
    </>
  );
}
