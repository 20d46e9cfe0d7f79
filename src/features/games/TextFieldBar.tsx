/*
 * Draws the text field that a game asks for and passes what is typed and pressed back to it. All
 * its state lives in the field's signals, which the game's side changes.
 */
import { useSignalEffect } from '@preact/signals';
import { useRef } from 'preact/hooks';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import type { GameTextField } from './textField';

/** Where a game lets people write. */
export function TextFieldBar({ field }: { field: GameTextField }) {
  const input = useRef<HTMLTextAreaElement>(null);
  useSignalEffect(() => {
    // The sign carries the wish: above zero takes the focus, below zero gives it up, and zero
    // leaves it as it is.
    if (field.focus.value > 0) input.current?.focus();
    if (field.focus.value < 0) input.current?.blur();
  });
  if (!field.isShown.value) return null;
  return (
    <form
      class="flex shrink-0 items-center gap-3 bg-panel px-3 py-2"
      onSubmit={(event) => {
        // Otherwise the browser would submit the form itself and load the app anew.
        event.preventDefault();
        field.press();
      }}
    >
      <textarea
        ref={input}
        dir="auto"
        rows={field.isMultiline.value ? 3 : 1}
        value={field.text.value}
        placeholder={field.hint.value}
        maxLength={field.maxLength.value}
        inputMode={field.keyboard.value}
        enterkeyhint={field.key.value}
        autoComplete="off"
        class="min-h-10 min-w-0 flex-1 resize-none rounded-card-small bg-white/10 px-4 py-2 text-base text-white outline-none placeholder:text-white/50 focus:bg-white/15"
        onInput={({ currentTarget }) => field.write(currentTarget.value)}
        onKeyDown={(event) => {
          // Enter breaks the line in a multiline field, and during composition it only confirms
          // the characters being composed.
          if (event.key !== 'Enter' || field.isMultiline.peek() || event.isComposing) return;
          event.preventDefault();
          field.press();
        }}
      />
      {field.hasButton.value && (
        <CapsuleButton size="small" onPress={field.press}>
          {field.button.value}
        </CapsuleButton>
      )}
    </form>
  );
}
