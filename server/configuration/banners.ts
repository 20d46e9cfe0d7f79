/** Pictures that lead somewhere, by the place where the app shows them. `link` is a page link, "" leads nowhere. */
export interface BannerData {
  scene: number;
  name: string;
  icon: string;
  colours: readonly [string, string];
  link: string;
}

export const banners: readonly BannerData[] = [];
