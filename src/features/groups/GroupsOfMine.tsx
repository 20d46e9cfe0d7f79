/*
 * Draws two lists of groups from the shared signals ownGroups and joinedGroups, which are filled
 * elsewhere. Both go through the same section component, which sets a title with the count above
 * either the rows or a text for an empty list. A tap on a row hands the whole group to
 * openGroupChat, and the button in the first section leads to the page for creating a group.
 */
import type { ComponentChildren } from 'preact';
import { openPage } from '#core/pages';
import { lookupMessage } from '#l10n';
import type { GroupInfo } from '#proto/group/group_info_pb';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { TapGuard } from '#ui/press/TapGuard';
import { GroupAvatar } from './GroupAvatar';
import { joinedGroups, ownGroups } from './groups';
import { openGroupChat } from './openGroupChat';

/** The person's own groups, and those that they have joined. */
export function GroupsOfMine() {
  // Reading the signals during render subscribes the component, so both titles and lists follow
  // when a group is added or left.
  const own = ownGroups.value;
  const joined = joinedGroups.value;
  return (
    <div class="flex flex-col gap-2 pb-6">
      <Section
        title={lookupMessage('contact_group_type_my_group', { Count: own.length })}
        groups={own}
        empty={lookupMessage('contact_created_group_empty_tip')}
      >
        <CapsuleButton size="small" look="dark" onPress={() => void openPage('create_group')}>
          {lookupMessage('group_create_btn')}
        </CapsuleButton>
      </Section>
      <Section
        title={lookupMessage('contact_group_type_joined_group', { count: joined.length })}
        groups={joined}
        empty={lookupMessage('contact_joined_group_empty_tip')}
      />
    </div>
  );
}

/**
 * What the two lists differ in; everything else about them is shared.
 */
interface SectionProps {
  title: string;
  groups: readonly GroupInfo[];
  /**
   * Already translated text, shown in place of the list when groups has no entries.
   */
  empty: string;
  /**
   * Stands at the end of the title line. Only the first list passes something here.
   */
  children?: ComponentChildren;
}

/**
 * The title line stays even when there are no groups, so the button in it can still be reached.
 * Rows are keyed by groupId, turned into a string because it is a bigint, which keeps each row
 * with its group when the order changes.
 */
function Section({ title, groups, empty, children }: SectionProps) {
  return (
    <section>
      <div class="flex min-h-12 items-center justify-between gap-3 px-4">
        <h2 class="font-semibold text-ink-quiet text-sm">{title}</h2>
        {children}
      </div>
      {groups.length ? (
        <ul>
          {groups.map((group) => (
            <li key={String(group.groupId)}>
              <GroupRow group={group} />
            </li>
          ))}
        </ul>
      ) : (
        <p class="px-4 py-8 text-center text-ink-quiet text-sm">{empty}</p>
      )}
    </section>
  );
}

/**
 * Name and introduction carry dir="auto", so each takes its writing direction from its own text.
 * On the second line the member count never shrinks, and a long introduction is cut off instead.
 */
function GroupRow({ group }: { group: GroupInfo }) {
  const { name, memberNumber, introduction } = group;
  return (
    <TapGuard class="flex w-full items-center gap-3.5 px-4 py-3 text-start active:bg-fill" onTap={() => void openGroupChat(group)}>
      <GroupAvatar group={group} size={48} class="rounded-card-small" />
      <span class="flex min-w-0 flex-1 flex-col gap-1">
        <span dir="auto" class="max-w-full self-start truncate font-semibold text-base">
          {name}
        </span>
        <span class="flex max-w-full items-center gap-2 text-ink-quiet text-xs">
          <span class="shrink-0">
            {lookupMessage('group_remove_member_members')} {memberNumber}
          </span>
          <span dir="auto" class="truncate">
            {introduction}
          </span>
        </span>
      </span>
    </TapGuard>
  );
}
