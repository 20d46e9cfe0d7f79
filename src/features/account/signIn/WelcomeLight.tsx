import { Picture } from '#ui/pictures/Picture';

/** The light of the first page, behind the top of those that follow it. The page around it needs `isolate` and clear bars. */
export const WelcomeLight = () => (
  <Picture name="assets/login/login_top_bg.webp" fit="fill" class="-z-1 pointer-events-none absolute inset-x-0 top-0 h-55 w-full" />
);
