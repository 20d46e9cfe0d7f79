/** A short word on a patch of colour, after a dot: "Playing". */
export const Dotted = ({ text, class: className }: { text: string; class: string }) => (
  <span class={`flex items-center gap-0.5 rounded-chip px-1.5 py-0.5 font-semibold text-2xs ${className}`}>
    <span class="size-0.75 rounded-full bg-current" />
    {text}
  </span>
);
