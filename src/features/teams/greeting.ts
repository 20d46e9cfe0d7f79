import { unaryCall } from '#core/rpc';
import { sendMessage, userPeer } from '#features/chat';
import { lookupMessage } from '#l10n';
import { Gender } from '#proto/core/enums_pb';
import type { TagCollection } from '#proto/core/tags/tags_pb';
import type { UserInfo } from '#proto/core/user_pb';
import { Friendship } from '#proto/friendship/friendship_pb';
import { SendMessageSource } from '#proto/messenger/messenger_pb';
import { showActionSheet, showLocalizedToast } from '#ui/overlay';

/** What somebody says of how they play: "Mythic", "Mid lane". */
export const chosenTags = (tags: TagCollection | undefined, sectionId?: string): string[] =>
  (tags?.sections ?? [])
    .filter(({ id }) => !sectionId || id === sectionId)
    .flatMap(({ tagsSelectorInput }) => tagsSelectorInput?.tags ?? [])
    .flatMap(({ selected, localizedName }) => (selected ? localizedName : []));

/** A line among players: to a man about how he plays, to a woman about how one plays oneself. */
export function playersGreeting(isMan: boolean, card: TagCollection | undefined): string {
  const [hero] = chosenTags(card, 'hero');
  const [rank] = chosenTags(card, 'rank');
  if (hero) return lookupMessage(isMan ? 'teammate_matching_say_hi_to_man_hero' : 'teammate_matching_say_hi_to_woman_hero', { hero });
  if (rank) return lookupMessage(isMan ? 'teammate_matching_say_hi_to_man_rank' : 'teammate_matching_say_hi_to_woman_rank', { rank });
  return lookupMessage(isMan ? 'teammate_matching_say_hi_to_man' : 'teammate_matching_say_hi_to_woman');
}

function greetingFor({ gender }: UserInfo, tags: TagCollection | undefined): string {
  if (gender !== Gender.MALE) return lookupMessage('teammate_matching_say_hi_to_woman');
  const [rank] = chosenTags(tags, 'rank');
  return rank && Math.random() < 0.5
    ? lookupMessage('teammate_matching_say_hi_to_man_rank', { rank })
    : lookupMessage('teammate_matching_say_hi_to_man');
}

/** Writes a first line to a player. That it was said is told at once, also when it leaves later. */
export function greetPlayer(player: UserInfo, tags: TagCollection | undefined): void {
  const content = { case: 'textMessage', value: { content: greetingFor(player, tags) } } as const;
  void sendMessage(userPeer(player.uid, player.nickname), { content }, { source: SendMessageSource.SAY_HI });
  showLocalizedToast('teammate_sayHi_toast');
}

/** Answers a card of the wall with chosen words, which its writer finds in the conversation below the card. True once they are sent. */
export async function answerCard(postId: bigint): Promise<boolean> {
  const { words } = await unaryCall(Friendship.method.getWantedTapWords, {});
  const chosen = await showActionSheet(
    words.map(({ tapWord: label }) => ({ label })),
    { inRoom: true },
  );
  const word = words.find(({ tapWord }) => tapWord === chosen?.label);
  if (!word) return false;
  await unaryCall(Friendship.method.tapWantedPost, { postId, imContentKey: word.imContentKey });
  showLocalizedToast('play_wall_poke_success_toast');
  return true;
}
