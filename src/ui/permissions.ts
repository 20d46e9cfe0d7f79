import { guardedStoreOperation } from '#core/store/guardedStoreOperation';
import { lookupMessage, type MessageKey } from '#l10n';
import { askPermission, type PermissionKind } from '#platform/permissions';
import { showTwoButtonDialog } from './overlay';

/** Why the app asks, and what to say when only the settings can change the answer. */
const texts: Partial<Record<PermissionKind, { tips: MessageKey; setting: MessageKey }>> = {
  camera: { tips: 'permission_tips_camera', setting: 'permission_setting_camera' },
  microphone: { tips: 'permission_tips_microphone', setting: 'permission_setting_microphone' },
  location: { tips: 'permission_tips_location', setting: 'permission_setting_location' },
};
const asking = {};

/**
 * Asks for one permission, and tells what it is for when the person refuses. True when it was given.
 * A page can not open the browser's settings: the person changes them beside the dialog and confirms.
 */
export function requestPermission(kind: PermissionKind): Promise<boolean> {
  return guardedStoreOperation(asking, async () => {
    const first = await askPermission(kind);
    if (first === 'granted') return true;
    const explanation = texts[kind]?.[first === 'denied' ? 'tips' : 'setting'];
    if (!explanation || !(await showTwoButtonDialog({ message: lookupMessage(explanation) }))) return false;
    return (await askPermission(kind)) === 'granted';
  });
}
