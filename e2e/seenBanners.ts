import { bannersOf, HOME_PAGE_POP_UPS } from '#server/configuration/banners';

/** What the app keeps once home has shown all its banners of today. */
export const seenBanners = (): string[] => [
  new Date().toDateString(),
  ...bannersOf(HOME_PAGE_POP_UPS, 'en').map(({ bannerId }) => `${bannerId}`),
];
