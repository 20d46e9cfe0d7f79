import { Medal } from './badges';
import { medalsOf, standingOf } from './standing';

/** The medals that a person wears, beside their name. */
export const WornMedals = ({ uid }: { uid: bigint }) => (
  <>
    {medalsOf(standingOf(uid).value).map((medal) => (
      <Medal key={String(medal.id)} medal={medal} height={14} />
    ))}
  </>
);
