import type { ComponentChildren } from 'preact';
import { useEffect } from 'preact/hooks';
import { type OpenPage, openOverlay, type PageLook } from '#core/pages/stack';
import type { Scope } from '#core/scope';
import { lookupMessage } from '#l10n';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { Scrim } from './Scrim';
import { showInTurn } from './showInTurn';

export interface DialogOptions {
  /** The name in logs and statistics. */
  name?: string;
  /** What a screen reader calls it. */
  label: string;
  /** Whether a tap beside it and "back" close the dialog; yes, unless told otherwise. */
  dismissible?: boolean;
  /** What it is about: the dialog closes when that ends. */
  about?: Scope;
  dimmed?: boolean;
  /** Without a panel of its own: what it says stands on the darkened page. */
  bare?: boolean;
  place?: 'centre' | 'top' | 'full';
}

const places = {
  centre: 'items-center justify-center',
  top: 'items-center pt-[calc(env(safe-area-inset-top)+20px)]',
  full: '',
} as const;

type Draw<Result> = (dialog: OpenPage<Result>) => ComponentChildren;

/** Shows any content as a dialog, and completes with what it is closed with: nothing, when it is dismissed. */
export function showAppDialog<Result = void>(draw: Draw<Result>, options: DialogOptions): Promise<Result | undefined> {
  return openOverlay<Result>(options.name ?? 'dialog', dialogLook(draw, options));
}

/** The look of a page that comes as a dialog. */
export const dialogLook = <Result,>(draw: Draw<Result>, options: DialogOptions): PageLook => ({
  kind: 'dialog',
  draw: (page) => <Dialog page={page as OpenPage<Result>} draw={draw} options={options} />,
});

interface DialogProps<Result> {
  page: OpenPage<Result>;
  draw: Draw<Result>;
  options: DialogOptions;
}

function Dialog<Result>({ page, draw, options }: DialogProps<Result>) {
  const { label, dismissible = true, dimmed = true, bare, place = 'centre', about } = options;
  page.mayLeave ??= () => dismissible;
  useEffect(() => {
    if (about) page.scope.own(about.own(() => page.close()));
  }, []);
  return (
    <div class={`flex size-full flex-col ${places[place]}`}>
      <Scrim dimmed={dimmed} isGround={bare} onTap={() => dismissible && page.close()} />
      <div
        role="dialog"
        tabIndex={-1}
        aria-modal="true"
        aria-label={label}
        class={`dialog relative outline-none ${place === 'full' ? 'size-full' : 'max-h-full'}`}
      >
        {draw(page)}
      </div>
    </div>
  );
}

export interface Question {
  title?: string;
  message?: ComponentChildren;
  /** "Confirm" and "Cancel" when nothing is said, "OK" on a notice. */
  confirmLabel?: string;
  cancelLabel?: string;
  /** Runs before the dialog closes. The button shows that it runs; when it fails, the dialog stays. */
  onConfirm?: () => unknown;
  /** What is confirmed can't be taken back. */
  danger?: boolean;
  /** Only a notice: one button. */
  single?: boolean;
  /** Long labels stand one above the other. */
  stacked?: boolean;
  dismissible?: boolean;
  about?: Scope;
  name?: string;
}

/** Asks to confirm something: true for yes, false for no, nothing when the person dismissed the question. */
export function showTwoButtonDialog(question: Question): Promise<boolean | undefined> {
  const { title, message, danger, single, stacked, onConfirm, dismissible, about, name = 'OMDialog' } = question;
  const { confirmLabel = lookupMessage(single ? 'ok' : 'confirm'), cancelLabel = lookupMessage('cancel') } = question;
  return showAppDialog<boolean>(
    (dialog) => (
      <div class="mx-10 flex max-h-full min-w-[min(280px,calc(100cqw-80px))] flex-col gap-8 rounded-sheet bg-surface px-6 pt-8 pb-6 text-center">
        <div class="min-h-0 overflow-y-auto">
          {title && <h2 class="font-semibold text-base">{title}</h2>}
          {message && <div class={title ? 'mt-4 text-ink-quiet text-sm' : 'font-semibold text-base'}>{message}</div>}
        </div>
        <div class={`flex gap-4 *:flex-1 ${stacked ? 'flex-col' : ''}`}>
          {!single && (
            <CapsuleButton look="quiet" class="px-2!" onPress={() => dialog.close(false)}>
              {cancelLabel}
            </CapsuleButton>
          )}
          <CapsuleButton
            look={danger ? 'danger' : 'dark'}
            class="px-2!"
            onPress={async () => {
              await onConfirm?.();
              dialog.close(true);
            }}
          >
            {confirmLabel}
          </CapsuleButton>
        </div>
      </div>
    ),
    { name, dismissible, about, label: title ?? (typeof message === 'string' ? message : lookupMessage('confirm')) },
  );
}

/** Tells what was taken from the person, such as their place in a room. They hear of it before anything else. */
export const tellSetback = (message: string): Promise<void> =>
  showInTurn(() => showTwoButtonDialog({ message, single: true, name: 'setback' }), { kind: 'setback' });
