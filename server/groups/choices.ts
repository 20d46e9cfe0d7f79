/*
 * Holds what a group can choose from, such as topics, places and default pictures, and brings what
 * people send into the form that is stored. The lists feed both groupConfig, which tells the app
 * the choices and limits, and the functions at the end, which apply the same limits again.
 */
import type { MessageInitShape } from '@bufbuild/protobuf';
import { Code } from '@connectrpc/connect';
import type { GroupLabel, GroupTagSchema } from '#proto/group/group_info_pb';
import { refusal } from '#server/base/refusal';
import type { Service } from '#server/base/service';
import { reviewPicture } from '#server/files/review';
import { isUploaded } from '#server/files/uploads';
import { coverUrl } from '#server/pictures/pictures';
import { cities } from '#server/places/places';
import { gradients } from '#ui/pictures/plugin/colours';

/** What a group can be about: id, name, and the game whose rank or power may open it. */
const topics: readonly (readonly [bigint, string, string?])[] = [
  [1n, 'Mobile Legends', 'mobile_legends'],
  [2n, 'Free Fire', 'free_fire'],
  [3n, 'PUBG Mobile', 'pubg_mobile'],
  [4n, 'Stumble Guys', 'stumble_guys'],
  [5n, 'Singing'],
  [6n, 'Making friends'],
  [7n, 'Music'],
  [8n, 'Films and series'],
  [9n, 'Football'],
  [10n, 'Learning languages'],
  [11n, 'Food'],
  [12n, 'Just talking'],
];

/**
 * A topic that is no game gets a key for translation: "Making friends" becomes
 * group_topic_making_friends.
 */
export const groupTags: readonly (MessageInitShape<typeof GroupTagSchema> & { tagId: bigint })[] = topics.map(
  ([tagId, defaultValue, gameId = '']) => ({
    tagId,
    gameId,
    // Names of games stay as they are; everything else the app says in its own language.
    text: { id: gameId ? '' : `group_topic_${defaultValue.toLowerCase().replaceAll(' ', '_')}`, defaultValue },
  }),
);
const MOST_TAGS = 2;
const MOST_LABELS = 3;
const LABEL_LENGTH = 10;
const NAME_LENGTH = 24;

const faces = ['owl', 'star', 'rocket', 'guitar', 'hot-beverage', 'crown', 'sunflower', 'cat-face', 'fire', 'soccer-ball'];
/**
 * Group 13 gets face 13 % 10 = 3, the guitar, on ground 13 % 4 = 1, brand. A group keeps its
 * picture as long as both lists stay as they are.
 */
const grounds = [gradients.party, gradients.brand, gradients.warm, gradients.play] as const;

/** For groups whose owner has chosen no picture */
export const groupPictureOf = (id: bigint): string =>
  coverUrl(faces[Number(id % BigInt(faces.length))]!, grounds[Number(id % BigInt(grounds.length))]!, 'square');

const HOT_PLACES = 8;
/**
 * Ids are positions counted from 1, so 0 means no place. Groups store these ids: moving cities in
 * the list would move the groups.
 */
const places = cities.map(({ name: placeName }, index) => ({ placeId: BigInt(index + 1), placeName }));

/** The place that a group has chosen as its home */
export const cityOf = (placeId: bigint) => cities[Number(placeId) - 1];
export const placeNameOf = (placeId: bigint): string => cityOf(placeId)?.name ?? '';

export const groupConfig = {
  groupTags: [...groupTags],
  minSelect: 1,
  maxSelect: MOST_TAGS,
  showGroupTagIds: groupTags.map(({ tagId }) => tagId),
  labelConfig: { maxCharLength: LABEL_LENGTH, maxSelect: MOST_LABELS },
  hotPlaceConfig: { place: places.slice(0, HOT_PLACES) },
  placeConfig: { place: places },
  maxPowerValue: 10_000,
};

/**
 * Spreading splits by code points, so that an emoji made of two UTF-16 units isn't cut in half.
 */
const cut = (text: string, length: number) => [...text.trim()].slice(0, length).join('');

// What a person has chosen, as the group keeps it.

export function soundName(text: string): string {
  // Trimmed first, so a name of blanks alone is refused.
  const name = cut(text, NAME_LENGTH);
  if (!name) throw refusal(Code.InvalidArgument, 'INVALID_NAME', 'Please give the group a name');
  return name;
}

export function soundAvatar(service: Service, uid: bigint, key: string): string {
  // An empty key means no picture and passes unchecked.
  if (key && !isUploaded(service, 'image', key))
    throw refusal(Code.FailedPrecondition, 'FILE_MISSING', 'The picture didn’t arrive, please try again');
  if (key) reviewPicture(service, uid, key);
  return key;
}

/**
 * Choosing 7, 2 and 5 gives ["2","5"]: the order is that of groupTags, and unknown or repeated ids
 * fall away. They become strings because JSON can't hold a bigint.
 */
export const soundTags = (ids: readonly bigint[]): string =>
  JSON.stringify(
    groupTags
      .filter(({ tagId }) => ids.includes(tagId))
      .slice(0, MOST_TAGS)
      .map(({ tagId }) => `${tagId}`),
  );

/**
 * Empty labels go before the count, so that they don't take the place of real ones.
 */
export const soundLabels = (labels: readonly GroupLabel[]): string =>
  JSON.stringify(
    labels
      .map(({ text }) => cut(text, LABEL_LENGTH))
      .filter(Boolean)
      .slice(0, MOST_LABELS),
  );
