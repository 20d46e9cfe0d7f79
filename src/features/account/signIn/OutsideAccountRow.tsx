import { lookupMessage } from '#l10n';

export function OutsideAccountRow() {
  return <p class="pt-8 text-center text-ink-quiet text-sm">{lookupMessage('login_other_way')}</p>;
}
