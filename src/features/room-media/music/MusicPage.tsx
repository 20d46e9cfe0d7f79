/*
 * Shows the room's music in a panel with two tabs, the playlist and the library, above a bar that
 * controls what plays. The page itself guards the visit: it brings the songs up to date whenever
 * the app comes to the front, and closes when the person loses the right to play. Panel and
 * PlayerBar read the room's music signals directly, so changes made by others in the room appear
 * without a reload.
 */
import { useSignal } from '@preact/signals';
import { useEffect, useMemo } from 'preact/hooks';
import type { PageProps } from '#core/pages';
import { currentUserId } from '#core/session';
import type { Room } from '#features/room/room';
import { useCurrentRoom } from '#features/room/useCurrentRoom';
import { lookupMessage, type PlainMessageKey } from '#l10n';
import { isForeground } from '#platform/foreground';
import { MusicSongType, PlayMode } from '#proto/channelmusic/channel_music_pb';
import { showLocalizedToast, showRequestError } from '#ui/overlay';
import { BadgeTabBar } from '#ui/pages/BadgeTabBar';
import { createTabController } from '#ui/pages/tabs';
import { AvatarImage } from '#ui/pictures/AvatarImage';
import type { PictureName } from '#ui/pictures/names';
import { Picture } from '#ui/pictures/Picture';
import { CompactIconButton } from '#ui/press/CompactIconButton';
import { Slider } from '#ui/press/Slider';
import { LibraryTab } from './LibraryTab';
import { loadOwnSongs } from './ownSongs';
import { PlaylistTab } from './PlaylistTab';
import { needSeat, playSong } from './playing';
import { SongProgress } from './SongProgress';

/** The room's music: what is on its list, what could be, and what plays. */
export default function MusicPage({ page }: PageProps<'channel_live/channel_music'>) {
  const room = useCurrentRoom(page);
  // Undefined while there is no room, which is different from false: the effect below closes the
  // page on false alone, so a missing room brings no toast about lost rights.
  const isAllowed = room?.music.mayPlay.value;
  // Read during render so that a return to the app renders the page again and runs the effect
  // below. Going to the background runs it too, but then it does nothing.
  const isSeen = isForeground.value;
  useEffect(() => {
    if (room && isSeen) lookAtSongs(room).catch(showRequestError); // files may have gone while the person was elsewhere
  }, [isSeen]);
  // Whoever may play no more has nothing to do here.
  useEffect(() => {
    if (isAllowed !== false) return;
    showLocalizedToast('tip_music_permission_change');
    page.close();
  }, [isAllowed]);
  return room ? <Panel room={room} /> : null;
}

/**
 * Takes songs off the room's list whose files are gone from this device. The refresh has to come
 * first, because the lost songs are compared with the playlist as it stands. If songs A and B are
 * lost and the list holds B and C, B alone is removed.
 */
async function lookAtSongs({ music }: Room): Promise<void> {
  await music.refresh();
  await loadOwnSongs(async (lost) => {
    const listed = lost.filter((id) => music.playlist.peek().some(({ songId }) => songId === id));
    // Without this check a request would go out even when none of the lost songs is on the list.
    if (listed.length) await music.remove(listed);
  });
}

function Panel({ room }: { room: Room }) {
  // Kept over renders; a new controller each time would forget the chosen tab.
  const tabs = useMemo(() => createTabController(), []);
  const wantsHotSongs = useSignal(false);
  // The wish is set before the tab changes, because LibraryTab looks at beginsHot just once, when
  // it is mounted. It stays set as long as the panel lives, so later visits to the library begin
  // with the popular songs too.
  const findSongs = () => {
    wantsHotSongs.value = true;
    tabs.select(1);
  };
  // The order matters: index 0 shows the playlist below, and findSongs selects 1 for the library.
  const labels: PlainMessageKey[] = ['tab_music_playlist', 'channel_music_library_title'];
  return (
    <div class="flex h-[76cqh] flex-col">
      <BadgeTabBar
        tabs={labels.map((label) => ({ label: lookupMessage(label) }))}
        controller={tabs}
        label={lookupMessage('channel_music')}
        class="px-2"
      />
      {tabs.index.value === 0 ? (
        <PlaylistTab room={room} findSongs={findSongs} />
      ) : (
        <LibraryTab room={room} beginsHot={wantsHotSongs.value} />
      )}
      <PlayerBar room={room} />
    </div>
  );
}

/**
 * The keys are optional, so the compiler doesn't ask for a missing mode, and the lookups below
 * assert that there is one. A mode that the room can take needs its label and picture here.
 */
const modes: { readonly [Mode in PlayMode]?: readonly [PlainMessageKey, PictureName] } = {
  [PlayMode.PLAY_MODE_LIST_CIRCLE]: ['music_play_mode_loop_all', 'assets/channel/list_playmode_03.webp'],
  [PlayMode.PLAY_MODE_SINGLE_CIRCLE]: ['music_play_mode_loop_one', 'assets/channel/list_playmode_02.webp'],
  [PlayMode.PLAY_MODE_RANDOM]: ['music_play_mode_shuffle', 'assets/channel/list_playmode_01.webp'],
};

function PlayerBar({ room }: { room: Room }) {
  const { music } = room;
  const playing = music.playing.value;
  // Outlives a change of song or player. The slider also needs isHere, so it hides while another
  // person's device plays and comes back, still open, with one's own.
  const isVolumeShown = useSignal(false);
  /** How loud it is for all is up to whoever's device plays it. */
  const isHere = playing?.playerUid === currentUserId.value;
  // Must stay below useSignal: hooks have to run in the same order at each render, whether
  // something plays or not.
  if (!playing) return null;
  const [mode, modePicture] = modes[music.mode.value]!;
  // Official songs get the standard cover, others the face of whoever plays them. A playing song
  // that is no longer on the list counts among the others.
  const isOfLibrary = music.playlist.value.some(
    ({ songId, songType }) => songId === playing.id && songType === MusicSongType.SONG_TYPE_OFFICIAL,
  );
  return (
    <section aria-label={playing.name} class="[[data-editing]~&]:hidden shrink-0 border-divider border-t bg-fill px-4 pt-3 pb-2">
      <div class="flex items-center gap-3">
        {isOfLibrary ? (
          <Picture name="assets/channel/img_default_cover.webp" class="size-9" />
        ) : (
          <AvatarImage uid={playing.playerUid} size={36} class="rounded-full" />
        )}
        <span dir="auto" class="min-w-0 flex-1 truncate">
          {[playing.name, playing.singer].filter(Boolean).join(' - ')}
        </span>
      </div>
      <SongProgress room={room} />
      <div class="flex items-center gap-4">
        <CompactIconButton
          label={lookupMessage(mode)}
          onPress={async () => {
            // The toast names the mode that the call answers with, not one worked out from the
            // button.
            const next = await music.changeMode().catch(showRequestError);
            if (next) showLocalizedToast(modes[next]![0]);
          }}
        >
          <Picture name={modePicture} class="size-6" />
        </CompactIconButton>
        {isHere && (
          <CompactIconButton
            label={lookupMessage('music_volume_setting_title')}
            pressed={isVolumeShown.value}
            onPress={() => {
              isVolumeShown.value = !isVolumeShown.value;
            }}
          >
            <Picture name="assets/channel/music_volume_plus.png" class="size-6" />
          </CompactIconButton>
        )}
        {isHere && isVolumeShown.value ? (
          <Slider
            label={lookupMessage('music_volume_setting_title')}
            value={music.volume.value}
            class="flex-1 [--knob:white]"
            onInput={music.setVolume}
          />
        ) : (
          <span class="flex-1" />
        )}
        <CompactIconButton
          label={lookupMessage('channel_ktv_dialog_next_text')}
          onPress={async () => (await needSeat(room)) && music.next().catch(showRequestError)}
        >
          <Picture name="assets/channel/list_nextsong.webp" class="size-7" />
        </CompactIconButton>
        <CompactIconButton
          label={lookupMessage('play_music')}
          pressed={!music.isPaused.value}
          onPress={() => playSong(room, { songId: playing.id })}
        >
          <Picture name={music.isPaused.value ? 'assets/channel/list_play_on.webp' : 'assets/channel/play_pause.webp'} class="size-7" />
        </CompactIconButton>
      </div>
    </section>
  );
}
