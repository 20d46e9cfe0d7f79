import { ColoredNameText } from '#ui/tell/ColoredNameText';
import { standingOf } from './standing';

interface PersonNameProps {
  uid: bigint;
  name: string;
  /** On a dark card in light surroundings */
  onDark?: boolean;
  class?: string;
}

/** A person's name in the colours that they have for it. Where a record tells the colours already, use `ColoredNameText`. */
export function PersonName({ uid, name, onDark, class: className }: PersonNameProps) {
  const colours = standingOf(uid).value?.nicknameColorsSet;
  return (
    <ColoredNameText
      name={name}
      colors={onDark ? colours?.darkNicknameColors : colours?.lightNicknameColors}
      darkColors={colours?.darkNicknameColors}
      animated={colours?.isAnimated}
      class={className}
    />
  );
}
