/** Pages over plain http, as another device gets them at home, have no clipboard but what is selected. */
function copySelected(text: string, document: Document): boolean {
  const field = Object.assign(document.createElement('textarea'), { value: text, readOnly: true });
  field.style.cssText = 'position:fixed;opacity:0';
  const before = document.activeElement;
  document.body.append(field);
  field.select();
  const isCopied = document.execCommand('copy');
  field.remove();
  (before as HTMLElement | null)?.focus();
  return isCopied;
}

/** Of several windows, the one in front may write to the clipboard: then name its document. */
export async function writeClipboard(text: string, inFront: Document = document): Promise<void> {
  const { clipboard } = (inFront.defaultView ?? window).navigator;
  if (clipboard) await clipboard.writeText(text);
  else if (!copySelected(text, inFront)) throw new Error('the browser copies nothing');
}

/** The text on the clipboard. A browser may ask the person first, so they should have tapped something that calls for it. */
export const readClipboard = async (): Promise<string> => (await navigator.clipboard?.readText().catch(() => '')) ?? '';

/** The text on the clipboard, where the browser gives it without asking the person first; else an empty one. */
export async function readClipboardQuietly(): Promise<string> {
  try {
    const { state } = await navigator.permissions.query({ name: 'clipboard-read' as PermissionName });
    return state === 'granted' ? await navigator.clipboard.readText() : '';
  } catch {
    return '';
  }
}
