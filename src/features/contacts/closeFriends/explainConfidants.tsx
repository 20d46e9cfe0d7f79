import { lookupMessage } from '#l10n';
import { CapsuleButton } from '#ui/CapsuleButton';
import { showAppDialog } from '#ui/overlay';
import { Picture } from '#ui/pictures/Picture';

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
