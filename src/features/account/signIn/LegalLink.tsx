/*
 * Opens a legal text in the language of the app, at the section for the given page.
 */
import { openPage } from '#core/pages';
import { currentLanguage, lookupMessage, type PlainMessageKey } from '#l10n';

/**
 * The keys are also the anchors in the document: "terms" in the language "en" opens
 * /legal/en.html#terms. A new key needs a section of that name in every language.
 */
const titles = { guidelines: 'community_guide', privacy: 'privacy_policy', terms: 'terms_of_service' } as const satisfies Record<
  string,
  PlainMessageKey
>;

/** The way to one of the texts that everybody agrees to. */
export const LegalLink = ({ page, class: className = '' }: { page: keyof typeof titles; class?: string }) => (
  <button
    type="button"
    class={`cursor-pointer underline ${className}`}
    onClick={() => void openPage('webview', { url: `/legal/${currentLanguage.value}.html#${page}` })}
  >
    {lookupMessage(titles[page])}
  </button>
);
