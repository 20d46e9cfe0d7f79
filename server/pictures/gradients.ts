/**
 * Colours that are neighbours: others turn grey where they meet. The app has the same under the same names, and `theme.css`
 * says what each is for.
 */
export const gradients = {
  brand: ['19E59D', '0E8FD0'],
  play: ['4D88FF', '7A5CFF'],
  party: ['FF3C8C', '7A5CFF'],
  warm: ['FF9900', 'FF3C8C'],
  gold: ['FFDB8B', 'FFB627'],
  deep: ['2B2150', '15102B'],
} as const;
