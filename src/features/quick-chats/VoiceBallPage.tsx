/*
 * Shows the settings page of the ball: a switch, a way to the quick chat settings, and a guide
 * made of an optional film and captioned pictures. On mounting, it looks up the film, switches the
 * ball on if the caller asked for that, and looks for new quick chats, with none of the three
 * waiting for another. The switch state and the unread dot are read from signals shared with the
 * rest of the app, so a change made elsewhere shows here too.
 */
import { useSignal } from '@preact/signals';
import { useEffect } from 'preact/hooks';
import { openPage, type PageProps } from '#core/pages';
import { youTubeIdOf } from '#core/youTubeId';
import { currentRoom } from '#features/room/currentRoom';
import { ballVideo } from '#features/room/ground/roomConfiguration';
import { lookupMessage, type PlainMessageKey } from '#l10n';
import { SettingRow, SwitchRow } from '#ui/lists/rows';
import { ThemedTopBar } from '#ui/pages/ThemedTopBar';
import { partOnDemand } from '#ui/partOnDemand';
import type { PictureName } from '#ui/pictures/names';
import { Picture } from '#ui/pictures/Picture';
import { isBallOn, switchBall } from './ball';
import { checkQuickChats, hasAnyUnread } from './catalogue';

/**
 * Imported dynamically, so the film's code isn't among this page's static imports. The empty box
 * passed along is 2.1 times as wide as it is high.
 */
const GuideFilm = partOnDemand(() => import('#features/room-media/films/GuideFilm'), <div class="aspect-[2.1] w-full" />);

/**
 * Shown in the order of this list, which isn't the order of the numbers in the message keys: step3
 * comes first and step2 last, while step0 is the introduction above them. Titles serve as keys of
 * the figures, so each may occur only once.
 */
const uses: readonly { title: PlainMessageKey; pictures: readonly PictureName[] }[] = [
  { title: 'float_ball_use_step3', pictures: ['assets/my/float_use_step1.webp'] },
  { title: 'float_ball_use_step4', pictures: ['assets/my/float_use_step2.webp', 'assets/my/float_use_step2_2.webp'] },
  { title: 'float_ball_use_step1', pictures: ['assets/my/float_use_step3.webp'] },
  { title: 'float_ball_use_step2', pictures: ['assets/my/float_use_step4.webp'] },
];

/** Switches the ball on and off, and tells what it is good for. */
export default function VoiceBallPage({ parameters }: PageProps<'mySettingFloatBall'>) {
  // Stays undefined until the lookup has brought an id, and the guide leaves the film out as long
  // as it is.
  const film = useSignal<string | undefined>(undefined);
  useEffect(() => {
    void ballVideo().then((video = '') => {
      // An id that begins with "film-" is kept whole, so "film-7" stays "film-7"; any other value
      // goes through youTubeIdOf. The default above stands in for undefined, on which startsWith
      // would throw.
      film.value = video.startsWith('film-') ? video : youTubeIdOf(video);
    });
    // Without the isBallOn check, a ball that is on already would bring the success toast again.
    // Callers that only want to show the page pass false, as the game tools do.
    if (parameters.switchFloatBall && !isBallOn.peek()) void switchBall(true, currentRoom.peek());
    // Does nothing for people who have no kept catalogue. For others it may add unread marks,
    // which light the dot below while the page is open.
    void checkQuickChats();
  }, []);
  return (
    <div class="flex size-full flex-col bg-surface">
      <ThemedTopBar title={lookupMessage('float_ball_setting_page_title')} />
      <div class="min-h-0 flex-1 overflow-y-auto pb-[calc(env(safe-area-inset-bottom)+24px)]">
        <SwitchRow
          title={
            <span class="flex items-center gap-3">
              <Picture name="assets/my/ic_float_setting1.webp" class="size-6" />
              {lookupMessage('float_ball_setting_page_open')}
            </span>
          }
          checked={isBallOn.value}
          onChange={(on) => switchBall(on, currentRoom.peek())}
        />
        <SettingRow
          icon={<Picture name="assets/my/quickchatsetting.webp" class="size-6" />}
          title={lookupMessage('quick_chat_setting_entrance_title')}
          dot={hasAnyUnread()}
          onTap={() => openPage('quickChatSetting', { from_function: 'voice_ball_setting' })}
        />
        <section class="mx-4 mt-4 flex flex-col gap-4 rounded-card bg-fill p-4">
          <div>
            <h2 class="font-bold text-base">{lookupMessage('float_ball_use_title')}</h2>
            <p class="pt-1 font-semibold text-xs">{lookupMessage('float_ball_use_step0')}</p>
          </div>
          {film.value && <GuideFilm id={film.value} label={lookupMessage('float_ball_use_title')} />}
          {uses.map(({ title, pictures }) => (
            <figure key={title} class="flex flex-col gap-2">
              <figcaption class="font-semibold text-xs">{lookupMessage(title)}</figcaption>
              {pictures.map((picture) => (
                <Picture key={picture} name={picture} class="h-36 w-full overflow-hidden rounded-card-small" />
              ))}
            </figure>
          ))}
        </section>
      </div>
    </div>
  );
}
