import type { ComponentType } from 'preact';
import { OrderCard } from '#features/companions';
import { lookupMessage } from '#l10n';
import type { ChatMessage } from '../store/message';
import { Bubble } from './Bubble';
import { CallCard } from './CallCard';
import { ComposedCard } from './ComposedCard';
import { ConfidantCard } from './ConfidantCard';
import type { Card, CardProps, ContentCase } from './card';
import { StickerCard, ThrowCard } from './emojiCards';
import { GameCardMessage } from './GameCardMessage';
import { GameInviteCard, GroupGameInviteCard } from './GameInviteCard';
import { GiftMessageCard } from './GiftMessageCard';
import { GroupInviteCard } from './GroupInviteCard';
import { ImageTextCard, SmallImageTextCard } from './ImageTextCards';
import { LinkCard } from './LinkCard';
import { ClubNotice, CoupleNotice, FollowerNotice, GroupSystemNotice, OfficialNotice } from './notices';
import { PictureCard } from './PictureCard';
import { QuestionCard } from './QuestionCard';
import { RelationInviteCard } from './RelationInviteCard';
import { ReplyCard } from './ReplyCard';
import { RoomShareCard } from './RoomShareCard';
import { ShareCard } from './ShareCard';
import { TipNotice } from './TipNotice';
import { TeamApplicationCard, TeamInviteCard } from './TournamentCards';
import { MentionCard, ServiceMarkupCard, ServiceTextCard, TextCard } from './textCards';
import { VideoCard } from './VideoCard';
import { VoiceCard } from './VoiceCard';
import { WantedPostCard } from './WantedPostCard';

type Cards = { readonly [Case in ContentCase]?: Card<Case> };

/** What people say, in speech bubbles */
const bubbles: Cards = {
  textMessage: TextCard,
  atMessage: MentionCard,
  replyMessage: ReplyCard,
  audioMessage: VoiceCard,
  callRecord: CallCard,
  localizableMessage: ServiceTextCard,
  localizableHtmlMessage: ServiceMarkupCard,
  ovoChat: ({ value, ...rest }) => <ServiceTextCard {...rest} value={value.text!} />,
  relationBindMsg: RelationInviteCard,
  tapWantedMessage: WantedPostCard,
};

/** What people show */
const things: Cards = {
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
  closeFriendInvitationMessage: ConfidantCard,
  question: QuestionCard,
  commonShareMessage: ShareCard,
  commonShareMessageV2: ComposedCard,
  linkContentMessage: LinkCard,
  imageTextV2: SmallImageTextCard,
  imGiftMessage: GiftMessageCard,
  groupInviteMessage: GroupInviteCard,
};

/** What happened. It stands in the middle, without a sender. */
const notices: Cards = {
  officialChatMessage: OfficialNotice,
  groupClubMessage: ClubNotice,
  groupSystemMessage: GroupSystemNotice,
  newFollowerMessage: FollowerNotice,
  coupleMessage: CoupleNotice,
  imageText: ImageTextCard,
  accompanyOrderSystemMessage: ({ value }) => <OrderCard orderId={value.orderId} />,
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

/** What shows a message of this kind. One that a newer app has sent says that it can't be shown. */
export function cardOf({ kind }: ChatMessage): FoundCard {
  if (kind === 'tip') return { look: 'notice', view: TipNotice };
  const find = (cards: Cards, look: FoundCard['look']) => {
    const view = cards[kind as ContentCase] as ComponentType<CardProps> | undefined;
    return view && { look, view };
  };
  return find(bubbles, 'bubble') ?? find(things, 'thing') ?? find(notices, 'notice') ?? { look: 'bubble', view: UnsupportedCard };
}
