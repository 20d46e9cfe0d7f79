/*
 * Shows a small teaser of people playing one game, first from what the last visit kept and then
 * from the service's answer. Both arrive through the same callback into one signal, and the
 * section appears once that signal holds enough people. Its button opens the full page with this
 * game's tab selected.
 */
import { useSignal } from '@preact/signals';
import { useEffect } from 'preact/hooks';
import { openPage } from '#core/pages';
import { unaryCall } from '#core/rpc';
import { lookupMessage } from '#l10n';
import { GetChannelRecommendUserListRespSchema } from '#proto/topic_channel/recommended_users_pb';
import { TopicChannel } from '#proto/topic_channel/topic_channel_pb';
import { Picture } from '#ui/pictures/Picture';
import { showLastVisitFirst } from '../lastVisit';
import { SmallGamerCard } from './GamerCard';
import type { Gamer } from './gamers';

const SOURCE = 59;
/**
 * Both the number asked for and the least that is drawn: two people give no section at all. The
 * grid below has three fixed columns, so the two must change together.
 */
const SHOWN = 3;

/** Three people who play this game in a room now, and the way to all others; nothing when there are fewer. */
export function GamersPreview({ game }: { game: string }) {
  const gamers = useSignal<readonly Gamer[]>([]);
  useEffect(() => {
    // A function, not a running request: showLastVisitFirst calls it after it has tried to show
    // what was kept.
    const ask = () => unaryCall(TopicChannel.method.getChannelRecommendUserList, { filterIds: [game], limit: SHOWN }, { silent: true });
    // The game id in the name keeps the games' stored answers apart. The callback can run twice,
    // and the later answer replaces the kept one, so a section drawn from the last visit vanishes
    // if fewer people come back.
    showLastVisitFirst(`gamers/${game}`, GetChannelRecommendUserListRespSchema, ask, ({ userList }) => {
      gamers.value = userList;
    }).catch(() => {}); // the rooms are there all the same
  }, [game]);
  if (gamers.value.length < SHOWN) return null;
  return (
    <section aria-label={lookupMessage('in_room_gamers_page_title')} class="mt-3 rounded-card bg-link/15 px-2.5 pb-2.5">
      <div class="flex min-h-11 items-center justify-between px-1">
        <h3 class="font-bold text-sm">{lookupMessage('in_room_gamers_page_title')}</h3>
        <button
          type="button"
          class="pressable touch-target flex items-center font-semibold text-link text-xs"
          onClick={() => void openPage('home/in_room_gamers', { mlbb_channel_mode: game })}
        >
          {lookupMessage('more')}
          <Picture name="assets/home/icon_line_chevron-right.webp" class="size-3" />
        </button>
      </div>
      <div class="grid grid-cols-3 gap-2">
        {gamers.value.map((gamer) => (
          <SmallGamerCard key={String(gamer.userInfo?.uid)} gamer={gamer} source={SOURCE} />
        ))}
      </div>
    </section>
  );
}
