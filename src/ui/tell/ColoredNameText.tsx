import { useLayoutEffect, useRef } from 'preact/hooks';
import { wantsStillness } from '#ui/motion';
import { GradientText } from './GradientText';
import { readableOnWhite } from './parseColour';

const rainbow = ['#FF0000', '#FFE500', '#1EFF00', '#00DDFF', '#9000FF', '#FF0000'];
const SWEEP_MS_PER_LETTER = 200;
const SWEEP_PAUSE_MS = 1000;

interface ColoredNameTextProps {
  name: string;
  /** The colours that the person has for the name; often none */
  colors?: readonly string[];
  /** Those in dark surroundings, where they differ */
  darkColors?: readonly string[];
  /** Lets a rainbow run through the name when it has more than three colours. */
  animated?: boolean;
  class?: string;
}

/** A person's name: plain, in its colours, or with a moving rainbow. */
export function ColoredNameText({ name, colors = [], darkColors, animated, class: className = '' }: ColoredNameTextProps) {
  const sweeps = animated && colors.length > 3;
  const text = useRef<HTMLSpanElement>(null);

  useLayoutEffect(() => {
    const element = text.current?.firstElementChild;
    if (!sweeps || !element || wantsStillness()) return;
    const letters = [...new Intl.Segmenter().segment(name)].length;
    const sweep = letters * SWEEP_MS_PER_LETTER;
    const duration = sweep + SWEEP_PAUSE_MS;
    const animation = element.animate(
      [{ backgroundPosition: '0 0' }, { backgroundPosition: '-200% 0', offset: sweep / duration }, { backgroundPosition: '-200% 0' }],
      { duration, iterations: Number.POSITIVE_INFINITY },
    );
    return () => animation.cancel();
  }, [name, sweeps]);

  if (!colors.length)
    return (
      <span dir="auto" class={`truncate ${className}`}>
        {name}
      </span>
    );
  return (
    <span ref={text} class="contents">
      <GradientText
        colors={(sweeps ? rainbow : colors).map(readableOnWhite)}
        darkColors={sweeps ? rainbow : (darkColors ?? colors)}
        class={`${sweeps ? 'bg-size-[200%_100%]' : ''} ${className}`}
      >
        {name}
      </GradientText>
    </span>
  );
}
