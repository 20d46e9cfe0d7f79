import type { ComponentChildren } from 'preact';
import { lookupMessage } from '#l10n';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { type Named, showSheet } from './showSheet';

export interface SheetAction {
  label: ComponentChildren;
  icon?: ComponentChildren;
  /** Deletes, blocks, leaves for good. */
  danger?: boolean;
  disabled?: boolean;
  /** Runs when the sheet has closed. */
  action?: () => unknown;
}

/** Offers a list of actions and a "Cancel". Completes with the chosen one after it has started. */
export async function showActionSheet(
  actions: readonly SheetAction[],
  options: Named & { name?: string; inRoom?: boolean },
): Promise<SheetAction | undefined> {
  // Icons stand under each other, words alone in the middle.
  const place = actions.some(({ icon }) => icon) ? 'text-start' : 'justify-center';
  const chosen = await showSheet<SheetAction>(
    (sheet) => (
      <div class="pb-4">
        {actions.map((action, index) => (
          <button
            key={index}
            type="button"
            disabled={action.disabled}
            class={`pressable flex min-h-16 w-full items-center gap-4 border-divider border-b px-6 py-2 font-semibold text-base ${place} ${action.danger ? 'text-danger' : ''}`}
            onClick={() => sheet.close(action)}
          >
            {action.icon}
            {action.label}
          </button>
        ))}
        <div class="px-6 pt-8">
          <CapsuleButton look="outline" wide onPress={() => sheet.close()}>
            {lookupMessage('cancel')}
          </CapsuleButton>
        </div>
      </div>
    ),
    { name: 'actionSheet', ...options },
  );
  void chosen?.action?.();
  return chosen;
}
