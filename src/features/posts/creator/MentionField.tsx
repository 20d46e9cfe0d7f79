import type { ReadonlySignal, Signal } from '@preact/signals';
import type { RefObject } from 'preact';
import { useRef } from 'preact/hooks';
import { mentionTag, parseMentions } from '#core/mentions';
import { lookupMessage } from '#l10n';
import { showToast } from '#ui/overlay';
import { RichTextField, type RichTextHandle } from '#ui/write/RichTextField';
import { useTypedSign } from '#ui/write/useTypedSign';
import { pickContact } from './pickContact';

interface MentionFieldProps {
  value: Signal<string>;
  /** False while something lies over the field: a list of people that is open already, say */
  isOnTop: ReadonlySignal<boolean>;
  hint: string;
  maxLength: number;
  /** Enter sends; without this it makes a new line. */
  onEnter?: () => void;
  /** Lets other keys than a keyboard's write where the caret is. */
  handle?: RefObject<RichTextHandle | null>;
  class?: string;
}

/** A text in which an "@" asks for somebody whom the person follows. */
export function MentionField({ value, isOnTop, hint, maxLength, onEnter, handle, class: className = '' }: MentionFieldProps) {
  const own = useRef<RichTextHandle>(null);
  const field = handle ?? own;
  useTypedSign('@', value, async () => {
    if (!isOnTop.peek()) return;
    const contact = await pickContact();
    if (contact) field.current?.deleteBack(); // the mention brings its own "@"
    field.current?.insert(contact ? `${mentionTag(contact.uid, contact.nickname)} ` : '');
  });
  return (
    <RichTextField
      value={value}
      parse={parseMentions}
      label={hint}
      hint={hint}
      maxLength={maxLength}
      onLimit={() => showToast(lookupMessage('ugc_input_max_length_toast', { length: maxLength }))}
      onEnter={onEnter}
      handle={field}
      class={className}
    />
  );
}
