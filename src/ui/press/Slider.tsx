interface SliderProps {
  value: number;
  min?: number;
  max?: number;
  step?: number | 'any';
  /** What it sets, where no text beside it says so */
  label?: string;
  /** The value in words, where the number alone says little: "1:05 / 3:20" */
  valueText?: string;
  disabled?: boolean;
  /** While the finger moves */
  onInput: (value: number) => void;
  /** When it lets go */
  onChange?: (value: number) => unknown;
  /** Up to where something is there already, such as the loaded part of a film */
  loaded?: number;
  class?: string;
}

/** A value out of a range, set by dragging, by a tap on the line, or with the arrow keys. It takes the width it is given. */
export function Slider({
  value,
  min = 0,
  max = 100,
  onInput,
  onChange,
  label,
  valueText,
  loaded = min,
  class: className = '',
  ...rest
}: SliderProps) {
  const part = (of: number) => `${max > min ? Math.min(1, Math.max(0, (of - min) / (max - min))) * 100 : 0}%`;
  return (
    <input
      type="range"
      min={min}
      max={max}
      value={value}
      aria-label={label}
      aria-valuetext={valueText}
      class={`slider ${className}`}
      style={{ '--part': part(value), '--loaded': part(loaded) }}
      onInput={({ currentTarget }) => onInput(Number(currentTarget.value))}
      onChange={onChange && (({ currentTarget }) => void onChange(Number(currentTarget.value)))}
      {...rest}
    />
  );
}
