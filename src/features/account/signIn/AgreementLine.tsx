import { lookupMessage } from '#l10n';
import { LegalLink } from './LegalLink';

/** What somebody agrees to by going on, with both texts a tap away. */
export const AgreementLine = () => (
  <p class="pt-3 text-center text-2xs text-ink-quiet">
    {lookupMessage('login_welcome_agreement')} <LegalLink page="privacy" /> {lookupMessage('word_and')} <LegalLink page="terms" />
  </p>
);
