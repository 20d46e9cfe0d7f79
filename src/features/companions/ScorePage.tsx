/*
 * Shows what the signed-in companion's score is made of and how each part is earned. One load
 * fetches the score and the level, which then go down to the two cards as plain props. The table
 * of parts steers both cards: its keys pick the numbers out of the score, the first text of each
 * pair is the label and the second the explanation. The only state is the part chosen among the
 * rules.
 */
import { useSignal } from '@preact/signals';
import type { PageProps } from '#core/pages';
import { unaryCall } from '#core/rpc';
import { currentUserId } from '#core/session';
import { lookupMessage, type PlainMessageKey } from '#l10n';
import { formatIgnoringPound } from '#l10n/serverText';
import { GameAccompany } from '#proto/game_accompany/game_accompany_pb';
import type { AccompanyLevel } from '#proto/gameaccompany/companion_tags_pb';
import { type GetAccompanyScoreResponse, Order } from '#proto/gameaccompany/order_pb';
import { Fetched } from '#ui/lists/Fetched';
import { showTwoButtonDialog } from '#ui/overlay';
import { ThemedTopBar } from '#ui/pages/ThemedTopBar';
import { Picture } from '#ui/pictures/Picture';
import { CompactIconButton } from '#ui/press/CompactIconButton';
import { levelMarks } from './skills/skillFacts';

/** What the score is made of, and how each part is earned */
const parts = {
  ability: ['ladder_ability', 'ladder_ability_content'],
  service: ['ladder_order_form', 'ladder_order_form_content'],
  activity: ['ladder_activity', 'ladder_activity_content'],
  label: ['ladder_tag', 'ladder_tag_content'],
} as const satisfies Partial<Record<keyof GetAccompanyScoreResponse, readonly [PlainMessageKey, PlainMessageKey]>>;
type Part = keyof typeof parts;
/**
 * Object.keys keeps the order of the table, so both cards list ability, service, activity and
 * label in that order. It is typed as string[], which is why the cast is needed to index the
 * score.
 */
const names = Object.keys(parts) as Part[];

/**
 * Takes two rounds: score and skills don't depend on each other and are asked for together, but
 * the level needs the id of a skill and has to wait. If one of the requests fails, the whole load
 * does.
 */
async function load() {
  const [score, { skillIntroduction }] = await Promise.all([
    unaryCall(Order.method.getAccompanyScore, {}),
    unaryCall(GameAccompany.method.getSkillIntroduction, { uid: currentUserId.peek() }),
  ]);
  // Only the first skill is asked about. With an empty list this is undefined, details becomes
  // undefined too, and the third request is skipped.
  const [skill] = skillIntroduction;
  const details = skill && { uid: currentUserId.peek(), collectionId: skill.collectionId };
  const level = details && (await unaryCall(GameAccompany.method.getSkillDetailInfo, details)).accompanyLevel;
  return { score, level };
}

const explain = () =>
  showTwoButtonDialog({
    title: lookupMessage('ladder_score_tips_title'),
    message: <span class="whitespace-pre-line">{lookupMessage('ladder_score_tips_content')}</span>,
    single: true,
  });

/** What a companion's work is worth: it decides their level, and how high they stand in lists. */
export default function ScorePage(_: PageProps<'ladderPlayers/center/score'>) {
  return (
    <div class="flex size-full flex-col bg-fill">
      <ThemedTopBar
        title={lookupMessage('ladder_playmate_score')}
        actions={
          <CompactIconButton label={lookupMessage('ladder_score_tips_title')} onPress={() => void explain()}>
            <Picture name="assets/ladder_players/ic_sk_list_question.webp" class="size-6" />
          </CompactIconButton>
        }
      />
      <Fetched fetch={load} class="my-auto">
        {({ score, level }) => (
          <div class="flex min-h-0 flex-1 flex-col gap-3 overflow-y-auto p-4 pb-[max(24px,env(safe-area-inset-bottom))]">
            <Total score={score} level={level} />
            <Rules score={score} />
          </div>
        )}
      </Fetched>
    </div>
  );
}

/** How far they have come: the sign and its name */
function Level({ level }: { level: AccompanyLevel | undefined }) {
  // No level at all is treated like a level of type 0. When the table has no picture for the type,
  // the name is left out as well.
  const mark = levelMarks[level?.type ?? 0];
  if (!mark) return null;
  return (
    <p class="absolute end-4 top-3 flex max-w-1/2 items-center gap-1.5 rounded-full bg-gold/15 py-1 ps-1.5 pe-3 font-semibold text-xs">
      <Picture name={mark} class="size-7 shrink-0" />
      <bdi class="truncate">{formatIgnoringPound(level?.name)}</bdi>
    </p>
  );
}

/**
 * The deduction is added as a last pair after the parts, because it has no entry in the table and
 * so no button among the rules. Points below zero get a typographic minus before their positive
 * value, so -5 reads −5, while 0 reads +0. The fixed direction keeps the sign in front of the
 * digits in languages written from right to left. The reversed column puts the number above its
 * label, though dt has to come first in the markup.
 */
const Total = ({ score, level }: { score: GetAccompanyScoreResponse; level: AccompanyLevel | undefined }) => (
  <section class="relative rounded-card bg-surface p-4">
    <Level level={level} />
    <h2 class="text-ink-quiet text-sm">{lookupMessage('ladder_total_score')}</h2>
    <p class="font-bold text-4xl tabular-nums">{score.total}</p>
    <dl class="mt-3 flex justify-between gap-1 text-center text-2xs text-ink-quiet">
      {[...names.map((name) => [parts[name][0], score[name]] as const), ['ladder_deduct', score.deduct] as const].map(([label, points]) => (
        <div key={label} class="flex min-w-0 flex-auto flex-col-reverse">
          <dt class="line-clamp-2">{lookupMessage(label)}</dt>
          <dd dir="ltr" class="font-semibold text-ink text-sm tabular-nums">
            {points < 0 ? `−${-points}` : `+${points}`}
          </dd>
        </div>
      ))}
    </dl>
  </section>
);

/**
 * Each button shows the points of one part and makes it the chosen one, and the paragraph below
 * shows the second text of that part. The four columns match the four parts; a fifth would wrap
 * into a new row.
 */
function Rules({ score }: { score: GetAccompanyScoreResponse }) {
  // One part is chosen from the start and a tap can only replace it, so the paragraph has a text
  // to look up at any time.
  const chosen = useSignal<Part>('ability');
  return (
    <section class="rounded-card bg-surface p-4">
      <h2 class="pb-3 font-semibold text-base">{lookupMessage('ladder_scoring_system')}</h2>
      <div class="grid grid-cols-4 gap-2">
        {names.map((name) => (
          <button
            key={name}
            type="button"
            aria-pressed={name === chosen.value}
            class={`pressable flex min-h-14 flex-col items-center justify-center rounded-card-small px-1 text-2xs ${name === chosen.value ? 'bg-ink text-surface' : 'bg-fill'}`}
            onClick={() => {
              chosen.value = name;
            }}
          >
            <b class="text-sm tabular-nums">{score[name]}</b>
            <span class="line-clamp-2">{lookupMessage(parts[name][0])}</span>
          </button>
        ))}
      </div>
      <p class="whitespace-pre-line pt-4 text-ink-quiet text-sm">{lookupMessage(parts[chosen.value][1])}</p>
    </section>
  );
}
