interface ScrimProps {
  dimmed: boolean;
  /** Words stand right on it: it is so dark that nothing behind it mixes with them. */
  isGround?: boolean | undefined;
  onTap: () => void;
}

/** What lies between a sheet or dialog and the page behind it. Keyboards and screen readers use "back" instead. */
export function Scrim({ dimmed, isGround, onTap }: ScrimProps) {
  return (
    <button
      type="button"
      tabIndex={-1}
      aria-hidden="true"
      class={`scrim ${isGround ? 'bg-black/80' : dimmed ? 'bg-scrim' : ''}`}
      onClick={onTap}
    />
  );
}
