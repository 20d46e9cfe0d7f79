/*
 * Works through two sources of news in order: first the notices pulled from the server, then the
 * modes that have been unlocked. Each piece of news has a mark under its own key, and a cleared
 * mark keeps it from being shown again. Every dialog is awaited before the next entry is looked
 * at, so the news comes one at a time. The caller's condition is passed along to the queue, to be
 * checked when a turn comes.
 */
import { timestampMs } from '@bufbuild/protobuf/wkt';
import { logWarn } from '#core/log';
import { unaryCall } from '#core/rpc';
import { correctedNow } from '#core/serverClock';
import { createNewMark } from '#core/store/newMark';
import { lookupMessage } from '#l10n';
import { ChampionService } from '#proto/champion/champion_pb';
import type { GameMode } from '#proto/champion/game_mode_pb';
import { showAppDialog, showInTurn } from '#ui/overlay';
import type { PictureName } from '#ui/pictures/names';
import { Picture } from '#ui/pictures/Picture';
import { CapsuleButton } from '#ui/press/CapsuleButton';

interface News {
  /** Under what the device keeps that they have read it */
  key: string;
  title: string;
  text?: string;
  picture: PictureName;
}

/** Shows something once to each person. True when it was shown just now. */
async function tellOnce({ key, title, text, picture }: News, when: () => boolean): Promise<boolean> {
  const mark = createNewMark(key);
  if (!mark.isDue()) return false;
  const show = () => {
    // Cleared before the dialog opens, so the news counts as read even if the dialog is closed in
    // some other way than by its button.
    mark.clear();
    return showAppDialog(
      (dialog) => (
        <div class="mx-10 flex w-73.75 max-w-full flex-col gap-4 overflow-hidden rounded-sheet bg-white pb-6 text-center text-deep">
          <Picture name={picture} fit="cover" class="h-36 w-full" />
          <h2 class="px-6 font-semibold text-base">{title}</h2>
          {text && <p class="px-6 text-deep/70 text-sm">{text}</p>}
          <CapsuleButton look="dark" class="mx-6" onPress={() => dialog.close()}>
            {lookupMessage('ok')}
          </CapsuleButton>
        </div>
      ),
      { name: 'ChampionshipEphemeralNotificationDialog', label: title },
    );
  };
  // The mark is checked a second time because the same news may have been queued twice before
  // either was shown.
  await showInTurn(show, { kind: 'news', when: () => mark.isDue() && when() });
  // If the turn was refused, the mark is still due and the answer is false, so the news can be
  // told on a later visit.
  return !mark.isDue();
}

/** What waits for the next visit to the tournament: the points of lost games, and modes that have opened, to which `showMode` leads. */
export async function showNotices(modes: readonly GameMode[], when: () => boolean, showMode: (id: bigint) => void): Promise<void> {
  const { notifyList } = await unaryCall(ChampionService.method.pullEphemeralNotify, {}, { silent: true });
  for (const { id, expireAt, content } of notifyList?.ephemeralNotify ?? []) {
    // A notice without an expiry time is never skipped here. The others are measured against the
    // corrected time, not the device's own clock.
    if (expireAt && timestampMs(expireAt) < correctedNow()) continue;
    if (content?.notice.case === 'bbPointShareGuide') {
      // Loaded on demand, since few visits need to bring in the prize dialog.
      const { showPrize } = await import('./showPrize');
      await showPrize(createNewMark(`championship_ephemeral_notify_list_read_${id}`), content.notice.value, when);
    } else if (content?.notice.case !== 'LoserEncourage') logWarn('ChampionshipEphemeralNotificationDialog', 'no match ui:', content);
    else {
      const title = lookupMessage('championship_loser_encourage_content', { points: content.notice.value.rankPoint });
      const key = `championship_ephemeral_notify_list_read_${id}`;
      await tellOnce({ key, title, picture: 'assets/championship/pop_points.webp' }, when);
    }
  }
  for (const { id, unlockAnimationId, unlockStatus, desc } of modes) {
    if (!unlockAnimationId || !unlockStatus?.isUnlock) continue;
    const names = { teamMode: desc?.modeName?.value ?? '', teamSize: desc?.modeLabel?.value ?? '' };
    const news = {
      key: `championship_finish_task_dialog_${unlockAnimationId}`,
      title: lookupMessage('championship_finish_task_dialog_title'),
      text: lookupMessage('championship_finish_task_dialog_content', names),
      picture: 'assets/championship/bg_mobilelegends_victory.webp.webp',
    } as const;
    // The loop goes on afterwards, so with several newly opened modes showMode is called for each
    // one shown, in list order.
    if (await tellOnce(news, when)) showMode(id);
  }
}
