/*
 * Holds the state of a room that is about to be made: its kind, name, privacy, password and the
 * choices for its game. load fetches the kinds and hands them to show, which fills the row and
 * picks a kind through pickTab. That suggests a name and loads the kind's choices. publish
 * remembers the order and the pick for this user, then reads the signals and has openOwnRoom make
 * the room. Since tab is looked up in row alone, whatever sets tabId has to see to it that the
 * kind is in the row first.
 */
import { batch, computed, signal } from '@preact/signals';
import { unaryCall } from '#core/rpc';
import { currentUserId } from '#core/session';
import { openBox } from '#core/store/box';
import { DisplayScenes } from '#proto/topic_channel/enums_pb';
import type { TabInfo } from '#proto/topic_channel/tab_pb';
import { ListTabRespSchema, type TabSet } from '#proto/topic_channel/tabs_pb';
import { TopicChannel } from '#proto/topic_channel/topic_channel_pb';
import { showRequestError } from '#ui/overlay';
import { showLastVisitFirst } from '../lastVisit';
import { offerToInvite, openOwnRoom } from './ownRoom';
import { createTabChoices } from './tabChoices';

export const LONGEST_NAME = 24;
/** Kinds of rooms that are offered without opening the whole list */
const IN_REACH = 8;
const HOME_CREATE_ROOM = 66;
const scene = DisplayScenes.APP_CREATE_ROOM_V5;

export const privacies = ['public', 'friend', 'password'] as const;
export type Privacy = (typeof privacies)[number];

type Order = { selectGameId: string; gameOrder: string };

const pickOne = <T>(list: readonly T[]): T | undefined => list[Math.floor(Math.random() * list.length)];

/** What a new room shall be. The kinds of the last time come first. */
export function createRoomForm() {
  const sets = signal<readonly TabSet[]>([]);
  /** The kinds in reach, the chosen one among them */
  const row = signal<readonly TabInfo[]>([]);
  const tabId = signal(0);
  const tab = computed(() => row.value.find((one) => one.tabId === tabId.value));
  const choices = createTabChoices(scene);
  const name = signal('');
  const privacy = signal<Privacy>('public');
  const password = signal('');
  const state = signal<'loading' | 'ready' | 'failed'>('loading');
  const failure = signal<unknown>(undefined);

  const lastOrder = openBox<Order>('game_order_box_key');
  // The user is read at each call, so everybody has an order of their own in the same box.
  const orderKey = () => `game_order_key_${currentUserId.peek()}`;

  async function show(tabSets: readonly TabSet[]) {
    const order = (await lastOrder).get(orderKey());
    const all = tabSets.flatMap((set) => set.tabList);
    const known = order?.gameOrder.split(',').map(Number) ?? [];
    // Kinds that aren't in the remembered order share the place after its end, and the stable sort
    // keeps them as they were listed. With '7,3' remembered and 3, 5, 7 listed, the places are 1,
    // 2, 0 and the row becomes 7, 3, 5.
    const placeOf = ({ tabId: id }: TabInfo) => (known.includes(id) ? known.indexOf(id) : known.length);
    batch(() => {
      sets.value = tabSets;
      state.value = 'ready';
      // With a row already shown, its entries only get their new data, and those no longer listed
      // stay. Order, pick and name are left alone, so a second list doesn't undo what the person
      // did meanwhile.
      if (row.value.length) {
        row.value = row.value.map((shown) => all.find((one) => one.tabId === shown.tabId) ?? shown);
        return;
      }
      row.value = all.toSorted((a, b) => placeOf(a) - placeOf(b)).slice(0, IN_REACH);
      const last = row.value.find((one) => one.tabId === Number(order?.selectGameId)) ?? row.value[0];
      if (last) pickTab(last);
    });
  }

  async function load() {
    if (!sets.peek().length) state.value = 'loading';
    const ask = () => unaryCall(TopicChannel.method.listTab, { displayScenes: scene });
    try {
      await showLastVisitFirst('room_types', ListTabRespSchema, ask, ({ tabSetList }) => void show(tabSetList));
    } catch (error) {
      failure.value = error;
      // A failure takes the place of the form only while no kinds have come. It is thrown again in
      // either case, so callers have to catch it.
      if (!sets.peek().length) state.value = 'failed';
      throw error;
    }
  }

  /** Chooses a kind of room. One from the whole list takes the last place in the row. */
  function pickTab(picked: TabInfo) {
    // Only a full row loses its last kind: of eight, seven stay and the picked one is the eighth,
    // while a row of five grows to six.
    if (!row.peek().some((one) => one.tabId === picked.tabId)) row.value = [...row.peek().slice(0, IN_REACH - 1), picked];
    // Has to be asked before tabId changes, as tab still gives the examples of the kind before. A
    // name that is not among them stays.
    const hadSuggestion = !name.peek() || tab.peek()?.exampleRoomNameList.includes(name.peek());
    tabId.value = picked.tabId;
    if (hadSuggestion) suggestName();
    void choices.load(picked.tabId).catch(showRequestError);
  }

  function suggestName() {
    const suggestion = pickOne((tab.peek()?.exampleRoomNameList ?? []).filter((one) => one !== name.peek()));
    // Cuts by code points, not UTF-16 units, so an emoji made of a surrogate pair isn't split in
    // half.
    if (suggestion) name.value = Array.from(suggestion).slice(0, LONGEST_NAME).join('');
  }

  const missingChoices = () => choices.missing(tab.peek(), privacy.peek() === 'public');

  async function publish(onCreated: () => void) {
    const order = {
      selectGameId: String(tabId.peek()),
      gameOrder: row
        .peek()
        .map((one) => one.tabId)
        .join(','),
    };
    void (await lastOrder).set(orderKey(), order);
    // The password signal keeps its value when the privacy changes afterwards, so it is sent only
    // while 'password' is chosen.
    const room = {
      tabId: tabId.peek(),
      name: name.peek().trim(),
      secondaryTabIds: choices.ids(),
      password: privacy.peek() === 'password' ? password.peek() : '',
    };
    if (await openOwnRoom(room, HOME_CREATE_ROOM, { isListed: privacy.peek() !== 'friend', onCreated })) offerToInvite();
  }

  return {
    sets,
    row,
    tabId,
    tab,
    choices,
    name,
    privacy,
    password,
    state,
    failure,
    load,
    pickTab,
    suggestName,
    missingChoices,
    publish,
  };
}

export type RoomForm = ReturnType<typeof createRoomForm>;
