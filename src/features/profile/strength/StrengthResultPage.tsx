/*
 * Shows the outcome of a strength check and lets the person save it as a picture or post it. The
 * figures come from shared signals: the power and rank from the signed-in person's game card, the
 * comparison from what the last check left in shareBeaten. Without a person, a card or a power, an
 * empty state takes the place of the result. Saving and posting both go through one drawing
 * routine, so the picture carries the same figures as the page.
 */
import type { PageProps } from '#core/pages';
import { myUserInfo } from '#features/account';
import { UserAvatar } from '#features/people/UserAvatar';
import { publishPost } from '#features/posts/creator/publishing';
import { lookupMessage } from '#l10n';
import { drawCard } from '#platform/drawCard';
import { Gender } from '#proto/core/enums_pb';
import { PostLabel } from '#proto/ugc/enums_pb';
import { EmptyStateView } from '#ui/lists/StatePlaceholder';
import { savePicture } from '#ui/media/savePicture';
import { ThemedTopBar } from '#ui/pages/ThemedTopBar';
import { Picture } from '#ui/pictures/Picture';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { CompactIconButton } from '#ui/press/CompactIconButton';
import { GradientText } from '#ui/tell/GradientText';
import { rankOfCard, recordOfCard } from '../gameCards/gameCard';
import { explainPower } from './explainPower';
import { myGameCard, shareBeaten } from './strengthCheck';

/** What the two screenshots have shown: rank, power, and how many players of the same rank are weaker. */
export default function StrengthResultPage({ page }: PageProps<'gameORCPower'>) {
  const me = myUserInfo.value;
  const card = myGameCard.value;
  // A power of 0 counts as none here, as does a missing record: both end in the empty state below.
  // From there on the power is a number above or below zero, which is what post() is given.
  const power = recordOfCard(card)?.power;
  if (!me || !card || !power) {
    return (
      <div class="flex size-full flex-col">
        <ThemedTopBar />
        <EmptyStateView class="my-auto" />
      </div>
    );
  }
  // A card can be without a known rank. The page then leaves the rank badge out, and the drawn
  // card gets an empty text in its place.
  const rank = rankOfCard(card);
  const beaten = shareBeaten.value;
  // When shareBeaten is empty, this is the empty string as well, not a sentence with a hole in it.
  // With "60%" the share stands between the two message halves. The paragraph on the page is left
  // out when this is empty.
  const comparison = beaten && `${lookupMessage('game_orc_power_defeat')} ${beaten} ${lookupMessage('game_orc_power_defeat_sub')}`;

  // Draws afresh at each call, from the values of the render that made it. The empty fallbacks
  // keep each entry a text even when rank or comparison is missing, so the other lines keep their
  // places.
  const draw = () =>
    drawCard([
      { text: me.nickname, y: 180, size: 48, colour: '#ffffff' },
      { text: rank?.name ?? '', y: 290, size: 40, colour: '#ffe6aa' },
      { text: lookupMessage('mlbb_tag_power'), y: 430, size: 40, colour: '#ffffffcc' },
      { text: `${power}`, y: 550, size: 150, colour: '#ffdb8b' },
      { text: comparison, y: 700, size: 32, colour: '#ffffffcc' },
    ]);
  async function save() {
    // The object URL keeps the drawn picture in memory until it is revoked, so it is given back
    // below.
    const address = URL.createObjectURL(await draw());
    await savePicture(address);
    // This has to wait for savePicture: revoked earlier, the address would no longer lead to the
    // picture.
    URL.revokeObjectURL(address);
  }
  async function post(points: number) {
    // The picture must be complete before anything is published. If drawing fails, the function
    // stops here, and the page stays open with nothing posted.
    const picture = new File([await draw()], 'power.png', { type: 'image/png' });
    // With a known share the message takes both values, say power 2500 and powerRank "60%".
    // Without one, the text is just the label and the number, as in "label: 2500".
    const content = beaten
      ? lookupMessage('game_orc_power_ugc_content', { power: points, powerRank: beaten })
      : `${lookupMessage('mlbb_tag_power')}: ${points}`;
    // Publishing is started and not awaited, so the page closes at once while the post is still on
    // its way.
    void publishPost({ content, files: [picture], topicId: 0n, label: PostLabel.POST_LABEL_POWERED });
    page.close();
  }

  return (
    <div class="in-room relative isolate flex size-full flex-col overflow-y-auto bg-surface text-white">
      <Picture name="assets/my/game_orc_power_bg.webp" fit="cover" class="absolute inset-0 -z-10 size-full" />
      <CompactIconButton
        label={lookupMessage('mlbb_power_tip_dialog_title')}
        class="absolute! inset-e-4 top-[calc(env(safe-area-inset-top)+1rem)]"
        onPress={explainPower}
      >
        <Picture name="assets/my/game_orc_power_question.webp" class="size-6" />
      </CompactIconButton>
      <section class="mx-8 mt-[calc(env(safe-area-inset-top)+4rem)] flex flex-col items-center gap-3 rounded-sheet bg-black/50 px-6 py-8 text-center">
        <h1 class="text-sm text-white/70">{lookupMessage('game_orc_power_success')}</h1>
        <span class={`rounded-full border-2 ${me.gender === Gender.MALE ? 'border-[#2F8FFF]' : 'border-[#FF326C]'}`}>
          <UserAvatar uid={me.uid} size={72} />
        </span>
        <bdi class="line-clamp-2 font-bold text-base">{me.nickname}</bdi>
        {rank?.name && (
          <span class="flex items-center gap-1 rounded-full bg-golden px-3 py-1 font-semibold text-deep text-xs">
            <Picture name={rank.picture} class="size-4" />
            {rank.name}
          </span>
        )}
        <Picture name="assets/my/game_orc_power_line.webp" class="w-full" />
        <span class="flex items-center gap-1 font-semibold text-sm">
          <Picture name="assets/my/orc_ic_power.webp" class="size-7" />
          {lookupMessage('mlbb_tag_power')}
        </span>
        <GradientText colors={['#ffe9be', '#ffb84d']} class="font-bold text-6xl">
          {power}
        </GradientText>
        {comparison && <p class="text-balance text-sm text-white/80">{comparison}</p>}
      </section>
      <div class="mx-8 mt-auto flex flex-col gap-3 pt-8 pb-[max(1.5rem,env(safe-area-inset-bottom))]">
        <CapsuleButton wide onPress={() => page.close()}>
          {lookupMessage('game_orc_power_get_it')}
        </CapsuleButton>
        <div class="flex gap-3">
          <CapsuleButton wide look="quiet" class="min-w-0 px-3!" onPress={save}>
            {lookupMessage('game_orc_power_save')}
          </CapsuleButton>
          <CapsuleButton wide look="quiet" class="min-w-0 px-3!" onPress={() => post(power)}>
            {lookupMessage('play_wall_release_page_post')}
          </CapsuleButton>
        </div>
      </div>
    </div>
  );
}
