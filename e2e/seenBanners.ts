import { bannersOf, HOME_PAGE_POP_UPS } from '#server/configuration/banners';

/** What the app keeps once home has shown all its banners of today, in the languages of the journeys. */
export const seenBanners = (): string[] => [
  new Date().toDateString(),
  ...['en', 'ar'].flatMap((language) => bannersOf(HOME_PAGE_POP_UPS, language).map(({ imageUri }) => imageUri!)),
];
