import { Picture } from '#ui/pictures/Picture';

/** Circles round the logo, with things on them. They come after the page: it shall be there at once. */
export default function Orbits() {
  return (
    <Picture
      name="assets/login/login_orbits.webp"
      class="pointer-events-none absolute start-1/2 top-[-145px] ms-[-195px] h-110 w-97.5 max-w-none"
    />
  );
}
