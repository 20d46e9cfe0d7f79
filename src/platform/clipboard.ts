/** The text on the clipboard. A browser may ask the person first, so they should have tapped something that calls for it. */
export const readClipboard = (): Promise<string> => navigator.clipboard.readText().catch(() => '');

/** The text on the clipboard, where the browser gives it without asking the person first; else an empty one. */
export async function readClipboardQuietly(): Promise<string> {
  try {
    const { state } = await navigator.permissions.query({ name: 'clipboard-read' as PermissionName });
    return state === 'granted' ? await navigator.clipboard.readText() : '';
  } catch {
    return '';
  }
}
