interface ScrimProps {
  dimmed: boolean;
  onTap: () => void;
}

/** What lies between a sheet or dialog and the page behind it. Keyboards and screen readers use "back" instead. */
export function Scrim({ dimmed, onTap }: ScrimProps) {
  return <button type="button" tabIndex={-1} aria-hidden="true" class={`scrim ${dimmed ? 'bg-scrim' : ''}`} onClick={onTap} />;
}
