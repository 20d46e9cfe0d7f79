/*
 * Shows the line that leads to the tournament, with a text from the server on how it stands. That
 * text can go out of date by itself, so `useMinute` supplies a number that changes with the clock
 * while home is in view, and `useFetched` takes it as a dependency beside `round`.
 */
import { useSignal } from '@preact/signals';
import { useEffect } from 'preact/hooks';
import { openPage, pushRouteLink } from '#core/pages';
import { topPage } from '#core/pages/stack';
import { unaryCall } from '#core/rpc';
import { lookupMessage } from '#l10n';
import { ChampionService } from '#proto/champion/champion_pb';
import { useFetched } from '#ui/lists/useFetched';
import { Picture } from '#ui/pictures/Picture';
import { TapGuard } from '#ui/press/TapGuard';

const askForEntrance = async () => (await unaryCall(ChampionService.method.getEntranceV2, {}, { silent: true })).entrance;

const MINUTE_MS = 60_000;
/**
 * Whole minutes since the epoch: 60,000 to 119,999 ms all give 1. Looking twice within a minute
 * therefore writes the same value, and the signal tells nobody.
 */
const thisMinute = () => Math.floor(Date.now() / MINUTE_MS);

/** The minute in which home was last seen: the line says how many are left until the next game. */
function useMinute(): number {
  const minute = useSignal(thisMinute());
  const isInView = topPage.value?.name === 'main';
  useEffect(() => {
    // Under another page the timer is stopped and the minute stands still, so nothing is asked for
    // a line out of sight.
    if (!isInView) return undefined;
    const look = () => {
      minute.value = thisMinute();
    };
    // Looks at once on coming back; the interval alone would leave the old minute standing for up
    // to another 60 seconds.
    look();
    const timer = setInterval(look, MINUTE_MS);
    return () => clearInterval(timer);
  }, [isInView]);
  return minute.value;
}

/** The tournament, and how it stands for the person. `round` counts how often home was refreshed. */
export function TournamentEntrance({ round }: { round: number }) {
  const entrance = useFetched(askForEntrance, [round, useMinute()]);
  if (!entrance) return null;
  // Only the first button counts. If there is none, or it has no link, the tap opens the
  // tournament's own page.
  const [button] = entrance.buttons;
  return (
    <div class="px-4 pb-3">
      <TapGuard
        class="flex min-h-16 w-full items-center gap-3 rounded-card bg-gradient-party deepened px-3 py-2"
        onTap={() => (button?.jumpLink ? pushRouteLink(button.jumpLink) : openPage('championship'))}
      >
        <Picture name="assets/championship/img_trophy.webp" class="size-8 shrink-0" />
        <span class="flex min-w-0 flex-1 flex-col">
          <b class="line-clamp-2 text-sm">{lookupMessage('championship_entrance_v2_title')}</b>
          <bdi class="text-2xs text-white/80">{(entrance.colorfulTextV2 ?? entrance.colorfulText)?.value}</bdi>
        </span>
        <Picture name="assets/home/ic_arrow_right_small.webp" class="size-4 shrink-0" />
      </TapGuard>
    </div>
  );
}
