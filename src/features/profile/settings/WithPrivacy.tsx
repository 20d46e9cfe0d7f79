import type { ComponentChildren } from 'preact';
import { useEffect } from 'preact/hooks';
import { Fetched } from '#ui/lists/Fetched';
import { showRequestError } from '#ui/overlay';
import { isPrivacyKnown, loadPrivacy } from './privacy';

/** Draws what depends on the person's choices as soon as they are known: nothing moves when they come. */
export function WithPrivacy({ children }: { children: () => ComponentChildren }) {
  const isKnown = isPrivacyKnown();
  // Another device may have changed them.
  useEffect(() => void (isKnown && loadPrivacy().catch(showRequestError)), []);
  return isKnown ? children() : <Fetched fetch={loadPrivacy}>{children}</Fetched>;
}
