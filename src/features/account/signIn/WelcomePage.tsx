/*
 * Greets whoever is not signed in and offers the ways in. The page first draws with phone and
 * email alone, then loads the code for outside accounts when idle and rearranges its buttons by
 * what isOffered says. At most one large button is for Google or Facebook, and phone moves to the
 * small row as soon as a large outside account is there. Every outside button ends in
 * signInWithOutsideAccount, the others open the next page.
 */
import { useSignal } from '@preact/signals';
import type { ComponentChildren } from 'preact';
import { useEffect, useRef } from 'preact/hooks';
import { openPage, type PageProps } from '#core/pages';
import { waitingAddresses } from '#core/pages/waiting';
import { lookupMessage } from '#l10n';
import { whenIdle } from '#platform/idle';
import type { OutsidePlatform } from '#platform/outsideAccounts';
import { partOnDemand } from '#ui/partOnDemand';
import { drawnFaceUrl } from '#ui/pictures/drawnFace';
import { Picture } from '#ui/pictures/Picture';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { TapGuard } from '#ui/press/TapGuard';
import { AgreementLine } from './AgreementLine';

/**
 * Loaded apart from the page, as it is drawn only when an address is waiting.
 */
const CameFor = partOnDemand(() => import('./CameFor'), null);
const Orbits = partOnDemand(() => import('./Orbits'), null);
/**
 * Only the type is taken, which leaves no import at run time. The module itself comes through
 * import() below.
 */
type OutsideAccounts = typeof import('./outsideAccounts');

/** The first page of somebody who is not signed in. */
export default function WelcomePage({ parameters: { expiredReason, cancellation } }: PageProps<'login'>) {
  // The page is there before the code that talks to other providers.
  const outside = useSignal<OutsideAccounts | undefined>(undefined);
  // The order counts: nextMethod outlives this page in its module, so it is cleared before outside
  // is set. The other way round, a render could show the tip of an earlier sign-in. Setting
  // outside before the accounts are loaded lets the page ask isOffered right away.
  useEffect(() => {
    void whenIdle().then(async () => {
      const accounts = await import('./outsideAccounts');
      accounts.nextMethod.value = undefined; // it was for who signed in here before
      outside.value = accounts;
      await accounts.loadOutsideAccounts();
    });
    // Either parameter brings the notice, but only the reason is handed on; after a cancellation
    // alone it may be undefined. The code for it is loaded only in these cases.
    if (expiredReason || cancellation) void import('./signedOutNotice').then(({ tellWhySignedOut }) => tellWhySignedOut(expiredReason));
  }, []);

  // Says no to everything until the module is there, which is why the first drawing has the large
  // phone button.
  const offers = (platform: OutsidePlatform) => outside.value?.isOffered(platform) ?? false;
  // Gives back a handler, so calling it in the markup starts nothing yet. The import in it
  // resolves to the module already loaded, if there is one.
  const signIn = (platform: OutsidePlatform) => async () => (await import('./outsideAccounts')).signInWithOutsideAccount(platform);
  // Names the method whose small button gets a tip. Only LINE and phone look at it here.
  const tipAt = outside.value?.nextMethod.value;
  // Facebook gets the large place only where Google is not offered. With both on offer Google
  // takes it, and Facebook has no button on this page.
  const facebookFirst = offers('facebook') && !offers('google');
  // LINE and the test account do not count, as they have small buttons only. With LINE alone,
  // phone stays large; with Apple offered, phone moves to the small row. So there is exactly one
  // phone button at any time.
  const hasOthers = offers('apple') || offers('google') || offers('facebook');
  const withPhone = () => void openPage('login/phone');

  return (
    <div class="flex size-full flex-col overflow-y-auto overflow-x-hidden">
      <Picture first name="assets/login/login_top_bg.webp" class="absolute inset-x-0 top-0 h-auto w-full" />
      <header class="relative flex flex-1 flex-col items-center gap-2 px-8 pt-[calc(env(safe-area-inset-top)+73.5px)] pb-8">
        <span class="relative">
          <Orbits />
          <Picture name="assets/login/login_bg_logo.webp" class="relative size-25" />
        </span>
        <Faces />
        <h1 class="relative font-bold text-2xl">Vemo</h1>
        <p class="relative text-sm">{lookupMessage('login_with')}</p>
      </header>
      {waitingAddresses.value.length > 0 && <CameFor />}
      <div class="relative flex flex-col gap-3 px-9 pb-[calc(env(safe-area-inset-bottom)+25px)]">
        {offers('apple') && (
          <LargeEntry
            class="bg-black"
            icon={<Picture name="assets/login/ico_login_welcome_btn_apple_left.webp" class="size-7.5" />}
            onPress={signIn('apple')}
          >
            {lookupMessage('login_welcome_SIWA')}
          </LargeEntry>
        )}
        {facebookFirst ? (
          <LargeEntry
            class="bg-link"
            icon={<Picture name="assets/login/ico_login_facebook2.webp" class="size-7" />}
            onPress={signIn('facebook')}
          >
            {lookupMessage('login_welcome_SIFB')}
          </LargeEntry>
        ) : (
          offers('google') && (
            <LargeEntry
              class="bg-panel"
              icon={<Picture name="assets/login/ico_login_google2.webp" class="size-7" />}
              onPress={signIn('google')}
            >
              {lookupMessage('login_welcome_SIGG')}
            </LargeEntry>
          )
        )}
        {!hasOthers && (
          <LargeEntry icon={<Picture name="assets/login/login_24_phone.webp" class="size-6" />} onPress={withPhone}>
            {lookupMessage('welcome_with_phone')}
          </LargeEntry>
        )}
        <div class="flex items-center gap-3 px-8 py-1 text-ink-quiet text-sm">
          <span class="h-px flex-1 bg-ink/10" />
          {lookupMessage('login_method_or')}
          <span class="h-px flex-1 bg-ink/10" />
        </div>
        <div class="flex justify-center gap-3">
          {offers('line') && (
            <SmallEntry label="LINE" name="LINE" tip={tipAt === 'line'} onPress={signIn('line')}>
              <Picture name="assets/login/ico_login_line.webp" class="size-9" />
            </SmallEntry>
          )}
          {hasOthers && (
            <SmallEntry
              label={lookupMessage('welcome_with_phone')}
              name={lookupMessage('login_phone_title')}
              tip={tipAt === 'phone'}
              onPress={withPhone}
            >
              <Picture name="assets/login/login_24_phone.webp" class="size-5" />
            </SmallEntry>
          )}
          <SmallEntry
            label={lookupMessage('welcome_with_email')}
            name={lookupMessage('login_email_title')}
            onPress={() => void openPage('login/email')}
          >
            <Picture name="assets/login/login_24_email.webp" class="size-5" />
          </SmallEntry>
          {offers('test') && (
            <SmallEntry label={lookupMessage('login_test_account')} name={lookupMessage('login_test_account')} onPress={signIn('test')}>
              <Picture name="assets/login/ic_power.webp" class="size-5" />
            </SmallEntry>
          )}
        </div>
        <AgreementLine />
      </div>
    </div>
  );
}

/** Women (2) and men (1) between the circles and the buttons of a tall phone; a short one has no room for them. */
const faces = [
  { key: 'face/1', gender: 2, country: 'BR', place: 'start-[12%] top-92 size-16' },
  { key: 'face/2', gender: 1, country: 'EG', place: 'start-[39%] top-105 size-22' },
  { key: 'face/3', gender: 2, country: 'ID', place: 'end-[11%] top-90 size-18' },
] as const;

/**
 * Mere decoration: hidden from screen readers and not draggable. The key also goes into
 * drawnFaceUrl, so changing it changes the address of the picture.
 */
const Faces = () => (
  <span aria-hidden class="absolute inset-0 [@media(height<780px)]:hidden">
    {faces.map(({ key, gender, country, place }) => (
      <img
        key={key}
        src={drawnFaceUrl(key, gender, country)}
        alt=""
        draggable={false}
        class={`absolute rounded-full border-3 border-white bg-fill shadow-float ${place}`}
      />
    ))}
  </span>
);

interface EntryProps {
  /**
   * The result is not used by the types here, so both plain and async handlers fit.
   */
  onPress: () => unknown;
  children: ComponentChildren;
}

/**
 * The class is added to the look of the button and mostly carries the provider's colour; without
 * one the dark look stays.
 */
function LargeEntry({ icon, class: className = '', onPress, children }: EntryProps & { icon: ComponentChildren; class?: string }) {
  return (
    <CapsuleButton look="dark" wide icon={icon} class={`min-h-12.5 px-4! ${className}`} onPress={onPress}>
      {children}
    </CapsuleButton>
  );
}

/**
 * A round button with its name below. The label is for TapGuard, the name is what is seen, and
 * they may differ. With tip set, a popup points at the button.
 */
function SmallEntry({ label, name, tip, onPress, children }: EntryProps & { label: string; name: string; tip?: boolean }) {
  const place = useRef<HTMLDivElement>(null);
  useEffect(() => {
    if (!tip || !place.current) return undefined;
    // Held in a constant, because the ref may be empty again by the time the popup code has
    // loaded.
    const anchor = place.current;
    let close: (() => void) | undefined;
    void import('#ui/tell/anchoredPopup').then(({ showAnchoredPopup }) => {
      close = showAnchoredPopup(anchor, lookupMessage('login_click_here'), { distance: 10, class: 'bg-deep text-white text-xs' });
    });
    // Runs when tip changes or the button goes, and takes a popup that is showing away with it.
    return () => close?.();
  }, [tip]);
  // The ref sits on the outer box, so the tip is placed against icon and name together.
  return (
    <div ref={place}>
      <TapGuard label={label} class="flex w-21 flex-col items-center gap-1 text-2xs text-ink-quiet" onTap={onPress}>
        <span class="grid size-10 place-items-center rounded-full border border-ink/10 text-ink">{children}</span>
        <span class="line-clamp-2 text-balance text-center">{name}</span>
      </TapGuard>
    </div>
  );
}
