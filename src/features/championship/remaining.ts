/*
 * Turns a number of seconds into clock text, with negative input shown as zero.
 */
import { twoDigits } from '#core/clock';

/** Hours, minutes and seconds: "01:05:09" */
export const remainingText = (seconds: number): string => {
  const left = Math.max(0, Math.floor(seconds));
  return [left / 3600, (left / 60) % 60, left % 60].map(twoDigits).join(':');
};
