/*
 * Draws a line of the chat by looking up its content case in a table of components. The chosen
 * card gets the room, the line and the value that belongs to the case, inside a SafePart that has
 * UnsupportedCard as its substitute. The list item around it carries the mark that the gestures of
 * the list work with, so the cards needn't add it themselves.
 */
import type { ComponentType } from 'preact';
import { memo } from 'preact/compat';
import { lookupMessage } from '#l10n';
import { SafePart } from '#ui/lists/SafePart';
import { BotCard, PublishCard } from '../bot/BotCard';
import { StrengthCard, TutorialCard } from '../bot/TutorialCard';
import type { ChatLine, MessageContent } from '../ground/message';
import type { Room } from '../room';
import { BattleResultCard, ChampionshipCard, IdWantedCard, PkResultCard } from './contestCards';
import { GameCard } from './GameCard';
import { saidMark } from './gestures';
import { GiftCard, LuckyGiftCard } from './giftCards';
import { CustomerSeatCard, VipNoticeCard } from './invitingCards';
import { PlayerCard } from './PlayerCard';
import { EnterCard, KickCard, NewcomerCard, NoticeCard, SingerCard, SingLikeCard, SystemCard, TopicCard, WelcomeCard } from './roomCards';
import { GroupInviteCard, PictureCard, ServiceMarkupCard, ServiceTextCard, StickerCard, TextCard } from './sentCards';
import { BookingCard, CommentCard, GameIdCard, PlayerCallCard, PraiseCard, TeamCodeCard, TeamLinkCard, WeeklyCard } from './teamCards';

type ContentCase = MessageContent['case'];
/**
 * Ties a card to its case: CardProps<'gifEmoji'> has just the value type of that member of the
 * union, so the table rejects a card that expects another.
 */
export interface CardProps<Case extends ContentCase> {
  room: Room;
  line: ChatLine;
  value: Extract<MessageContent, { case: Case }>['value'];
}

/** How each kind of line is drawn. */
const cards: { readonly [Case in ContentCase]?: ComponentType<CardProps<Case>> } = {
  text: TextCard,
  atText: TextCard,
  image: PictureCard,
  powerEmoji: StickerCard,
  gifEmoji: GameCard,
  localizableString: ServiceTextCard,
  localizableHtmlString: ServiceMarkupCard,
  groupInvite: GroupInviteCard,
  teamLink: TeamLinkCard,
  teamCode: TeamCodeCard,
  gameId: GameIdCard,
  gangupBooking: BookingCard,
  gangupWeekly: WeeklyCard,
  playmateComment: CommentCard,
  praise: PraiseCard,
  publish: PublishCard,
  bot: BotCard,
  tutorial: TutorialCard,
  strength: StrengthCard,
  officialConveneText: PlayerCallCard,
  gameCard: PlayerCard,
  gift: GiftCard,
  luckyGift: LuckyGiftCard,
  newcomer: NewcomerCard,
  pkResult: PkResultCard,
  battleResult: BattleResultCard,
  singer: SingerCard,
  singLike: SingLikeCard,
  enter: EnterCard,
  kick: KickCard,
  notice: NoticeCard,
  championship: ChampionshipCard,
  idWanted: IdWantedCard,
  system: SystemCard,
  topic: TopicCard,
  welcome: WelcomeCard,
  vipNotice: VipNoticeCard,
  customerSeat: CustomerSeatCard,
};

/**
 * Takes no props, so it serves both as a card and as the substitute for SafePart.
 */
const UnsupportedCard = () => <p class="text-white/80 text-xs">{lookupMessage('channel_unsupported_msg_text')}</p>;

/** One line of the chat. A line that didn't change isn't drawn again. */
export const MessageCard = memo(({ room, line }: { room: Room; line: ChatLine }) => {
  // A case without an entry is no type error, as the keys of the table are optional; it ends up at
  // UnsupportedCard. The cast is needed because TypeScript can't see that the card and the value
  // come from the same case. Since memo compares room and line by identity, a changed line has to
  // arrive as a new object.
  const Card = (cards[line.content.case] ?? UnsupportedCard) as ComponentType<CardProps<ContentCase>>;
  // The mark needs both a seq and a sender, so a line that lacks either goes without it.
  return (
    <li class="contain-content" {...(line.seq && line.sender ? saidMark(line.seq, line.sender) : {})}>
      <SafePart name={`line ${line.content.case}`} instead={UnsupportedCard}>
        <Card room={room} line={line} value={line.content.value} />
      </SafePart>
    </li>
  );
});
