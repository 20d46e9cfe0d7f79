import { unaryCall } from '#core/rpc';
import { lookupMessage } from '#l10n';
import { latinDigits } from '#l10n/digits';
import { GameAccompany } from '#proto/game_accompany/game_accompany_pb';
import { runWithLoading, showLocalizedToast, showRequestError } from '#ui/overlay';
import { showValueEditSheet } from '#ui/write/ValueEditSheet';

const LONGEST = 40;

/** With the country's code; a few countries have eight digits in all. */
export const looksLikePhone = (text: string): boolean => /^\+\d{8,14}$/.test(text);

export const phoneOfCentre = async (): Promise<string> =>
  (await unaryCall(GameAccompany.method.getPersonalCenter, {}, { silent: true })).timeTag?.phone ?? '';

/** Asks for the number that hears of new orders, and keeps it. What holds afterwards comes back. Who has mistyped it goes on from there. */
export async function editPhone(phone: string, typed = phone): Promise<string> {
  const hint = lookupMessage('ladder_center_phone_input');
  const entered = await showValueEditSheet({
    title: lookupMessage('login_phone_title'),
    value: typed,
    kind: 'text',
    hint,
    maxLength: LONGEST,
  });
  const next = entered && latinDigits(entered).replace(/[\s()-]/g, '');
  if (!next) return phone;
  if (!looksLikePhone(next)) {
    showLocalizedToast('ladder_phone_string_check_toast');
    return editPhone(phone, entered);
  }
  try {
    await runWithLoading(() => unaryCall(GameAccompany.method.setPersonalCenter, { timeTag: { phone: next } }));
    return next;
  } catch (error) {
    showRequestError(error);
    return phone;
  }
}
