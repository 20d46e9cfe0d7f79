/*
 * Shows a small card for the shared link that brought somebody here, before they sign in. Once the
 * page is idle, the newest waiting address is turned into the path of its public page, and title,
 * description and picture are read from the og: tags there. Without a usable title, or when the
 * request fails, the card stays away.
 */
import { useSignal } from '@preact/signals';
import { useEffect } from 'preact/hooks';
import { waitingAddresses } from '#core/pages/waiting';
import { readSharedPath, sharedPath } from '#core/sharedLinks';
import { lookupMessage } from '#l10n';
import { whenIdle } from '#platform/idle';

interface Shared {
  title: string;
  words: string;
  picture: string;
}

/** Reads what the service tells other apps of a shared link. It says "Vemo" where it may tell nothing. */
async function previewOf(address: string): Promise<Shared | undefined> {
  // The waiting address has no leading "/#/", which is put in front to make it the path of a link.
  // Addresses that are not shared links end here without a request.
  const shared = readSharedPath(`/#/${address}`);
  if (!shared) return undefined;
  const answer = await fetch(sharedPath(shared.kind, shared.id, shared.invitation ? { invitation: shared.invitation } : {}));
  const page = new DOMParser().parseFromString(await answer.text(), 'text/html');
  // A missing tag gives an empty string, so only the title decides whether there is a preview.
  const fact = (name: string) => page.querySelector<HTMLMetaElement>(`meta[property="og:${name}"]`)?.content ?? '';
  const title = fact('title');
  return title && title !== 'Vemo' ? { title, words: fact('description'), picture: fact('image') } : undefined;
}

/** Which room, post, person or group somebody sees once they are signed in, when a link has brought them here. */
export default function CameFor() {
  const shared = useSignal<Shared | undefined>(undefined);
  const address = waitingAddresses.value.at(-1);
  // Runs again when another address becomes the last one waiting.
  useEffect(() => {
    async function tell() {
      await whenIdle();
      // A preview is an extra: any failure counts as having none, and the sign-in page goes on
      // undisturbed.
      shared.value = await previewOf(address!).catch(() => undefined);
    }
    if (address) void tell();
  }, [address]);
  if (!shared.value) return null;
  // The words are left out below when they are empty or just repeat the title.
  const { title, words, picture } = shared.value;
  return (
    <section class="relative mx-9 mb-6 flex animate-appear-late items-center gap-3 rounded-card bg-surface p-3 shadow-float">
      <img src={picture} alt="" class="size-14 shrink-0 rounded-chip object-cover" />
      <div class="min-w-0 flex-1">
        <p class="text-ink-quiet text-xs">{lookupMessage('welcome_came_for')}</p>
        <h2 dir="auto" class="line-clamp-2 font-semibold text-sm">
          {title}
        </h2>
        {words && words !== title && (
          <p dir="auto" class="truncate text-ink-quiet text-xs">
            {words}
          </p>
        )}
      </div>
    </section>
  );
}
