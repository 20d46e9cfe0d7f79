import type { Signal } from '@preact/signals';
import type { RefObject } from 'preact';
import { useState } from 'preact/hooks';
import { subscribeEvent } from '#core/events';
import { mentionTag } from '#core/mentions';
import type { OpenPage } from '#core/pages';
import type { GroupModel } from '#features/groups/group';
import type { RichTextHandle } from '#ui/write/RichTextField';
import { useTypedSign } from '#ui/write/useTypedSign';
import { MentionRequest } from '../conversation/draft';
import { type Mentioned, pickMention } from './pickMention';

/** Puts people into the text who are to be called: who was held in the conversation, and in a group whom an "@" asks for. */
export function useMentions(
  text: Signal<string>,
  field: RefObject<RichTextHandle | null>,
  page: OpenPage,
  group: GroupModel | undefined,
): void {
  const insert = ({ uid, name }: Mentioned) => field.current?.insert(`${mentionTag(uid, name)} `);
  useState(() => subscribeEvent(MentionRequest, (person) => page.isOnTop.peek() && insert(person), page.scope));
  useTypedSign('@', text, () => {
    if (group && page.isOnTop.peek()) void ask(group);
  });
  async function ask(from: GroupModel) {
    const chosen = await pickMention(from);
    if (!chosen) return field.current?.focus();
    field.current?.deleteBack(); // the mention brings its own "@"
    insert(chosen);
  }
}
