import type { ComponentType } from 'preact';
import { lookupMessage } from '#l10n';
import type { Payload } from '#proto/messenger/message_pb';
import type { ChatMessage } from '../store/message';
import { Bubble } from './Bubble';
import { CallCard } from './CallCard';
import { ComposedCard } from './ComposedCard';
import { ConfidantCard } from './ConfidantCard';
import type { Card, CardProps, ContentCase } from './card';
import { StickerCard, ThrowCard } from './emojiCards';
import { FollowerGreeting } from './FollowerGreeting';
import { GameCardMessage } from './GameCardMessage';
import { GameInviteCard, GroupGameInviteCard } from './GameInviteCard';
import { GiftMessageCard } from './GiftMessageCard';
import { GroupInviteCard } from './GroupInviteCard';
import { ImageTextCard, SmallImageTextCard } from './ImageTextCards';
import { LinkCard } from './LinkCard';
import { ClubNotice, CoupleNotice, FriendsNotice, GroupSystemNotice, OfficialNotice } from './notices';
import { OrderNewsCard } from './OrderNewsCard';
import { PictureCard } from './PictureCard';
import { QuestionCard } from './QuestionCard';
import { RelationInviteCard } from './RelationInviteCard';
import { ReplyCard } from './ReplyCard';
import { RoomShareCard } from './RoomShareCard';
import { ShareCard } from './ShareCard';
import { TipNotice } from './TipNotice';
import { MatchCard, TeamApplicationCard, TeamInviteCard } from './TournamentCards';
import { MentionCard, ServiceMarkupCard, ServiceTextCard, TextCard } from './textCards';
import { VideoCard } from './VideoCard';
import { VideoMemoryCard } from './VideoMemoryCard';
import { VoiceCard } from './VoiceCard';
import { WantedPostCard } from './WantedPostCard';

type Cards = { readonly [Case in ContentCase]?: Card<Case> };

/** What people say, in speech bubbles */
const bubbles = {
  textMessage: TextCard,
  atMessage: MentionCard,
  replyMessage: ReplyCard,
  audioMessage: VoiceCard,
  callRecord: CallCard,
  localizableMessage: ServiceTextCard,
  localizableHtmlMessage: ServiceMarkupCard,
  ovoChat: ({ value, ...rest }) => <ServiceTextCard {...rest} value={value.text!} />,
  relationBindMsg: RelationInviteCard,
  newFollowerMessage: FollowerGreeting,
  tapWantedMessage: WantedPostCard,
} satisfies Cards;

/** What people show */
const things = {
  imageMessage: PictureCard,
  videoMessage: VideoCard,
  powerEmoji: StickerCard,
  gifEmojiMessage: ThrowCard,
  channelShareMessage: RoomShareCard,
  gameInviteMessage: GameInviteCard,
  groupGameInviteMessage: GroupGameInviteCard,
  gameTagMessage: GameCardMessage,
  championGameInvite: TeamInviteCard,
  championTeamApply: TeamApplicationCard,
  championMatch: MatchCard,
  closeFriendInvitationMessage: ConfidantCard,
  question: QuestionCard,
  commonShareMessage: ShareCard,
  commonShareMessageV2: ComposedCard,
  linkContentMessage: LinkCard,
  imageTextV2: SmallImageTextCard,
  imGiftMessage: GiftMessageCard,
  groupInviteMessage: GroupInviteCard,
} satisfies Cards;

/** What happened. It stands in the middle, without a sender. */
const notices = {
  officialChatMessage: OfficialNotice,
  groupClubMessage: ClubNotice,
  groupSystemMessage: GroupSystemNotice,
  coupleMessage: CoupleNotice,
  imageText: ImageTextCard,
  accompanyOrderSystemMessage: OrderNewsCard,
} satisfies Cards;

/** A new kind gets a card above, or stands among those that need none: orders to the device, and what nobody sends any more. */
const cards: { readonly [Case in ContentCase]: Card<Case> | undefined } = {
  ...bubbles,
  ...things,
  ...notices,
  delete: undefined,
  deleted: undefined,
  followInviteMsg: undefined,
  linkMessage: undefined,
  newMemberMessage: undefined,
  notShowMessage: undefined,
  pullLogMessage: undefined,
  trueWord: undefined,
  updateMessages: undefined,
  welcomeMessage: undefined,
};

const UnsupportedCard = ({ mine }: Pick<CardProps, 'mine'>) => (
  <Bubble mine={mine}>
    <button type="button" class="pressable text-start" onClick={() => location.reload()}>
      {lookupMessage('im_not_support_message')}
    </button>
  </Bubble>
);

export interface FoundCard {
  /** A thing stands further from the face than a bubble, and a notice has none. */
  look: 'bubble' | 'thing' | 'notice';
  view: ComponentType<CardProps>;
}

/** What was said between two people, and is now only told of. */
function noticeInstead({ content }: Payload): ComponentType<never> | undefined {
  if (content.case === 'newFollowerMessage' && content.value.becomeFriends) return FriendsNotice;
  // One without words leaves no trace.
  return content.case === 'ovoChat' && (content.value.isCard || !content.value.text) ? VideoMemoryCard : undefined;
}

/** What shows a message of this kind. One that a newer app has sent says that it can't be shown. */
export function cardOf({ kind, payload }: ChatMessage): FoundCard {
  if (kind === 'tip') return { look: 'notice', view: TipNotice };
  const notice = noticeInstead(payload) as ComponentType<CardProps> | undefined;
  if (notice) return { look: 'notice', view: notice };
  const view = cards[kind as ContentCase] as ComponentType<CardProps> | undefined;
  if (!view) return { look: 'bubble', view: UnsupportedCard };
  return { look: kind in bubbles ? 'bubble' : kind in things ? 'thing' : 'notice', view };
}
