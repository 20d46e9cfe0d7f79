import { configurationOf } from '#core/appConfiguration';
import { unaryCall } from '#core/rpc';
import { myProfile } from '#features/account';
import { sendMessage, userPeer } from '#features/chat';
import { chosenTags } from '#features/profile/gameCards/gameCard';
import { lookupMessage } from '#l10n';
import { formatIgnoringPound } from '#l10n/serverText';
import { ConfigType } from '#proto/app/configuration_pb';
import { Gender } from '#proto/core/enums_pb';
import type { TagCollection } from '#proto/core/tags/tags_pb';
import type { UserInfo } from '#proto/core/user_pb';
import { Friendship } from '#proto/friendship/friendship_pb';
import { SendMessageSource } from '#proto/messenger/messenger_pb';
import { showActionSheet, showLocalizedToast } from '#ui/overlay';

/** A line among players: to a man about how he plays, to a woman about how one plays oneself. */
export function playersGreeting(isMan: boolean, card: TagCollection | undefined): string {
  const [hero] = chosenTags(card, 'hero');
  const [rank] = chosenTags(card, 'rank');
  if (hero) return lookupMessage(isMan ? 'teammate_matching_say_hi_to_man_hero' : 'teammate_matching_say_hi_to_woman_hero', { hero });
  if (rank) return lookupMessage(isMan ? 'teammate_matching_say_hi_to_man_rank' : 'teammate_matching_say_hi_to_woman_rank', { rank });
  return lookupMessage(isMan ? 'teammate_matching_say_hi_to_man' : 'teammate_matching_say_hi_to_woman');
}

/** The service words first lines by who speaks to whom. */
async function readyLine(isMan: boolean): Promise<string> {
  const { imRandomMsgConfig } = (await configurationOf(ConfigType.IM_RANDOM_MSG)) ?? {};
  const {
    maleToMaleMsg = [],
    maleToFemaleMsg = [],
    femaleToMaleMsg = [],
    femaleToFemaleMsg = [],
  } = imRandomMsgConfig?.imRandomMsgHomeConfig ?? {};
  const byMen = myProfile.peek()?.userInfo?.gender === Gender.MALE;
  const lines = isMan ? (byMen ? maleToMaleMsg : femaleToMaleMsg) : byMen ? maleToFemaleMsg : femaleToFemaleMsg;
  return formatIgnoringPound(lines[Math.floor(Math.random() * lines.length)]);
}

async function greetingFor({ gender }: UserInfo, tags: TagCollection | undefined): Promise<string> {
  const isMan = gender === Gender.MALE;
  const [rank] = isMan ? chosenTags(tags, 'rank') : [];
  if (rank && Math.random() < 0.5) return lookupMessage('teammate_matching_say_hi_to_man_rank', { rank });
  return (await readyLine(isMan)) || lookupMessage(isMan ? 'teammate_matching_say_hi_to_man' : 'teammate_matching_say_hi_to_woman');
}

/** Writes a first line to a player. That it was said is told at once, also when it leaves later. */
export async function greetPlayer(player: UserInfo, tags: TagCollection | undefined): Promise<void> {
  showLocalizedToast('teammate_sayHi_toast');
  const content = { case: 'textMessage', value: { content: await greetingFor(player, tags) } } as const;
  await sendMessage(userPeer(player.uid, player.nickname), { content }, { source: SendMessageSource.SAY_HI });
}

/** Answers a card of the wall with chosen words, which its writer finds in the conversation below the card. True once they are sent. */
export async function answerCard(postId: bigint): Promise<boolean> {
  const { words } = await unaryCall(Friendship.method.getWantedTapWords, {});
  const chosen = await showActionSheet(
    words.map(({ tapWord: label }) => ({ label })),
    { label: 'channel_user_say_hi', inRoom: true },
  );
  const word = words.find(({ tapWord }) => tapWord === chosen?.label);
  if (!word) return false;
  await unaryCall(Friendship.method.tapWantedPost, { postId, imContentKey: word.imContentKey });
  showLocalizedToast('play_wall_poke_success_toast');
  return true;
}
