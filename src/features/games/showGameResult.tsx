/*
 * Lists the results of a game in a dialog, in the order in which the message carries them, with
 * winners drawn larger and in bold.
 */
import type { ChannelGameResult } from '#proto/minigame/minigame_pb';
import { showTwoButtonDialog } from '#ui/overlay';
import { AvatarImage } from '#ui/pictures/AvatarImage';
import { Picture } from '#ui/pictures/Picture';

/** Who won, and how far the others came. */
export async function showGameResult({ gamePlayerResults }: ChannelGameResult): Promise<void> {
  // Without results the list would be empty, so no dialog opens and the promise resolves at once.
  if (!gamePlayerResults.length) return;
  // A result that lacks its player still gets a row, with 0n as the uid of its picture.
  await showTwoButtonDialog({
    single: true,
    dismissible: false,
    name: 'game_result',
    message: (
      <ol class="flex flex-col gap-3 text-start">
        {gamePlayerResults.map(({ player, data }) => (
          <li key={player?.uid} class={`flex items-center gap-3 ${data?.win ? 'font-bold text-lg' : ''}`}>
            <span class="w-5 text-center">{data?.order}</span>
            <AvatarImage uid={player?.uid ?? 0n} size={data?.win ? 56 : 36} />
            <bdi class="min-w-0 flex-1 truncate">{player?.nickname}</bdi>
            {data?.win && <Picture name="assets/championship/img_rank1.webp" class="size-8" />}
          </li>
        ))}
      </ol>
    ),
  });
}
