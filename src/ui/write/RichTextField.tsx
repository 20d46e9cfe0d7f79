import { type Signal, useSignalEffect } from '@preact/signals';
import type { Ref } from 'preact';
import { useImperativeHandle, useLayoutEffect, useRef } from 'preact/hooks';

/** A piece of the text: plain, or written in another way than it is shown, like the mention of a person. */
export type TextPiece = string | { source: string; shown: string };

export interface RichTextHandle {
  /** Puts text, or what stands for a piece, where the caret is or was last. `beside` a keyboard of one's own, none comes up. */
  insert(source: string, where?: 'beside'): void;
  /** Deletes the letter or the piece before the caret, for a keyboard of one's own. */
  deleteBack(): void;
  focus(): void;
}

interface RichTextFieldProps {
  /** The text as it is written, with the source of its special pieces */
  value: Signal<string>;
  /** Finds the special pieces. Each behaves as one letter: the caret never stands in it, and it is deleted whole. */
  parse: (text: string) => readonly TextPiece[];
  label: string;
  hint?: string;
  /** How many letters may be entered, as they are shown */
  maxLength?: number;
  /** Somebody tried to enter more. */
  onLimit?: () => void;
  /** Enter sends; with Shift it makes a new line. */
  onEnter?: () => void;
  handle?: Ref<RichTextHandle>;
  class?: string;
}

export function RichTextField(props: RichTextFieldProps) {
  const { value, parse, label, hint, maxLength = Number.POSITIVE_INFINITY, onLimit, onEnter, handle, class: className = '' } = props;
  const field = useRef<HTMLDivElement>(null);
  /** Where the caret was last, also after a list of people took the focus away */
  const caret = useRef<Range | undefined>(undefined);
  /** What the field shows; a value that differs came from elsewhere. */
  const shown = useRef<string | undefined>(undefined);
  const beforeWord = useRef('');

  function draw(text: string) {
    field.current!.replaceChildren(...parse(text).map(nodeOf));
    shown.current = text;
    caret.current = undefined;
  }
  useSignalEffect(() => {
    if (value.value !== shown.current) draw(value.value);
  });

  function remember() {
    const selection = document.getSelection();
    if (selection?.rangeCount && field.current!.contains(selection.anchorNode)) caret.current = selection.getRangeAt(0).cloneRange();
  }
  useLayoutEffect(() => {
    document.addEventListener('selectionchange', remember);
    return () => document.removeEventListener('selectionchange', remember);
  }, []);

  function read() {
    const text = withoutFiller(sourceOf(field.current!), field.current!.lastChild);
    shown.current = text;
    value.value = text;
  }

  /** Gives the focus back with the caret where it was, else at the end. */
  function focus(): Selection {
    const element = field.current!;
    if (value.peek() !== shown.current) draw(value.peek()); // it may have been changed just now
    element.focus();
    const selection = document.getSelection()!;
    if (caret.current) {
      selection.removeAllRanges();
      selection.addRange(caret.current);
    } else {
      selection.selectAllChildren(element);
      selection.collapseToEnd();
    }
    return selection;
  }

  /** How many letters can come in place of what is selected */
  function room(): number {
    const replaced = document.getSelection()?.toString() ?? '';
    return Math.max(0, maxLength - field.current!.textContent.length + replaced.length);
  }

  /** Where the caret is, also while the field doesn't have the focus */
  function place(): Range {
    if (value.peek() !== shown.current) draw(value.peek());
    const range = caret.current?.cloneRange() ?? document.createRange();
    if (!caret.current) {
      range.selectNodeContents(field.current!);
      range.collapse(false);
    }
    return range;
  }

  function insert(source: string, where?: 'beside') {
    if (where !== 'beside') focus();
    const range = place();
    const nodes = parse(source).map(nodeOf);
    if (nodes.map(({ textContent }) => textContent).join('').length > room()) return onLimit?.();
    range.deleteContents();
    for (const node of nodes.toReversed()) range.insertNode(node);
    range.collapse(false);
    caret.current = range;
    if (where !== 'beside') focus();
    read();
  }
  function deleteBack() {
    const range = place();
    if (range.collapsed) takeInLast(range);
    range.deleteContents();
    caret.current = range;
    read();
  }
  useImperativeHandle(handle, () => ({ insert, deleteBack, focus: () => void focus() }), []);

  function keepWithinLimit(event: InputEvent) {
    if (!event.inputType.startsWith('insert') || event.isComposing) return;
    const added = event.data ?? event.dataTransfer?.getData('text/plain') ?? '';
    if (added.length <= room()) return;
    event.preventDefault();
    // Of what was pasted, the beginning stays; half an emoji doesn't.
    const fitting = added.slice(0, room()).replace(/[\uD800-\uDBFF]$/, '');
    if (fitting) document.execCommand('insertText', false, fitting);
    onLimit?.();
  }

  /** Most phones compose every word, and what is composed can't be refused before it stands there. */
  function takeBackWhatIsTooMuch() {
    if (field.current!.textContent.length <= maxLength) return;
    value.value = beforeWord.current;
    focus();
    onLimit?.();
  }

  return (
    // biome-ignore lint/a11y/useSemanticElements: no input element can hold pieces that behave as one letter
    <div
      ref={field}
      role="textbox"
      tabIndex={0}
      aria-multiline="true"
      aria-label={label}
      contentEditable="plaintext-only"
      data-hint={value.value ? undefined : hint}
      class={`max-h-32 min-h-11 overflow-y-auto whitespace-pre-wrap break-words rounded-card-small bg-fill px-4 py-2.5 text-base outline-2 outline-transparent -outline-offset-2 before:pointer-events-none before:float-start before:h-0 before:text-ink-quiet before:content-[attr(data-hint)] focus:outline-accent ${className}`}
      onBeforeInput={keepWithinLimit}
      onInput={() => {
        remember(); // what was typed may open something at once, and the browser tells of the caret only later
        read();
      }}
      onCompositionStart={() => {
        beforeWord.current = value.peek();
      }}
      onCompositionEnd={takeBackWhatIsTooMuch}
      onKeyDown={(event) => {
        if (event.key !== 'Enter' || event.shiftKey || event.isComposing || !onEnter) return;
        event.preventDefault();
        onEnter();
      }}
    />
  );
}

/** Widens a range by the letter or the piece before it. */
function takeInLast(range: Range): void {
  let { startContainer: node, startOffset: offset } = range;
  while (!(node instanceof Text && offset)) {
    const before = node instanceof Text ? node.previousSibling : node.childNodes[offset - 1];
    if (!before) return;
    if (!(before instanceof Text)) {
      range.setStartBefore(before);
      return;
    }
    [node, offset] = [before, before.length];
  }
  const letters = [...new Intl.Segmenter().segment(node.data.slice(0, offset))];
  range.setStart(node, letters.at(-1)!.index);
}

/** Browsers end a text with a line break too many, so that its last, empty line can be seen. */
const withoutFiller = (text: string, last: Node | null) => (last instanceof Text && text.endsWith('\n') ? text.slice(0, -1) : text);

function nodeOf(piece: TextPiece): Node {
  if (typeof piece === 'string') return document.createTextNode(piece);
  const element = document.createElement('span');
  element.contentEditable = 'false';
  element.dataset.source = piece.source;
  element.className = 'text-accent';
  element.dir = 'auto'; // whoever is named doesn't tell which way the text is read
  element.textContent = piece.shown;
  return element;
}

function sourceOf(node: Node): string {
  if (node instanceof Text) return node.data;
  if (!(node instanceof HTMLElement)) return '';
  if (node.dataset.source !== undefined) return node.dataset.source;
  if (node instanceof HTMLBRElement) return node.nextSibling ? '\n' : '';
  // Browsers make a block of each line that a keyboard puts in at once.
  const begins = node instanceof HTMLDivElement && node.parentElement?.isContentEditable && node.previousSibling ? '\n' : '';
  return begins + Array.from(node.childNodes, sourceOf).join('');
}
