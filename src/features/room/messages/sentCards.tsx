/*
 * Draws what people and the service send to the chat: texts, pictures, stickers, service texts
 * with or without links, and invitations to groups. Cards for a person's message wrap their
 * content in MessageRow, which gets the sender and role from the line, while the value holds the
 * content alone. Pictures and stickers also look at line.state, which is set while an own line
 * isn't sent yet or has failed. MentionText is shared with the welcome in roomCards.tsx, so a
 * change to it shows there too.
 */
import { parseMentions } from '#core/mentions';
import { openPage, pushRouteLink } from '#core/pages';
import { fitIntoChat } from '#core/roomPictures';
import { trackGameEntrance } from '#core/tracking/gameEntrance';
import { isReservedUid } from '#features/contacts';
import { GroupAvatar } from '#features/groups/GroupAvatar';
import { EnterGroupButton } from '#features/groups/joining/EnterGroupButton';
import { openWebPage } from '#features/web';
import { LinkedText } from '#features/web/LinkedText';
import { lookupMessage } from '#l10n';
import { formatIgnoringPound, markupOf } from '#l10n/serverText';
import { LoadingMark } from '#ui/lists/LoadingMark';
import { MarkupView } from '#ui/markup/MarkupView';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { Picture } from '#ui/pictures/Picture';
import { openUserCard } from '../card/openUserCard';
import { personMark } from './gestures';
import type { CardProps } from './MessageCard';
import { MessageBubble, MessageRow, SenderName } from './MessageRow';

/**
 * Serves two kinds of text with one card. Only one of them may carry atUid, so its presence is
 * tested before it is read.
 */
export const TextCard = ({ room, line, value }: CardProps<'text' | 'atText'>) => (
  <MessageRow room={room} sender={line.sender} role={line.role}>
    <MentionText text={value.message} about={'atUid' in value ? value.atUid : undefined} />
  </MessageRow>
);

/** A text with the names in it: a tap on one shows who it is, and one beside it whom the text is for. Names don't tell which way it is read. */
export const MentionText = ({ text, about }: { text: string; about?: string }) => (
  <p dir="auto" data-copy data-about={about || undefined} class="w-fit wrap-anywhere whitespace-pre-wrap text-sm text-white">
    {parseMentions(text).map((piece, place) =>
      typeof piece === 'string' ? (
        <LinkedText key={place} text={piece} class="text-accent" />
      ) : (
        <button key={piece.source} dir="auto" type="button" class="pressable text-accent" {...personMark(piece.uid, piece.name)}>
          {piece.shown}
        </button>
      ),
    )}
  </p>
);

/** A picture in the chat, as it stands with the sending of it. */
export function PictureCard({ room, line, value }: CardProps<'image'>) {
  const { image, extraImage, title } = value;
  // The size is worked out before anything loads, so the chat doesn't jump when the picture
  // arrives. If either side is unknown, the button is 120 pixels wide and the picture sets the
  // height.
  const { width, height } = fitIntoChat(value);
  const heading = formatIgnoringPound(title);
  // Looked up by the line's clientId and shown as the placeholder until the picture from the
  // network is there. Without a preview the placeholder is simply left out.
  const preview = room.chat.previewOf(line.clientId);
  // The bubble shows extraImage if there is one, while a tap opens the full image. Any state other
  // than 'sending' puts the broken mark over the picture, and a line without a state has no cover.
  return (
    <MessageRow room={room} sender={line.sender} role={line.role}>
      {heading && <p class="mb-2 max-w-50 truncate text-white text-xs">{heading}</p>}
      <button
        type="button"
        aria-label={lookupMessage('my_photo')}
        class="pressable relative mt-0.75 flex min-h-12 min-w-12 overflow-hidden rounded-sm"
        style={width && height ? { width, aspectRatio: `${width} / ${height}` } : { width: 120 }}
        onClick={() => void openPage('picturePreview', { uri_list: image, selectIndex: 0 })}
      >
        <NetworkImageView
          address={extraImage || image}
          class="size-full"
          placeholder={preview && <img src={preview} alt="" class="size-full object-cover" />}
          failed={<BrokenPicture />}
        />
        {line.state && (
          <span class="absolute inset-0 grid place-items-center bg-black/50">
            {line.state === 'sending' ? <LoadingMark size={24} /> : <BrokenPicture />}
          </span>
        )}
      </button>
    </MessageRow>
  );
}

/**
 * Stands both for a picture that didn't load and for one that wasn't sent.
 */
const BrokenPicture = () => <Picture name="assets/default/ico_invalid_picture_white.webp" class="size-6" />;

/**
 * The greatest height in pixels, and also the side used for a width or height that isn't known.
 */
const STICKER_HEIGHT = 80;

export function StickerCard({ room, line, value }: CardProps<'powerEmoji'>) {
  const { thumbnailUrl, rawImageUrl, staticImageUrl } = value;
  const { width, height } = fitIntoChat(value);
  // Shrinks but never enlarges. A sticker of 160 by 200 gets a scale of 0.4 and is drawn as 64 by
  // 80, while one of 40 by 60 keeps its size. An unknown height gives a scale of 1, which also
  // avoids a division by zero.
  const scale = Math.min(1, STICKER_HEIGHT / (height || STICKER_HEIGHT));
  const size = { width: (width || STICKER_HEIGHT) * scale, height: (height || STICKER_HEIGHT) * scale };
  // Matches the ending only at the end of the address or before a query, in upper or lower case. A
  // zip or json file can't be drawn as a picture, so the static picture takes its place in the
  // chat and in the preview.
  const isPackage = /\.(zip|json)(\?|$)/i.test(thumbnailUrl);
  return (
    <MessageRow room={room} sender={line.sender} role={line.role}>
      <button
        type="button"
        aria-label={lookupMessage('my_photo')}
        class="pressable mt-1.5 flex"
        onClick={() =>
          void openPage('picturePreview', { uri_list: isPackage ? staticImageUrl : rawImageUrl || thumbnailUrl, selectIndex: 0 })
        }
      >
        <NetworkImageView
          address={isPackage && staticImageUrl ? staticImageUrl : thumbnailUrl}
          fit="contain"
          class="rounded-chip"
          style={{ ...size, opacity: line.state ? 0.5 : 1 }}
          failed={<NetworkImageView address={staticImageUrl} fit="contain" class="size-full" />}
        />
      </button>
    </MessageRow>
  );
}

/** A text of the service, in the reader's language. Official accounts speak without a name. */
export function ServiceTextCard({ line, value }: CardProps<'localizableString'>) {
  const { sender, role } = line;
  const text = formatIgnoringPound(value);
  // A line without a sender, or from a reserved uid, is a plain paragraph of at most two lines,
  // without a bubble or a name.
  if (!sender || isReservedUid(sender.uid)) return <p class="line-clamp-2 max-w-50 text-white/80 text-xs">{text}</p>;
  return (
    <MessageBubble class="max-w-[72%] p-2 text-xs">
      <SenderName sender={sender} role={role} />{' '}
      <span dir="auto" data-copy class="text-white">
        {text}
      </span>
    </MessageBubble>
  );
}

/** The same with links: to people, to the app's pages and to the web. */
export function ServiceMarkupCard({ room, value }: CardProps<'localizableHtmlString'>) {
  function follow(address: string) {
    // The URL constructor throws on a malformed address, so it is tested first. Such an address
    // leaves link undefined, passes by both checks below and is handed on as a web page.
    const link = URL.canParse(address) ? new URL(address) : undefined;
    const uid = link?.searchParams.get('uid') ?? '';
    // This check has to come before the one for the scheme, or a link to a person with that scheme
    // would open as a page. BigInt throws on letters and turns an empty text into 0n, so only a
    // uid made of digits gets through. The host is put in lower case because URL does that only
    // for standard schemes.
    if (link?.host.toLowerCase().includes('myhome') && /^\d+$/.test(uid)) return void openUserCard(room, BigInt(uid));
    if (link?.protocol === 'ombrel:') return void pushRouteLink(address);
    // Only addresses that go on to the web page are tracked. People and the app's pages have
    // returned by now.
    trackGameEntrance(address, 'channel_screen');
    void openWebPage(address, { halfScreen: true, showHead: false });
  }
  return (
    <MessageBubble class="max-w-68 p-2 text-white text-xs">
      <MarkupView html={markupOf(value)} onLinkTap={follow} />
    </MessageBubble>
  );
}

/** The way into a group that somebody in the room belongs to. */
export function GroupInviteCard({ room, line, value }: CardProps<'groupInvite'>) {
  // The value serves twice, as the group for the avatar and as the source of the texts. The
  // inviteId goes along to EnterGroupButton, which does the joining.
  const { groupId, groupName, groupMemberNum, inviteId } = value;
  return (
    <MessageRow room={room} sender={line.sender} role={line.role}>
      <p class="mb-2 text-white text-xs">{lookupMessage('invite_you_join_group')}</p>
      <div class="flex w-52 max-w-full items-center gap-2 rounded-chip border border-[#BBC0C8] bg-deep/80 p-2 text-white">
        <GroupAvatar group={value} size={36} />
        <span class="min-w-0 flex-1">
          <span dir="auto" class="block truncate text-xs">
            {groupName}
          </span>
          <span class="text-2xs text-white/80">{groupMemberNum}</span>
        </span>
        <EnterGroupButton groupId={groupId} name={groupName} inviteId={inviteId} />
      </div>
    </MessageRow>
  );
}
