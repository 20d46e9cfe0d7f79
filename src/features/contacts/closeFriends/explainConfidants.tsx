/*
 * Opens two dialogs on what confidants are. The short one is made of localized texts and needs no
 * request, while the full one fetches its title and sections from the service and shows them
 * through Fetched. In both, a button closes the dialog through the handle that the render function
 * receives, and neither function hands a result back to its caller.
 */
import { unaryCall } from '#core/rpc';
import { lookupMessage } from '#l10n';
import { formatIgnoringPound } from '#l10n/serverText';
import { CloseFriend } from '#proto/closefriend/closefriend_pb';
import { Fetched } from '#ui/lists/Fetched';
import { showAppDialog } from '#ui/overlay';
import { Picture } from '#ui/pictures/Picture';
import { CapsuleButton } from '#ui/press/CapsuleButton';

/**
 * The paragraphs in reading order. The const assertion keeps the keys as literal types instead of
 * plain strings, so that lookupMessage can check them.
 */
const explanation = [
  'close_friend_description_content_paragraph1',
  'close_friend_description_content_paragraph2',
  'close_friend_description_content_paragraph3',
] as const;

/** Says what it means that somebody takes a newcomer along. */
export function explainConfidants() {
  const title = lookupMessage('close_friend_description_title');
  void showAppDialog(
    (dialog) => (
      <div class="mx-10 flex w-75 max-w-[calc(100cqw-80px)] flex-col gap-4 overflow-hidden rounded-sheet bg-surface pb-6 text-sm">
        <Picture name="assets/close_friend/img_pop_closefriends.webp" fit="cover" class="h-40 w-full" />
        <h2 class="text-center font-semibold text-base">{title}</h2>
        {explanation.map((key) => (
          <p key={key} class="px-6">
            {lookupMessage(key)}
          </p>
        ))}
        <CapsuleButton look="dark" class="mx-6" onPress={() => dialog.close()}>
          {lookupMessage('ok')}
        </CapsuleButton>
      </div>
    ),
    { label: title },
  );
}

/** The same in full, as the service has it now: what one does together, and what comes of it. */
export function explainInFull() {
  // The dialog needs its label at once, before there is an answer, so it takes the localized
  // title; the fetched one serves as the heading inside. The closing button stands outside Fetched
  // and so doesn't depend on the answer. Sections are keyed by their position, which suits a list
  // that is shown once and not reordered.
  const label = lookupMessage('close_friend_description_title');
  void showAppDialog(
    (dialog) => (
      <div class="mx-10 flex max-h-120 w-75 max-w-[calc(100cqw-80px)] flex-col gap-6 rounded-sheet bg-surface px-6 pt-8 pb-6 text-sm">
        <Fetched fetch={() => unaryCall(CloseFriend.method.getCloseFriendDesc, {}, { silent: true })} class="min-h-40">
          {({ title, sections }) => (
            <>
              <h2 class="font-semibold text-base">{formatIgnoringPound(title)}</h2>
              <div class="flex min-h-0 flex-col gap-4 overflow-y-auto">
                {sections.map((section, place) => (
                  <section key={place}>
                    <h3>{formatIgnoringPound(section.title)}</h3>
                    <p class="whitespace-pre-line text-ink-quiet">{formatIgnoringPound(section.description)}</p>
                  </section>
                ))}
              </div>
            </>
          )}
        </Fetched>
        <CapsuleButton look="dark" class="shrink-0" onPress={() => dialog.close()}>
          {lookupMessage('apprentice_list_help_okay')}
        </CapsuleButton>
      </div>
    ),
    { label },
  );
}
