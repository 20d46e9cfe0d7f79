import { openPage } from '#core/pages';
import { lookupMessage, type PlainMessageKey } from '#l10n';

/** What somebody agrees to by going on, with both texts a tap away. */
export function AgreementLine() {
  const link = (key: PlainMessageKey, page: string) => (
    <button type="button" class="cursor-pointer underline" onClick={() => void openPage('webview', { url: `/legal/${page}.html` })}>
      {lookupMessage(key)}
    </button>
  );
  return (
    <p class="pt-3 text-center text-2xs text-ink-quiet">
      {lookupMessage('login_welcome_agreement')} {link('privacy_policy', 'privacy')} & {link('terms_of_service', 'terms')}
    </p>
  );
}
