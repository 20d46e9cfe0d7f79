/*
 * Asks the server for the person's last game and, if it was a win that hasn't been greeted yet,
 * queues a dialog with the round reached, the rewards and a way onward. The id of the last greeted
 * game is kept in a user setting, which decides both whether to queue the dialog and whether to
 * open it when its turn comes. The answer travels back through the dialog's close function: the
 * main button passes on whether the next round is wanted, and the other ways out pass nothing. The
 * caller gets a plain boolean.
 */
import { unaryCall } from '#core/rpc';
import { currentUserId } from '#core/session';
import { preferenceStore } from '#core/store/settings';
import { userSettingGetText, userSettingSet } from '#core/store/userSettings';
import { lookupMessage } from '#l10n';
import { ChampionService } from '#proto/champion/champion_pb';
import { TeamGameResult as Result } from '#proto/champion/enums_pb';
import type { GetUserLastGameRecordResp } from '#proto/champion/matches_pb';
import type { RewardItem } from '#proto/champion/team_pb';
import { showAppDialog, showInTurn } from '#ui/overlay';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { Picture } from '#ui/pictures/Picture';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { CompactIconButton } from '#ui/press/CompactIconButton';
import { TapGuard } from '#ui/press/TapGuard';

const GREETED = 'championship_victory_game_id';

interface Going {
  /** Whether the team can play another round */
  canGoOn: () => boolean;
  /** Leaves the team with what it has won, when they are sure. Tells whether they have. */
  quit: () => Promise<boolean>;
}
/** Congratulates once on each victory. Tells whether its leader wants to play the next round. */
export async function greetVictory(isWelcome: () => boolean, { canGoOn, quit }: Going): Promise<boolean> {
  const last = await unaryCall(ChampionService.method.getUserLastGameRecord, {}, { silent: true });
  // The id is compared as text because the setting stores text: 42n becomes "42", and a reply
  // without a record becomes "0".
  const id = String(last.gameRecord?.id ?? 0n);
  // A function, not a value, because the setting is read again when the turn comes; the same
  // victory may have been greeted while this one waited.
  const isNew = () => userSettingGetText(GREETED) !== id;
  if (last.gameResult !== Result.TEAM_GAME_RESULT_WIN || !isNew()) return false;
  // Stays undefined when the dialog is never opened or is closed without an answer, hence the
  // strict comparison with true at the end.
  let goesOn: boolean | undefined;
  const greet = async () => {
    // Written before the dialog opens, so the victory counts as greeted however the dialog ends.
    // Only one id is kept, and the next victory overwrites it.
    userSettingSet(GREETED, id);
    preferenceStore.set('championship_victory_showed_flag', Date.now());
    // canGoOn is asked when the dialog opens, not when it is queued, and its answer then stays
    // fixed while the dialog is up.
    goesOn = await showAppDialog<boolean>((dialog) => <Victory last={last} canGoOn={canGoOn()} quit={quit} close={dialog.close} />, {
      name: 'championship_victory',
      label: lookupMessage('championship_finish_task_dialog_title'),
    });
  };
  await showInTurn(greet, { kind: 'news', when: () => isNew() && isWelcome() });
  return goesOn === true;
}

interface Props {
  last: GetUserLastGameRecordResp;
  canGoOn: boolean;
  quit: Going['quit'];
  close: (goesOn?: boolean) => void;
}

function Victory({ last, canGoOn, quit, close }: Props) {
  // A missing index and 0 both count as round 1. With round 2 of 3, the circles at index 0 and 1
  // are bright and the third is pale.
  const round = last.gameRecord?.info?.roundIndex || 1;
  // The record lists several teams; the person's own is the one with their uid among its members.
  // Without a match there is no leader to compare, so the dialog offers just the plain
  // confirmation.
  const own = last.gameRecord?.team.find(({ member }) => member.some(({ uid }) => uid === currentUserId.value));
  // Only the leader of a team that can go on sees the button for the next round and the way to
  // quit. For everybody else the same button reads as a confirmation and closes with false.
  const goesOn = canGoOn && own?.leaderId === currentUserId.value;
  // Just the first item of the final reward is used, as a label above the last circle; an empty
  // list leaves the label out.
  const [finalPrize] = last.finalReward?.item ?? [];
  return (
    <div class="relative mx-10 w-73.75 max-w-full overflow-hidden rounded-sheet bg-white pb-6 text-center text-deep">
      <Picture name="assets/championship/bg_mobilelegends_victory.webp.webp" fit="cover" class="h-30 w-full" />
      <div class="absolute end-2 top-2">
        <CompactIconButton label={lookupMessage('close')} class="size-10" onPress={() => close()}>
          <Picture name="assets/common/ic_close_light.webp" class="size-6 text-white" />
        </CompactIconButton>
      </div>
      <Starred>{`${lookupMessage('championship_round')} ${round}`}</Starred>
      <ol class="mt-6 flex px-6">
        {Array.from({ length: last.maxRound }, (_, index) => (
          <li key={index} class="relative flex flex-1 justify-center">
            {index === last.maxRound - 1 && finalPrize && (
              <span class="absolute -top-5 flex items-center gap-0.5 font-semibold text-2xs text-accent">
                <NetworkImageView address={finalPrize.imageUrl} class="size-4" />x{finalPrize.num?.value}
              </span>
            )}
            <span
              class={`grid size-5 place-items-center rounded-full font-semibold text-xs ${index < round ? 'bg-accent-bright' : 'bg-deep/10'}`}
            >
              {index + 1}
            </span>
          </li>
        ))}
      </ol>
      <Starred>{lookupMessage('championship_victory_dialog_title_rewards')}</Starred>
      <ul class="mt-2 flex justify-center gap-2 px-6">
        {last.reward?.item.map((item) => (
          <Prize key={item.name?.value} item={item} />
        ))}
      </ul>
      <div class="mt-6 flex flex-col gap-2 px-6">
        <CapsuleButton look="dark" wide onPress={() => close(goesOn)}>
          {lookupMessage(goesOn ? 'championship_victory_dialog_register_next' : 'ok')}
        </CapsuleButton>
        {goesOn && (
          <TapGuard
            class="touch-target self-center py-1 text-deep/60 text-sm"
            onTap={async () => {
              // When quitting is called off or fails, the dialog stays open so that the leader can
              // still choose the next round.
              if (await quit()) close();
            }}
          >
            {lookupMessage('championship_victory_dialog_quit')}
          </TapGuard>
        )}
      </div>
    </div>
  );
}

const Starred = ({ children }: { children: string }) => (
  <h2 class="mt-4 flex items-center justify-center gap-2 font-bold text-base">
    <Picture name="assets/championship/img_star.webp" class="size-3" />
    {children}
    <Picture name="assets/championship/img_star.webp" class="size-3" />
  </h2>
);

const Prize = ({ item: { imageUrl, name, num } }: { item: RewardItem }) => (
  <li class="flex flex-1 flex-col items-center gap-0.5 rounded-xl bg-deep/5 py-2 font-semibold text-2xs">
    <NetworkImageView address={imageUrl} class="size-9" />
    {name?.value}
    <b class="text-accent text-xs">x{num?.value}</b>
  </li>
);
