/*
 * Opens a sheet with the people who gave to somebody on a seat, fetched anew for that uid. The
 * answer has two parts: a list, which scrolls, and the viewer's own rank, which stays fixed in a
 * bar below it. Both are drawn by the same row, so a rank looks alike in either place. Tapping a
 * portrait leads on to that person's card.
 */
import { unaryCall } from '#core/rpc';
import { lookupMessage } from '#l10n';
import { GiftSrv } from '#proto/gift/gift_srv_pb';
import type { GetOnMicContributionListResp, GetOnMicContributionListResp_Item as Giver } from '#proto/gift/rankings_pb';
import { Fetched } from '#ui/lists/Fetched';
import { EmptyStateView } from '#ui/lists/StatePlaceholder';
import { showSheet } from '#ui/overlay';
import { AvatarImage } from '#ui/pictures/AvatarImage';
import { Picture } from '#ui/pictures/Picture';
import { CompactIconButton } from '#ui/press/CompactIconButton';
import { openUserCard } from '../../card/openUserCard';
import type { Room } from '../../room';

/** Shows who gave the charm of somebody on a seat. */
export const openSeatCharmList = (room: Room, uid: bigint): Promise<void> =>
  showSheet(() => <CharmList room={room} uid={uid} />, {
    name: 'channel_charm_list',
    title: lookupMessage('title_charm_list_dialog'),
    inRoom: true,
    trailing: (
      <CompactIconButton label={lookupMessage('tip_question_of_charm')} onPress={() => void openCharmHelp()}>
        <Picture name="assets/channel/ic_channel_charm_list_dialog_menu_help.webp" class="size-5" />
      </CompactIconButton>
    ),
  });

/**
 * Opens as a sheet of its own, without closing the list. The class `whitespace-pre-line` keeps the
 * line breaks that the translated text contains.
 */
const openCharmHelp = (): Promise<void> =>
  showSheet(
    () => (
      <div class="flex min-h-62 flex-col gap-2 px-4 pb-6">
        <h3 class="font-semibold text-base">{lookupMessage('tip_question_of_charm')}</h3>
        <p class="whitespace-pre-line text-sm">{lookupMessage('tip_answer_of_charm')}</p>
      </div>
    ),
    { name: 'channel_charm_help', title: lookupMessage('word_charm'), inRoom: true },
  );

/**
 * `Fetched` runs the request and hands the answer to the function inside it, so `Givers` is drawn
 * only with a complete response and needs no case for missing data.
 */
const CharmList = ({ room, uid }: { room: Room; uid: bigint }) => (
  <Fetched fetch={() => unaryCall(GiftSrv.method.getOnMicContributionList, { uid }, { silent: true })} class="h-76.5">
    {(givers) => <Givers room={room} givers={givers} />}
  </Fetched>
);

/**
 * An empty list shows a picture in the same fixed height, so the bar below does not move. The bar
 * itself stays even without `myRank`, only with nothing in it.
 */
function Givers({ room, givers: { list, myRank } }: { room: Room; givers: GetOnMicContributionListResp }) {
  return (
    <>
      <div class="h-63.5 overflow-y-auto">
        {list.length ? (
          <ol>
            {list.map((giver) => (
              <li key={giver.uid} class="flex h-16 items-center">
                <GiverRow room={room} giver={giver} />
              </li>
            ))}
          </ol>
        ) : (
          <EmptyStateView picture="assets/channel/ic_channel_charm_list_dialog_empty.webp" text={lookupMessage('tip_charm_list_empty')} />
        )}
      </div>
      <div class="flex h-13 items-center bg-white/5">{myRank && <GiverRow room={room} giver={myRank} />}</div>
    </>
  );
}

/**
 * The portrait is the only part that can be tapped, and as it has no text of its own, the nickname
 * serves as its label. `dir="auto"` lets each name run in its own direction.
 */
function GiverRow({ room, giver: { uid, nickname, rank, value } }: { room: Room; giver: Giver }) {
  // Ranks 1 to 3 have a picture each. Of the rest, 0 counts as unranked and shows a dash, 4 to 99
  // show as they are, and from 100 on it is "99+", isolated by `bdi` so that the plus keeps its
  // place in text that runs from right to left.
  const medal = rank >= 1 && rank <= 3;
  return (
    <div class="flex w-full items-center px-4 font-semibold text-xs">
      <span class="grid size-6 place-items-center">
        {medal ? (
          <Picture name={`assets/channel/ic_channel_charm_list_dialog_item_rank_${rank as 1 | 2 | 3}.webp`} class="size-6" />
        ) : (
          (!rank && '-') || (rank > 99 ? <bdi>99+</bdi> : rank)
        )}
      </span>
      <button type="button" aria-label={nickname} class="pressable touch-target mx-2 flex" onClick={() => void openUserCard(room, uid)}>
        <AvatarImage uid={uid} size={36} class="rounded-full" />
      </button>
      <span dir="auto" class="min-w-0 flex-1 truncate font-normal text-sm">
        {nickname}
      </span>
      {value}
      <Picture name="assets/my/ic_16_charm.webp" class="ms-1 size-4" />
    </div>
  );
}
