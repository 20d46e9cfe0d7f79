/*
 * Fills the "more" sheet of a room with tiles from two sources: the tools that `roomToolsFor`
 * finds visible, and entries that the service sends for numbered places. The tools without a
 * section come first, under no title; the titled sections follow, each with the service's entries
 * ahead of its own tools. A tap ends in `openEntry` or `runTool`, in most cases after the sheet
 * has closed. Tools that can be switched leave it open, so that their new state can be seen.
 */
import type { ComponentChild, ComponentChildren } from 'preact';
import { useEffect } from 'preact/hooks';
import { unaryCall } from '#core/rpc';
import { checkQuickChats } from '#features/quick-chats/catalogue';
import { lookupMessage, type PlainMessageKey } from '#l10n';
import { ViewType } from '#proto/topic_channel/banners_pb';
import { TopicChannel } from '#proto/topic_channel/topic_channel_pb';
import { useFetched } from '#ui/lists/useFetched';
import { showSheet } from '#ui/overlay';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { Picture } from '#ui/pictures/Picture';
import { CountBadge, RedDot } from '#ui/tell/badges';
import type { Room } from '../room';
import { openEntry } from './openEntry';
import { type RoomTool, roomToolsFor, runTool, type ToolSection, toolLabel } from './roomTools';

/** Everything that the room offers beyond its bottom bar. */
export const openRoomFunctionSheet = (room: Room): Promise<void> =>
  showSheet((sheet) => <FunctionSheet room={room} close={() => sheet.close()} />, {
    label: 'more',
    name: 'channel_functions',
    inRoom: true,
  });

interface ShownSection {
  title: PlainMessageKey;
  tools?: ToolSection;
  /** Where the service's own entries for it stand */
  place?: number;
}

/**
 * The order here is the order on the sheet. A section needs `tools`, `place` or both; one with
 * neither would never have a tile.
 */
const sections: readonly ShownSection[] = [
  { title: 'channel_popular_gameplay', tools: 'gameplay', place: 14 },
  { title: 'channel_privilege_center', place: 15 },
  { title: 'channel_popular_room_game', tools: 'games', place: 25 },
  { title: 'channel_function_setting_title', tools: 'switches' },
];
/**
 * A section without a place falls back to an empty array, which `flatMap` drops, so the request
 * asks for 14, 15 and 25.
 */
const scenes = sections.flatMap(({ place = [] }) => place);

function FunctionSheet({ room, close }: { room: Room; close: () => void }) {
  // Until an answer is there `entries` is empty and `served` gives no tiles, so the person's own
  // tools can be used meanwhile.
  const entries = useFetched(() => unaryCall(TopicChannel.method.getBanners, { scenes }, { silent: true }));
  useEffect(() => void checkQuickChats(), []);
  // The host is whoever sits on the first seat; some of the service's entries are kept for them.
  const isHost = room.seats.all.value[0]?.micId === room.seats.mine.value?.micId;
  /** The sheet goes first, so that what opens takes its place. */
  const tap = (action: () => unknown) => () => {
    close();
    // The promise can be dropped because `runTool` shows its own failures and `openEntry` returns
    // nothing.
    void action();
  };
  // Looks the entries up by place number; a place that the answer lacks gives an empty list.
  // `bannerId` is a bigint, hence the string as key.
  const served = (place: number) =>
    (entries?.bannerList[place]?.banners ?? [])
      .filter(({ viewType }) => viewType !== ViewType.VIEW_TYPE_HOST_MIC || isHost)
      .map((entry) => (
        <Tile key={String(entry.bannerId)} label={entry.name} onTap={tap(() => openEntry(entry))}>
          <NetworkImageView address={entry.imageUri} class="size-15 rounded-card-small" />
        </Tile>
      ));
  // Called without a section it gives the tools that have none. Whether a tool has `isOn` decides
  // about the sheet: 'lock_room' has it and runs with the sheet open, 'feed_back' lacks it and
  // closes the sheet first.
  const own = (section?: ToolSection) =>
    roomToolsFor(room, section).map((tool) => (
      <ToolTile
        key={tool.title}
        room={room}
        tool={tool}
        onTap={tool.isOn ? () => void runTool(room, tool) : tap(() => runTool(room, tool))}
      />
    ));

  return (
    <div class="flex flex-col gap-4 px-4 pt-2 pb-6">
      <Section>{own()}</Section>
      {sections.map(({ title, tools, place }) => (
        <Section key={title} title={lookupMessage(title)}>
          {[...(place ? served(place) : []), ...(tools ? own(tools) : [])]}
        </Section>
      ))}
    </div>
  );
}

function Section({ title, children: tiles }: { title?: string; children: readonly ComponentChild[] }) {
  // Keeps a title from standing over nothing, as with 'channel_privilege_center', which has no
  // tools of its own and waits for the service's entries.
  if (!tiles.length) return null;
  return (
    <section>
      {title && <h3 class="pb-3 font-semibold text-sm">{title}</h3>}
      <div class="grid grid-cols-4 gap-x-2 gap-y-4">{tiles}</div>
    </section>
  );
}

interface TileProps {
  label: string;
  /** What a screen reader says before the label */
  name?: string;
  /** For what is switched on and off */
  pressed?: boolean | undefined;
  onTap: () => void;
  children: ComponentChildren;
}

/**
 * The hidden name is read out when it differs from the label: a lock tile labelled with its digits
 * is announced by its title first. An undefined `pressed` leaves `aria-pressed` out, so plain
 * tiles aren't taken for switches.
 */
const Tile = ({ label, name, pressed, onTap, children }: TileProps) => (
  <button
    type="button"
    aria-pressed={pressed}
    class="pressable flex min-w-0 flex-col items-center gap-1.5 rounded-card-small -outline-offset-2"
    onClick={onTap}
  >
    <span class="relative grid size-15 place-items-center rounded-card-small bg-white/5">{children}</span>
    <span class="wrap-anywhere -mx-0.5 line-clamp-3 hyphens-auto text-center text-2xs">
      {name && name !== label && <span class="sr-only">{name}</span>} {label}
    </span>
  </button>
);

const sizes = { third: 'size-7', half: 'size-9', full: 'size-15' };

/** What is switched on and off here stays in view. */
function ToolTile({ room, tool, onTap }: { room: Room; tool: RoomTool; onTap: () => void }) {
  // Stays undefined for tools that switch nothing. The picture below therefore compares with
  // `false`, or those tools would be treated as switched off.
  const isOn = tool.isOn?.(room);
  const count = tool.count?.() ?? 0;
  const badge = tool.badge?.(room);
  return (
    <Tile label={toolLabel(tool, room)} name={lookupMessage(tool.title)} pressed={isOn} onTap={onTap}>
      <Picture name={(isOn === false && tool.offPicture) || tool.picture} class={sizes[tool.size ?? 'third']} />
      {badge && <b class="absolute inset-e-1 top-1 rounded-full bg-accent px-1 text-2xs text-on-accent">{badge}</b>}
      {tool.mark?.isDue() && <RedDot class="absolute inset-e-1 top-1" />}
      {count > 0 && <CountBadge count={count} class="absolute! inset-e-0 -top-1 text-2xs!" />}
    </Tile>
  );
}
