/*
 * Builds the list of tools for a conversation, each with its label, icon and what a tap does. Some
 * tools toggle a panel by way of the shared panel signal; the others close the open panel and then
 * start something, such as a recording or a call. Icons and selection are worked out when toolsFor
 * runs, so it has to run again when the panel or the relation to the peer changes. Whether
 * somebody is barred is asked anew at the tap.
 */
import type { Signal } from '@preact/signals';
import { openPage } from '#core/pages';
import { createNewMark, type NewMark } from '#core/store/newMark';
import { chooseCall } from '#features/calls/chooseCall';
import { checkRelation, contactOf, isFollowedBy, Relation } from '#features/contacts';
import { comma, lookupMessage } from '#l10n';
import { PeerType } from '#proto/messenger/peer_pb';
import { showToast } from '#ui/overlay';
import type { PictureName } from '#ui/pictures/names';
import type { ChatPeer } from '../store/session';
import { pickFilesToSend } from './pickFiles';
import type { VoiceRecorder } from './voiceRecorder';

/** What can be open below the line for writing */
export type Panel = 'emojis' | 'throws' | 'games' | 'cards';

export interface Tool {
  label: string;
  icon: PictureName;
  /** What it opens below */
  panel?: Panel;
  /** Its panel is open. */
  selected?: boolean;
  /** Nobody on this device has tried it yet. */
  isNew?: boolean;
  onPress: () => void;
}

/**
 * Both marks are made once for the module, so clearing one in a conversation clears it for the
 * others too.
 */
const gamesMark = createNewMark('im_game_room_red_point', { ofDevice: true });
const cardsMark = createNewMark('im_game_tag_red_point', { ofDevice: true });

/** What else than words one can send to somebody, or to a group. */
export function toolsFor(
  peer: ChatPeer,
  panel: Signal<Panel | undefined>,
  toggle: (panel: Panel) => () => void,
  recorder: VoiceRecorder,
): Tool[] {
  const isGroup = peer.type === PeerType.GROUP;
  // The part that tools with a panel have in common, to be spread into them. Without a mark, isNew
  // stays undefined and no dot is shown.
  const opening = (name: Panel, mark?: NewMark) => ({
    panel: name,
    selected: panel.value === name,
    isNew: mark?.isDue(),
    // The mark goes with the first tap. toggle(name) only returns the function that does the work,
    // hence the second pair of brackets.
    onPress() {
      mark?.clear();
      toggle(name)();
    },
  });
  // Closes the panel before it runs anything, so the panel is gone even if the tap ends in no more
  // than a toast.
  const closing = (run: () => void) => () => {
    panel.value = undefined;
    run();
  };
  // People hear and see somebody only once they follow them.
  const isBarred = () => !isGroup && !isFollowedBy(contactOf(peer.id).value?.relation ?? Relation.RELATION_UNDEFINED);
  // This answer is only for the icons. It may be outdated by the time of a tap, which is why
  // unlessBarred calls isBarred again instead of using it.
  const barred = isBarred();
  // Wraps a tool that needs the peer to follow this person. A contact that isn't known counts as
  // RELATION_UNDEFINED; groups are never barred.
  const unlessBarred = (run: () => void) =>
    closing(async () => {
      // How they stand may not have been told yet.
      if (isBarred()) await checkRelation(peer.id, 'chat');
      // Asked a second time because checkRelation may have changed the contact meanwhile. Without
      // this, somebody whose relation had just not been loaded would be turned away.
      if (isBarred()) showToast(lookupMessage('im_friend_limit_toast'), { ms: 3000, large: true });
      else run();
    });

  const picture: Tool = {
    label: lookupMessage('my_photo'),
    icon: barred ? 'assets/im/im_picture_ban.webp' : 'assets/im/im_picture_nor_black.webp',
    onPress: unlessBarred(() => pickFilesToSend(peer)),
  };
  const voice: Tool = {
    label: lookupMessage('voice_message'),
    icon: barred ? 'assets/im/dark/ic_im_mic_ban_dark.webp' : 'assets/input/im_mic_nor_black.webp',
    onPress: unlessBarred(() => void recorder.start()),
  };
  // In a group the icon is the same whether the panel is open or not; there only selected tells.
  const games: Tool = {
    label: lookupMessage('channel_game_invite_im_team_up'),
    icon: isGroup
      ? 'assets/im/ico_im_undang.webp'
      : panel.value === 'games'
        ? 'assets/im/im_game_room_selected.webp'
        : 'assets/im/im_game_room_normal.webp',
    ...opening('games', gamesMark),
  };
  const throws: Tool = {
    label: lookupMessage('channel_gif_emoji_title1') + comma() + lookupMessage('channel_gif_emoji_title2'),
    icon: panel.value === 'throws' ? 'assets/im/im_interactive_select.webp' : 'assets/im/im_interactive_normal.webp',
    ...opening('throws'),
  };
  const cards: Tool = {
    label: lookupMessage('my_game_card'),
    icon: panel.value === 'cards' ? 'assets/im/im_game_tag_selected.webp' : 'assets/im/im_game_tag_normal.webp',
    ...opening('cards', cardsMark),
  };
  // The peer's id goes to the page as text, like in ChatLimitCard, which opens the same page.
  const gift: Tool = {
    label: lookupMessage('present_tab_gift'),
    icon: 'assets/im/ico_chatting_im_gift.webp',
    onPress: closing(() => void openPage('chat/present', { present: String(peer.id) })),
  };
  const telephone: Tool = {
    label: lookupMessage('home_paid_voice_call_entrance_title'),
    icon: 'assets/im/ico_chatting_im_telephone.webp',
    onPress: closing(() => void chooseCall(peer.id)),
  };
  // The order here is the order on the screen. Game card, call and gift are for a single person,
  // so a group gets four tools and a person seven.
  return isGroup ? [picture, voice, games, throws] : [picture, voice, cards, games, throws, telephone, gift];
}
