import { useSignal } from '@preact/signals';
import type { ComponentChildren } from 'preact';
import { lookupMessage } from '#l10n';
import { showSheet } from '#ui/overlay';
import { TopBarAction } from '#ui/pages/ThemedTopBar';
import { DateField } from './DateField';
import { TextField } from './TextField';

interface ValueEdit {
  title: string;
  /** What is set now */
  value: string;
  kind: 'text' | 'date' | 'dateTime';
  hint?: string;
  maxLength?: number;
  lines?: number;
  /** Stands above the field. */
  header?: ComponentChildren;
  /** Whether nothing is a value too */
  mayBeEmpty?: boolean;
  /** Dark, over a room */
  inRoom?: boolean;
}

/** Edits one value in a sheet: a name, a few words about oneself, a day. Nothing comes back when the person leaves it. */
export function showValueEditSheet(edit: ValueEdit): Promise<string | undefined> {
  return showSheet<string>((sheet) => <ValueEditSheet edit={edit} onConfirm={sheet.close} />, {
    name: 'value_edit',
    label: { text: edit.title },
    inRoom: edit.inRoom,
  });
}

function ValueEditSheet({ edit, onConfirm }: { edit: ValueEdit; onConfirm: (value: string) => void }) {
  const { title, kind, hint, maxLength, lines, header, mayBeEmpty } = edit;
  const value = useSignal(edit.value);
  const text = value.value.trim();
  return (
    <div class="flex flex-col gap-4 px-4 pb-6">
      <div class="flex items-center justify-between gap-4">
        <h2 class="font-bold text-base">{title}</h2>
        <TopBarAction disabled={!(text || mayBeEmpty) || text === edit.value} onPress={() => onConfirm(text)}>
          {lookupMessage('confirm')}
        </TopBarAction>
      </div>
      {header}
      {kind === 'text' ? (
        <TextField
          value={value}
          label={title}
          hint={hint}
          lines={lines}
          maxLength={maxLength}
          counter={maxLength !== undefined}
          autoFocus
        />
      ) : (
        <DateField value={value} label={title} time={kind === 'dateTime'} />
      )}
    </div>
  );
}
