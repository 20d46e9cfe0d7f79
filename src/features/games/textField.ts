/*
 * Keeps the state of one text field in signals. A game's requests change them, and since their
 * values arrive as unknown, they are checked or replaced by defaults first. What the person writes
 * goes the other way, through write and press to tell. The end of the scope hides the field.
 */
import { batch, signal } from '@preact/signals';
import type { Scope } from '#core/scope';

const types = ['text', 'multiline', 'number', 'phone', 'datetime', 'emailAddress', 'url', 'none', 'webSearch'] as const;
/** What the keyboards of browsers know. */
const keyboards: { readonly [Type in (typeof types)[number]]?: 'numeric' | 'tel' | 'url' | 'none' | 'search' } = {
  number: 'numeric',
  phone: 'tel',
  url: 'url',
  none: 'none',
  webSearch: 'search',
};
const keys = ['done', 'go', 'search', 'send', 'next', 'previous'] as const;

const textOf = (value: unknown): string => (typeof value === 'string' ? value : '');
const LONGEST = 500;

/** A text field of the app, above the keyboard, for games that have none of their own. `tell` hands over what is written. */
export function createGameTextField(tell: (method: string, text: string) => void, scope: Scope) {
  const isShown = signal(false);
  const hasButton = signal(false);
  const button = signal('');
  const key = signal<(typeof keys)[number]>('done');
  const text = signal('');
  const hint = signal('');
  const maxLength = signal(LONGEST);
  const keyboard = signal<(typeof keyboards)[keyof typeof keyboards]>(undefined);
  const isMultiline = signal(false);
  /** Grows with each wish to write; below zero the keyboard is to close. */
  const focus = signal(0);
  scope.own(() => {
    isShown.value = false;
  });

  const set = (flag: typeof isShown, value: boolean) => () => {
    flag.value = value;
  };
  return {
    isShown,
    hasButton,
    button,
    key,
    text,
    hint,
    maxLength,
    keyboard,
    isMultiline,
    focus,
    // press reports the text stored here, so each edit must pass through write, or the game would
    // get an older text.
    write(written: string) {
      text.value = written;
      tell('onInputChange', written);
    },
    /** The button beside the field, or the keyboard's own */
    press: () => tell('onInputAction', text.peek()),
    requests: {
      showInputContainer: set(isShown, true),
      hideInputContainer: set(isShown, false),
      showInputActionButton: set(hasButton, true),
      hideInputActionButton: set(hasButton, false),
      setActionButtonText(caption: unknown) {
        button.value = textOf(caption);
        // Reads the caption stored just above, so the order matters. "Send" gives 'send', while
        // "OK" matches no key and gives 'done'.
        key.value = keys.find((one) => one === button.peek().toLowerCase()) ?? 'done';
      },
      // The size grows with each wish and the sign tells open from close, so a repeated wish is
      // still a new value for the signal: from 0, show gives 1, show 2, hide -3, show 4.
      showInputMethod() {
        focus.value = Math.abs(focus.peek()) + 1;
      },
      hideInputMethod() {
        focus.value = -Math.abs(focus.peek()) - 1;
      },
      setInputContent(content: unknown) {
        if (typeof content !== 'object' || content === null) return;
        const {
          defaultValue,
          maxLength: most,
          isMultiline: hasLines,
          inputType,
          hint: wanted,
        } = content as Readonly<Record<string, unknown>>;
        const type = types.find((one) => one === textOf(inputType).toLowerCase()) ?? 'text';
        batch(() => {
          text.value = textOf(defaultValue);
          hint.value = textOf(wanted);
          // A missing, fractional, zero or negative length leaves the earlier limit as it is. 24
          // is taken as 24, and 1000 is cut to 500.
          if (Number.isInteger(most) && Number(most) > 0) maxLength.value = Math.min(LONGEST, Number(most));
          keyboard.value = keyboards[type];
          isMultiline.value = hasLines === true;
        });
      },
    },
  };
}

export type GameTextField = ReturnType<typeof createGameTextField>;
