/*
 * Shows the person's prepared greetings, each on a card with its text or voice, its pictures and a
 * way to edit it. A counter acts as the key of the fetch: raising it asks for the greetings anew.
 * Two things raise it, a completed edit and a timer that runs while some greeting is under review.
 * The page thus polls by itself as long as a review is pending, and rests otherwise.
 */
import { useSignal } from '@preact/signals';
import { useEffect } from 'preact/hooks';
import type { PageProps } from '#core/pages';
import { VoiceNote } from '#features/posts/VoiceNote';
import { lookupMessage } from '#l10n';
import type { SayHiContentConfig } from '#proto/messenger/say_hi_pb';
import { Fetched } from '#ui/lists/Fetched';
import { SectionList } from '#ui/lists/rows';
import { showLocalizedToast } from '#ui/overlay';
import { ThemedTopBar } from '#ui/pages/ThemedTopBar';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { Picture } from '#ui/pictures/Picture';
import { TapGuard } from '#ui/press/TapGuard';
import { AutoGreetingRow } from './AutoGreetingRow';
import { editGreeting } from './editGreeting';
import { fetchGreetings, greetingText, isVoice } from './greetings';

/** While something is under review */
const LOOK_AGAIN_MS = 5000;

/** What the person greets newcomers with. */
export default function GreetingSettingsPage(_: PageProps<'sayhi_edit_page'>) {
  // The number means nothing beyond being different from the last one. Going from 0 to 1 changes
  // the key given to Fetched.
  const looks = useSignal(0);
  const lookAgain = () => {
    looks.value++;
  };
  return (
    <div class="flex size-full flex-col bg-fill [--top-bar-ground:transparent]">
      <ThemedTopBar title={lookupMessage('am_fix_translation_80')} />
      <div class="flex min-h-0 flex-1 flex-col gap-4 overflow-y-auto px-4 pt-2 pb-8">
        <SectionList class="shrink-0 overflow-hidden rounded-card">
          <AutoGreetingRow />
        </SectionList>
        <Fetched fetch={fetchGreetings} keys={[looks.value]}>
          {(greetings) => <Greetings greetings={greetings} lookAgain={lookAgain} />}
        </Fetched>
      </div>
    </div>
  );
}

function Greetings({ greetings, lookAgain }: { greetings: readonly SayHiContentConfig[]; lookAgain: () => void }) {
  // One timeout for each list, not an interval: the wait starts when a list has arrived, so a slow
  // answer can't make requests pile up. If the next list still has a greeting under review, the
  // effect sets another timeout of 5000 ms.
  useEffect(() => {
    // With nothing under review no timer is set, and the polling ends here.
    if (!greetings.some(({ auditing }) => auditing)) return undefined;
    const timer = setTimeout(lookAgain, LOOK_AGAIN_MS);
    // Clears the pending look when the list changes or the page goes away, so an edit that has
    // already brought a new list isn't followed by the old timer.
    return () => clearTimeout(timer);
  }, [greetings]);
  return (
    <>
      {greetings.map((greeting) => (
        <GreetingCard key={greeting.configId} greeting={greeting} onChanged={lookAgain} />
      ))}
    </>
  );
}

function GreetingCard({ greeting, onChanged }: { greeting: SayHiContentConfig; onChanged: () => void }) {
  const { content, auditing } = greeting;
  // Whether this is empty decides between the hint that nothing is written and the content, for
  // voice greetings as well as for text.
  const text = greetingText(greeting);
  async function edit() {
    // A greeting under review can't be edited. The icon is merely dimmed and still takes the tap,
    // so that the person learns the reason from the toast.
    if (auditing) return showLocalizedToast('am_fix_translation_97');
    // A falsy result, as when nothing was changed, leaves the list alone and saves a fetch.
    if (await editGreeting(greeting)) onChanged();
  }
  // The pictures don't depend on the text: a greeting with pictures but no text shows both the
  // hint and the pictures. They are keyed by address, so the addresses within one greeting should
  // differ.
  return (
    <section class="flex shrink-0 flex-col gap-3 rounded-card bg-surface p-4">
      <div class="flex items-center gap-2">
        <Picture name={isVoice(greeting) ? 'assets/im/icon_say_hi_voice_sel.webp' : 'assets/im/icon_say_hi_pic_sel.webp'} class="size-5" />
        <h2 class="min-w-0 flex-1 font-semibold text-sm">
          {lookupMessage(isVoice(greeting) ? 'am_fix_translation_95' : 'am_fix_translation_114')}
        </h2>
        {auditing && <span class="text-gold text-xs">{lookupMessage('am_fix_translation_88')}</span>}
        <TapGuard label={lookupMessage('my_edit')} class="touch-target" onTap={edit}>
          <Picture name="assets/im/icon_say_hi_edit.webp" class={`size-5 text-ink-quiet ${auditing ? 'opacity-50' : ''}`} />
        </TapGuard>
      </div>
      {!text && <p class="text-ink-quiet text-sm">{lookupMessage('am_fix_translation_91')}</p>}
      {text && content.case === 'sayHiVoice' && <VoiceNote address={content.value.voiceUrl} seconds={content.value.second} />}
      {text && content.case === 'sayHiImageText' && (
        <p dir="auto" class="wrap-anywhere text-sm">
          {text}
        </p>
      )}
      {content.case === 'sayHiImageText' && (
        <>
          <h3 class="font-semibold text-sm">{lookupMessage('am_fix_translation_92')}</h3>
          {content.value.imageList.length ? (
            <div class="flex gap-2">
              {content.value.imageList.map((address) => (
                <NetworkImageView key={address} address={address} class="size-15 rounded-chip" />
              ))}
            </div>
          ) : (
            <p class="text-ink-quiet text-sm">{lookupMessage('am_fix_translation_94')}</p>
          )}
        </>
      )}
    </section>
  );
}
