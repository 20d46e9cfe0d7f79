/*
 * Fetches one tag collection of the person, lets them change it in a sheet and sends the whole
 * collection back on saving. Changes live in a signal of the sheet until then, so closing it
 * without saving drops them. Errors of loading and saving are shown here, and callers only learn
 * whether something was saved.
 */
import { useSignal } from '@preact/signals';
import { unaryCall } from '#core/rpc';
import { refreshMyProfile } from '#features/account';
import { TagCollectionEditor } from '#features/account/tags/TagCollectionEditor';
import { lookupMessage } from '#l10n';
import type { TagCollection } from '#proto/core/tags/tags_pb';
import { Profile } from '#proto/profile/profile_pb';
import { CapsuleButton } from '#ui/CapsuleButton';
import { runWithLoading, showRequestError, showSheet } from '#ui/overlay';

/** Lets people say how they play a game. True when they have saved it. */
export async function editGameCard(gameId: string): Promise<boolean> {
  try {
    const { tagCollection } = await runWithLoading(() => unaryCall(Profile.method.getMyTags, { collectionId: gameId }));
    if (!tagCollection) return false;
    const options = { title: tagCollection.localizedName, name: 'MyGameEditDialogRouteName' };
    // Only the sheet's own close(true) counts as saved; another way of closing it gives false. The
    // await inside the try lets a rejection reach the catch below.
    return (await showSheet<boolean>((sheet) => <GameCard initial={tagCollection} onSaved={() => sheet.close(true)} />, options)) === true;
  } catch (error) {
    showRequestError(error);
    return false;
  }
}

function GameCard({ initial, onSaved }: { initial: TagCollection; onSaved: () => void }) {
  // The fetched collection is only the starting value; later renders keep what was edited.
  const tags = useSignal(initial);
  async function save() {
    try {
      await unaryCall(Profile.method.operateTags, { operation: { case: 'updateTags', value: { tags: tags.peek() } } });
      // Not waited for, so editGameCard may return true before myProfile holds the new values.
      void refreshMyProfile();
      onSaved();
    } catch (error) {
      // The sheet stays open with the changes in it, so saving can be tried again.
      showRequestError(error);
    }
  }
  return (
    <div class="flex flex-col gap-5 px-4 pb-6">
      <TagCollectionEditor
        collection={tags.value}
        onChange={(changed) => {
          tags.value = changed;
        }}
      />
      <CapsuleButton wide look="dark" onPress={save}>
        {lookupMessage('my_save')}
      </CapsuleButton>
    </div>
  );
}
