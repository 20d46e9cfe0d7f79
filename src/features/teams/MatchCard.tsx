/*
 * Draws one recommended player with face, name and place, a comparison with the person looking,
 * and buttons to follow or greet. The comparison first finds out what is known: a hero
 * recommendation, a power that matches, praise from others. That decides how many tiles there is
 * room for, which combo is drawn and whether the reasons are listed. Greeting and opening the
 * profile are left to the parent, while following is done here.
 */
import { contactOf, followUser, isFollowing } from '#features/contacts';
import { GenderSign } from '#features/people/GenderSign';
import { gamePictureUrl } from '#features/people/gamePictures';
import { PraiseTags } from '#features/people/PraiseTags';
import { praisesOf } from '#features/people/praises';
import { WornMedals } from '#features/people/WornMedals';
import { fieldsOfCard } from '#features/profile/gameCards/gameCard';
import { type GameTile, gameTilesOf } from '#features/profile/gameCards/tiles';
import { lookupMessage } from '#l10n';
import type { TagCollection } from '#proto/core/tags/tags_pb';
import { type DailyRecommendUser, PlaymateRecommendReasonType } from '#proto/friendship/recommendations_pb';
import { showRequestError } from '#ui/overlay';
import { AvatarImage } from '#ui/pictures/AvatarImage';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { Picture } from '#ui/pictures/Picture';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { HeroCombo, PowerCombo, powersOf } from './combos';

interface MatchCardProps {
  player: DailyRecommendUser;
  onGreet: () => void;
  /**
   * Called from here only for clicks without a pointer, such as those from a keyboard.
   */
  openProfile: () => void;
}

/** One of the players of the day: who they are, how they play, and how well the two would go together. */
export function MatchCard({ player, onGreet, openProfile }: MatchCardProps) {
  const { userInfo, tags, onlineStatus, placeName } = player;
  // The player must come with userInfo; without it this line throws and nothing is drawn.
  const { uid, nickname, gender, signature } = userInfo!;
  // On the face, a `detail` of 0 marks a click made by keyboard or assistive technology, and only
  // that opens the profile here. A pointer click counts from 1 and is ignored by this handler.
  return (
    <div class="relative isolate flex size-full flex-col items-center gap-3 overflow-hidden px-6 pt-6 pb-6 text-center">
      {tags && (
        <NetworkImageView
          address={gamePictureUrl(tags.id, 'game_user_profile')}
          class="mask-b-from-40% absolute! inset-x-0 top-0 -z-10 h-1/3 w-full"
        />
      )}
      <button type="button" data-face aria-label={nickname} class="shrink-0" onClick={({ detail }) => !detail && openProfile()}>
        <AvatarImage
          uid={uid}
          size={82}
          class="rounded-full border-2 border-white [@media(max-height:640px)]:size-14! [@media(min-height:800px)]:size-32!"
        />
      </button>
      <div class="flex max-w-full shrink-0 flex-col items-center gap-1">
        <h2 class="flex max-w-full items-center gap-1 font-bold text-base">
          <WornMedals uid={uid} />
          <bdi class="truncate">{nickname}</bdi>
          <GenderSign gender={gender} class="size-4" />
        </h2>
        <p class="flex min-h-4.5 max-w-full items-center gap-1.5 font-semibold text-accent text-xs">
          {onlineStatus?.isOnline && lookupMessage('online')}
          {placeName && (
            <span class="flex min-w-0 items-center gap-px">
              <Picture name="assets/group/ic_positioning.webp" class="size-3 shrink-0" />
              <bdi class="truncate">{placeName}</bdi>
            </span>
          )}
        </p>
      </div>
      {/* On a short phone it ends sooner, and the buttons stay whole. */}
      <div class="flex min-h-0 w-full flex-1 flex-col items-center gap-3 overflow-hidden">
        {tags && <Comparison player={player} card={tags} />}
        <p dir="auto" class="text-deep/70 text-sm">
          {signature}
        </p>
      </div>
      <div class="flex w-full shrink-0 gap-2 *:flex-auto">
        {!isFollowing(contactOf(uid).value?.relation ?? 0) && (
          <CapsuleButton
            look="quiet"
            class="px-2! text-sm!"
            icon={<Picture name="assets/my/ico_other_follow.webp" class="size-5" />}
            onPress={() => followUser(uid, 'team_mate').catch(showRequestError)}
          >
            {lookupMessage('follow')}
          </CapsuleButton>
        )}
        <CapsuleButton class="px-2! text-sm!" icon={<Picture name="assets/teammate/im_hi.webp" class="size-5" />} onPress={onGreet}>
          {lookupMessage('channel_user_say_hi')}
        </CapsuleButton>
      </div>
    </div>
  );
}

/** What others say of the player, how well both go together; and where neither is known, why they are proposed. */
function Comparison({ player: { userInfo, recommendReason }, card }: { player: DailyRecommendUser; card: TagCollection }) {
  // From here on `player` is the user info, not the whole recommendation.
  const player = userInfo!;
  const heroes = recommendReason.find(({ type }) => type === PlaymateRecommendReasonType.RECOMMEND_HERO);
  // A hero recommendation is enough by itself; otherwise the powers must be close enough to give a
  // percentage.
  const goesWell = heroes !== undefined || powersOf(card).percent !== undefined;
  // Until the praises are known they count as none. When they arrive, the signal has the card
  // drawn again.
  const { times = 0, said = [] } = praisesOf(player.uid).value ?? {};
  // Praise and a match need room below the tiles. A player without a signature may start with up
  // to 6 tiles and go down to 3 once praise arrives.
  const isPraised = said.length > 0;
  // Who says nothing of themselves leaves place for more.
  const most = goesWell || isPraised ? 3 : player.signature ? 4 : 6;
  // The hero reason is left out, as HeroCombo shows it. A missing or empty text becomes an empty
  // list, which flatMap drops, while a text stays whole because flatMap only opens arrays.
  const reasons = recommendReason.flatMap(({ type, reason }) =>
    type === PlaymateRecommendReasonType.RECOMMEND_HERO ? [] : reason?.value || [],
  );
  // Heroes go either into HeroCombo or into the tiles, not both. The reasons are listed as soon as
  // either a match or praise is missing, and are numbered only from two on, so a single one stands
  // without "1.". They are keyed by their text, so the texts should differ.
  return (
    <>
      <Tiles card={card} reasons={recommendReason} most={most} withHeroes={!heroes} />
      <PraiseTags uid={player.uid} class="max-w-full" lead={<Likes times={times} />} />
      {heroes ? <HeroCombo player={player} reason={heroes} /> : <PowerCombo player={player} card={card} />}
      {!(goesWell && isPraised) && reasons.length > 0 && (
        <ol class="w-full shrink-0 text-start text-gold text-xs">
          {reasons.map((reason, place) => (
            <li key={reason}>{reasons.length > 1 ? `${place + 1}. ${reason}` : reason}</li>
          ))}
        </ol>
      )}
    </>
  );
}

/** "Got 12 👍 GG from games" */
const Likes = ({ times }: { times: number }) => (
  <span class="flex items-center gap-0.5 font-semibold text-deep">
    {lookupMessage('on_mic_comment_profile_like_it_left', { n: times })}
    <Picture name="assets/my/img_like.webp" class="size-4" />
    {lookupMessage('on_mic_comment_profile_like_it_right')}
  </span>
);

interface TilesProps {
  card: TagCollection;
  reasons: DailyRecommendUser['recommendReason'];
  /**
   * An upper bound: a card with few facts gives fewer tiles.
   */
  most: number;
  /**
   * False when the heroes have a box of their own below the tiles.
   */
  withHeroes: boolean;
}

/** What speaks for a player, each in a box of its own: three side by side, others in pairs */
function Tiles({ card, reasons, most, withHeroes }: TilesProps) {
  const known = gameTilesOf(card, reasons, { most, withHeroes });
  // With one game tile or none, the card's own fields fill up the row. One known tile, five fields
  // and a limit of 3 give 1 + 2 = 3 tiles; two known tiles stay two, even if there is room for
  // more.
  const tiles: GameTile[] = known.length > 1 ? known : [...known, ...fieldsOfCard(card)].slice(0, most);
  // A single tile takes the full width and three share one row. Other counts go in pairs, so 4
  // make two rows and 6 make three.
  const columns = tiles.length === 1 ? '' : tiles.length === 3 ? 'grid-cols-3' : 'grid-cols-2';
  return (
    <ul class={`grid w-full shrink-0 gap-2 ${columns}`}>
      {tiles.map((tile) => (
        <Tile key={tile.label ?? tile.value} {...tile} />
      ))}
    </ul>
  );
}

/** A number says what it counts; a sign is explained by its name. What the player is proposed for stands out. */
const Tile = ({ label, value, picture, pictures = picture ? [picture] : [], isReason }: GameTile) => {
  // A single `picture` has become a list of one by the default above, so only the list is checked.
  // With signs, the value moves to the small line and the label isn't shown. Without them, a value
  // such as "120" stands large above its label.
  const hasSign = pictures.length > 0;
  return (
    <li
      class={`flex min-h-14 min-w-0 flex-col items-center justify-end gap-0.5 rounded-chip px-1 py-1.5 ${isReason ? 'bg-gold/10' : 'bg-fill'}`}
    >
      <span class="flex min-h-0 max-w-full flex-1 items-center gap-0.5 truncate font-semibold text-base">
        {hasSign ? pictures.map((sign) => <Picture key={sign} name={sign} class="size-6 shrink-0 rounded-full" />) : value}
      </span>
      <span class="line-clamp-2 text-2xs">{hasSign ? value : label}</span>
    </li>
  );
};
