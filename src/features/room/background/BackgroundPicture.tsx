import { Animation } from '#ui/animation/Animation';

/** Whether it is an animation */
export const moves = (address: string) => /\.(json|zip|svga|mp4|vap)(?:$|[?#])/i.test(address);

/** What lies behind a room: a picture, or an animation that goes on and on. It fills the place that it is given. */
export const BackgroundPicture = ({ address, class: className = '' }: { address: string; class?: string }) =>
  moves(address) ? (
    <div class={`${className} grid size-full *:size-full`}>
      <Animation key={address} address={address} fit="cover" />
    </div>
  ) : (
    <img src={address} alt="" draggable={false} class={`${className} size-full object-cover`} />
  );
