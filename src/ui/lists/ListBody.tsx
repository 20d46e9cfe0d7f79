import type { ComponentProps } from 'preact';
import type { CustomContainerComponentProps } from 'virtua';

/**
 * What holds the items of a virtual list. The library closes it to taps while it scrolls, which would cost all that is
 * in it a new style at the start and end of each swipe.
 */
export const ListBody = ({ style, ...rest }: CustomContainerComponentProps) => (
  <ul {...(rest as ComponentProps<'ul'>)} style={{ ...style, pointerEvents: undefined }} />
);
