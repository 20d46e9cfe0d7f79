/*
 * Shows the result of a finished PK in a dialog and, when a manager asks for another round, goes
 * on to the sheet that starts one. The id of the PK on screen is kept for the whole module, so a
 * second call returns at once while a dialog is open. Inside the dialog the teams are fetched
 * first, then the winner is worked out from their points, and that winner picks colours, pictures
 * and body. The value given to the close callback travels back through the dialog's promise and
 * decides whether the start sheet follows.
 */
import type { ComponentChildren } from 'preact';
import { logInfo } from '#core/log';
import type { PkSide } from '#core/pkSides';
import { lookupMessage } from '#l10n';
import type { PkUserInfo, TeamPkInfo } from '#proto/channel/pk_pb';
import { Fetched } from '#ui/lists/Fetched';
import { showAppDialog } from '#ui/overlay';
import { AvatarImage } from '#ui/pictures/AvatarImage';
import type { PictureName } from '#ui/pictures/names';
import { Picture } from '#ui/pictures/Picture';
import type { Room } from '../room';
import { teamColours } from './PkBoard';
import { scoreOf, teamOf, winnerOf } from './pk';
import { ScoreBar } from './ScoreBar';

/**
 * The id of the PK whose dialog is open. 0n is falsy and stands for no dialog, so the same
 * variable is both lock and log detail.
 */
let shown = 0n;
/** One at a time: another result waits in the chat. */
export async function showPkResult(room: Room, pkId: bigint): Promise<void> {
  if (shown) return logInfo('in channel pk', `will not show pk result , last pkId = ${shown} this pkId = ${pkId}`);
  // Set before the await, so that a call made while the dialog is open already finds it.
  shown = pkId;
  const wantsMore = await showAppDialog<boolean>((dialog) => <PkResult room={room} pkId={pkId} close={dialog.close} />, {
    name: 'in_channel_pk_result',
    label: lookupMessage('in_channel_pk_result_screen_msg_title'),
  });
  // Released before the start sheet opens, not after it: otherwise a result that comes in while a
  // manager picks a length would be turned away.
  shown = 0n;
  // The start sheet is loaded only when somebody asks for another round.
  if (wantsMore) await (await import('./StartPk')).openStartPk(room);
}

/**
 * Looked up by the winning side, or by 'draw' when there is none. The card classes are gradient
 * stops only; the element that uses them brings the gradient itself.
 */
const looks: Record<PkSide | 'draw', { card: string; button: string }> = {
  draw: { card: 'from-[#4C49BF] to-[#5A1B92]', button: 'bg-festive' },
  right: { card: 'from-[#EB5668] to-[#FF86A8]', button: 'bg-[#FF436A]' },
  left: { card: 'from-[#6F9AF3] to-[#6A52E5]', button: 'bg-[#519EFF]' },
};

/**
 * The frame takes the draw colours because the winner is unknown until the teams have been
 * fetched. Outcome then lays its own card over it in the same width.
 */
const PkResult = ({ room, pkId, close }: { room: Room; pkId: bigint; close: (wantsMore: boolean) => void }) => (
  <Fetched fetch={() => room.pk.fetchResult(pkId)} class={`in-room w-73.75 rounded-sheet bg-linear-to-br text-ink ${looks.draw.card}`}>
    {(teams) => <Outcome room={room} teams={teams} close={close} />}
  </Fetched>
);

function Outcome({ room, teams, close }: { room: Room; teams: readonly TeamPkInfo[]; close: (wantsMore: boolean) => void }) {
  // Decides both the label of the button and what it closes with, so the two can't disagree: a
  // manager's button resolves to true and starts a new round, anybody else's to false.
  const isManager = room.roles.isManager.value;
  // Points of 5 and 12 give 'right'. Equal points give undefined, which leads to the draw colours,
  // no title picture and the Draw body.
  const winner = winnerOf(teams);
  const { card, button } = looks[winner ?? 'draw'];
  // Stays undefined in a draw, so the best receiver and the givers are read from the winning team
  // alone.
  const best = winner && teamOf(teams, winner);
  return (
    <div class={`relative w-73.75 text-white ${winner ? 'pt-25' : 'pt-9'}`}>
      {winner && <Picture name="assets/channel/in_channel_pk_result_top_title.webp" class="absolute inset-x-0 top-0 z-1 h-32 w-full" />}
      <div class={`flex flex-col items-center gap-4 rounded-sheet bg-linear-to-br px-4 pt-9 pb-4 ${card}`}>
        <ResultBar scores={[scoreOf(teams, 'left'), scoreOf(teams, 'right')]} winner={winner} />
        {winner ? <Winners mvp={best?.mvp} givers={best?.guardList ?? []} /> : <Draw />}
        <button type="button" class={`pressable h-12 w-full rounded-full font-semibold ${button}`} onClick={() => close(isManager)}>
          {lookupMessage(isManager ? 'in_channel_pk_result_start_new_round' : 'close')}
        </button>
      </div>
    </div>
  );
}

/**
 * Each side keeps 74 pixels for its number. With 10 against 90 the left ground should slide away
 * by 90% of the bar, 234 of 260 pixels at a 16 pixel root size, but it is held at 260 - 74 = 186.
 * The badge of the winner hangs below the end that belongs to their side.
 */
const ResultBar = ({ scores, winner }: { scores: readonly [number, number]; winner?: PkSide }) => (
  <div class="relative w-65">
    <ScoreBar scores={scores} colours={teamColours} least={74} edges={[8, 8]} class="h-5 overflow-y-clip rounded-full text-base">
      <Picture name="assets/channel/progress_center_light.webp" class="absolute -inset-e-1.25 h-5 w-2.5" />
    </ScoreBar>
    {winner && (
      <Picture
        name={`assets/channel/in_channel_pk_result_win_${winner}.webp`}
        class={`absolute top-6 h-6 ${winner === 'left' ? '-inset-s-1' : '-inset-e-1'}`}
      />
    )}
  </div>
);

const Draw = () => (
  <>
    <Picture name="assets/channel/in_channel_pk_result_draw.webp" class="size-30" />
    <p class="line-clamp-6 min-h-25 text-center font-medium text-sm">{lookupMessage('in_channel_pk_draw_content')}</p>
  </>
);

const Block = ({ title, children }: { title: string; children: ComponentChildren }) => (
  <section class="flex w-full flex-col items-center gap-2 rounded-card bg-black/20 px-2 py-3">
    <h3 class="font-medium text-xs">{title}</h3>
    {children}
  </section>
);

/**
 * The place in this list is the rank among the givers, while the order class sets where it stands:
 * second, first, third along the row. The frame also serves as the key, so no two entries may
 * share one. The first entry has no picture for an empty place.
 */
const podium: readonly { order: string; size: number; frame: PictureName; empty?: PictureName }[] = [
  { order: 'order-2', size: 60, frame: 'assets/channel/in_channel_pk_result_cont_boss_1.webp' },
  {
    order: 'order-1',
    size: 45,
    frame: 'assets/channel/in_channel_pk_boss_result_cont_border_2.png',
    empty: 'assets/channel/in_channel_pk_boss_result_empty_2.png',
  },
  {
    order: 'order-3',
    size: 45,
    frame: 'assets/channel/in_channel_pk_boss_result_cont_border_3.png',
    empty: 'assets/channel/in_channel_pk_boss_result_empty_3.png',
  },
];

/** Who got most in the team that has won, and the three who gave most to it. */
function Winners({ mvp, givers }: { mvp?: PkUserInfo; givers: readonly PkUserInfo[] }) {
  // Without a best receiver the avatar is asked for with uid 0n and the name stays blank; the
  // block itself remains.
  return (
    <>
      <Block title={lookupMessage('in_channel_pk_win_team_mvp')}>
        <span class="relative grid place-items-center pt-4 pb-2">
          <Picture name="assets/channel/in_channel_pk_result_light_bg.webp" class="absolute h-27 w-42" />
          <AvatarImage uid={mvp?.userInfo?.uid ?? 0n} size={75} class="relative rounded-full border-2 border-gold-pale" />
          <Picture name="assets/channel/in_channel_pk_result_mvp_hats.webp" class="absolute top-0 size-7" />
          <Picture name="assets/channel/in_channel_pk_result_mvp_foot.webp" class="absolute bottom-0 h-6" />
        </span>
        <span dir="auto" class="line-clamp-2 text-center font-medium text-xs">
          {mvp?.userInfo?.nickname}
        </span>
      </Block>
      <Block title={lookupMessage('in_channel_pk_win_team_cont')}>
        <div class="flex items-end justify-center gap-3">
          {podium.map(({ order, size, frame, empty }, index) => {
            // The list may hold fewer than three. With one giver, the first place shows them and
            // the other two show their empty pictures; with none, only those two are left.
            const person = givers[index]?.userInfo;
            // Also what allows the empty! below: past this line there is a person or an empty
            // picture.
            if (!person && !empty) return null;
            // The box is larger than the avatar to make room for the frame around it. Size 60
            // gives a box of 78 by 90 with the avatar 22.8 pixels from the top; size 45 gives 58.5
            // by 67.5 and 17.1.
            return (
              <span key={frame} class={`flex w-18 flex-col items-center gap-1 ${order}`}>
                <span class="relative flex justify-center" style={{ width: size * 1.3, height: size * 1.5, paddingTop: size * 0.38 }}>
                  {person && <AvatarImage uid={person.uid} size={size} class={`rounded-full ${index ? '' : 'border border-gold-pale'}`} />}
                  <Picture name={person ? frame : empty!} class="absolute inset-0 size-full" />
                </span>
                <span dir="auto" class="h-4 w-full truncate text-center text-2xs">
                  {person?.nickname}
                </span>
              </span>
            );
          })}
        </div>
      </Block>
    </>
  );
}
