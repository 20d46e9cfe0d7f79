/*
 * Offers sign-in with accounts of other providers below the phone and email forms. It asks for the
 * accounts when it appears and draws a button for each platform that isOffered agrees to.
 */
import { useEffect } from 'preact/hooks';
import { lookupMessage } from '#l10n';
import { Picture } from '#ui/pictures/Picture';
import { CompactIconButton } from '#ui/press/CompactIconButton';
import { isOffered, loadOutsideAccounts, signInWithOutsideAccount } from './outsideAccounts';

/**
 * The order here is the order on the screen. The platform is both what isOffered is asked about
 * and what the sign-in is started with.
 */
const buttons = [
  { platform: 'apple', name: 'Apple', icon: <Picture name="assets/login/ico_login_apple.webp" class="size-5.5" /> },
  { platform: 'google', name: 'Google', icon: <Picture name="assets/login/ico_login_google.webp" class="size-8" /> },
  { platform: 'line', name: 'LINE', icon: <Picture name="assets/login/ico_login_line.webp" class="size-8" /> },
  { platform: 'facebook', name: 'Facebook', icon: <Picture name="assets/login/ico_login_facebook.webp" class="size-8" /> },
] as const;

/** The accounts elsewhere with which one can sign in too. */
export function OutsideAccountRow() {
  // The void matters: an effect may return only a clean-up function, and without it the promise
  // would be returned.
  useEffect(() => void loadOutsideAccounts(), []);
  const offered = buttons.filter(({ platform }) => isOffered(platform));
  // With nothing on offer the heading goes too, rather than standing above an empty row.
  if (!offered.length) return null;
  return (
    <div class="mt-auto pt-8">
      <p class="text-center text-ink-quiet text-sm">{lookupMessage('login_other_way')}</p>
      <div class="flex justify-center gap-14 pt-4">
        {offered.map(({ platform, name, icon }) => (
          <CompactIconButton
            key={platform}
            label={name}
            class="size-12 rounded-full shadow-float"
            onPress={() => signInWithOutsideAccount(platform)}
          >
            {icon}
          </CompactIconButton>
        ))}
      </div>
    </div>
  );
}
