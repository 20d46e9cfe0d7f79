import { useSignal } from '@preact/signals';
import { pictureOfGame } from '#features/people/gamePictures';
import { lookupMessage } from '#l10n';
import type { Tag } from '#proto/core/tags/tag_pb';
import { showSheet } from '#ui/overlay';
import { Picture } from '#ui/pictures/Picture';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { Chip } from '#ui/press/chips';
import { GAME } from './conditions';

/** The chosen ranks lie within so many that follow each other. */
const WIDEST = 3;

/** Lets somebody choose some neighbouring ranks. Gives their ids in order, or nothing when they leave. */
export const chooseRanks = (all: readonly Tag[], current: readonly string[]): Promise<readonly string[] | undefined> =>
  showSheet<readonly string[]>((sheet) => <Ranks all={all} current={current} onDone={sheet.close} />, {
    title: lookupMessage('group_verify_rank_select_dialog_title'),
  });

interface RanksProps {
  all: readonly Tag[];
  current: readonly string[];
  onDone: (ranks: readonly string[]) => void;
}

function Ranks({ all, current, onDone }: RanksProps) {
  const chosen = useSignal(current);
  const places = all.flatMap(({ id }, place) => (chosen.value.includes(id) ? place : []));
  const [first, last] = [Math.min(...places), Math.max(...places)];
  const fits = (place: number) => Math.max(last, place) - Math.min(first, place) < WIDEST;
  const idsOf = (from: number, to: number) => all.slice(from, to + 1).map(({ id }) => id);
  /** From the lowest to the highest that was chosen, all are. A tap on one of them takes it off, with those above it. */
  function toggle(place: number) {
    const range = place < first ? [place, last] : place > last ? [first, place] : place === first ? [place + 1, last] : [first, place - 1];
    const [from, to] = places.length ? range : [place, place];
    chosen.value = idsOf(from!, to!);
  }
  return (
    <div class="flex flex-col gap-8 px-4 pb-4">
      <p class="text-balance text-center text-ink-quiet text-sm">{lookupMessage('group_verify_set_rank_hint')}</p>
      <div class="flex flex-wrap gap-x-2 gap-y-3">
        {all.map(({ id, localizedName }, place) => {
          const picture = pictureOfGame(`${GAME}_rank_${place + 1}`);
          return (
            <Chip
              key={id}
              selected={place >= first && place <= last}
              disabled={!fits(place)}
              icon={picture && <Picture name={picture} class="size-5" />}
              onPress={() => toggle(place)}
            >
              {localizedName}
            </Chip>
          );
        })}
      </div>
      <CapsuleButton look="dark" wide onPress={() => onDone(idsOf(first, last))}>
        {lookupMessage('confirm')}
      </CapsuleButton>
    </div>
  );
}
