/*
 * Reads two game screenshots, takes the rank from one and the figures of play from the other, and
 * keeps both as proof on the person's game card. Reading comes first and touches no stored tags.
 * Only when both pictures could be read does one transaction claim them for this person, save tags
 * and record, and compare the power with others of the same rank. A picture that can't be read
 * yields a message in its own result, while one that somebody else has shown fails the whole call.
 */
import { createHash } from 'node:crypto';
import type { MessageInitShape } from '@bufbuild/protobuf';
import { Code, ConnectError } from '@connectrpc/connect';
import { BattleType, MlbbSeason } from '#proto/core/tags/mlbb_pb';
import { WellKnownType } from '#proto/core/tags/tags_pb';
import { Profile } from '#proto/profile/profile_pb';
import { type IdentificationResultSchema, ScreenshotType, SectionExtendsionState } from '#proto/profile/screenshots_pb';
import { callerOf, languageOf } from '#server/base/caller';
import { createLimit } from '#server/base/limits';
import { refusal, refusalText } from '#server/base/refusal';
import type { Router, Service } from '#server/base/service';
import { readUpload } from '#server/files/uploads';
import { readScreenshot } from '#server/screenshots/reader';
import { tellTags } from './choosingTags';
import { type GameRecord, type Played, powerOf, recordSection, saveRecord } from './gameRecords';
import { heroes } from './heroes';
import { collections, tagId } from './tagCollections';
import { chosenIn, collectionFor, RANKED_GAME, saveTags, standingOf } from './tags';

type Result = MessageInitShape<typeof IdentificationResultSchema>;

/** What the game calls the figures of its statistics. */
const labels: Readonly<Record<keyof Played, RegExp>> = {
  matches: /matches|battles/i,
  winRate: /win rate/i,
  mvp: /^mvp$/i,
  legendary: /legendary/i,
  savage: /savage/i,
  maniac: /maniac/i,
  tripleKill: /triple kill/i,
  highestKill: /highest kill/i,
  highestAssist: /highest assist/i,
  longestWinStreak: /win streak/i,
};
/**
 * Zeros for figures that a screenshot doesn't show, so that Played is complete. It also fixes the
 * order of the keys, which the claim on the figures relies on.
 */
const none = Object.fromEntries(Object.keys(labels).map((name) => [name, 0])) as Record<keyof Played, number>;

const seasons = [
  [/all seasons/i, MlbbSeason.MLBB_SEASON_ALL],
  [/current season/i, MlbbSeason.MLBB_SEASON_CURRENT],
] as const;
const modes = [
  [/\brank(ed)?\b/i, BattleType.BATTLE_TYPE_RANK],
  [/\bclassic\b/i, BattleType.BATTLE_TYPE_CLASSIC],
  [/\bbrawl\b/i, BattleType.BATTLE_TYPE_BRAWL],
] as const;
/** Which of the choices was made: where several stand on the screen, nothing tells it. */
function onlyOne<T>(written: string, choices: readonly (readonly [RegExp, T])[]): T | undefined {
  // With "Current Season" alone on the screen the answer is that season. If "All Seasons" stands
  // there too, as in a menu, two match and the answer is undefined.
  const found = choices.filter(([name]) => name.test(written));
  return found.length === 1 ? found[0]![1] : undefined;
}

/**
 * Looked up once when the module loads. Should the game or its rank question vanish from
 * collections, loading fails at once rather than at the first screenshot.
 */
const question = collections.find(({ id }) => id === RANKED_GAME)!.questions.find(({ kind }) => kind === WellKnownType.RANK)!;

/** "Epic II" and "Mythical Glory" name a rank; "Legendary" counts something. */
const rankIn = (texts: readonly string[]): string | undefined =>
  texts.flatMap((text) => question.tags!.find((rank) => new RegExp(`^${rank}(ical)?\\b`, 'i').test(text)) ?? [])[0];

const no = (reason: string, text: string) => refusal(Code.FailedPrecondition, reason, text);
const noRank = () => no('NO_RANK', 'No rank can be read here. Take a screenshot of your profile in the game');
const noFigures = () => no('NO_FIGURES', 'Matches, win rate and MVP can’t be read here. Take a screenshot of your statistics');
const usedByOthers = () => no('SCREENSHOT_USED', 'Somebody else has already shown this screenshot');

async function readRank(picture: Uint8Array): Promise<string> {
  // No labels are passed, since only the plain texts matter here. The first text that begins with
  // a rank wins: "Epic II" gives Epic.
  const rank = rankIn((await readScreenshot(picture, {})).texts);
  if (!rank) throw noRank();
  return rank;
}

async function readStatistics(picture: Uint8Array) {
  const { figures, texts } = await readScreenshot(picture, labels);
  const { matches = 0, winRate, mvp } = figures;
  // Figures that can't belong together are treated as misread. 320 matches with 57.3 % and 48 MVP
  // pass; 321 MVP in 320 matches don't, nor does a win rate over 100. An MVP count of 0 is fine,
  // but a missing one isn't.
  if (!matches || winRate === undefined || winRate > 100 || mvp === undefined || mvp > matches) throw noFigures();
  const written = texts.join(' ');
  // Names are matched as whole words in any case. The result follows the order of heroes, not the
  // order on the screen.
  const favourites = heroes.flatMap(({ name }) => (new RegExp(`\\b${name}\\b`, 'i').test(written) ? tagId({ id: 'hero' }, name) : []));
  const played: Played = { ...none, ...figures };
  return { played, favourites, season: onlyOne(written, seasons), battleType: onlyOne(written, modes) };
}

/** Remembers whose pictures these are. */
function claim({ database }: Service, uid: bigint, content: string): void {
  // A conflict is ignored here and settled by the lookup that follows: showing one's own
  // screenshot again passes, while content under another uid is refused.
  database.run('INSERT INTO shown_screenshot (content, uid) VALUES (?, ?) ON CONFLICT DO NOTHING', [content, uid]);
  if (!database.get('SELECT 1 FROM shown_screenshot WHERE content = ? AND uid = ?', [content, uid])) throw usedByOthers();
}

const hashOf = (picture: Uint8Array) => createHash('sha256').update(picture).digest('base64url');

/** The rank, the figures and the heroes beside them stand on the card at once; what else it says stays. */
function keepProof(service: Service, uid: bigint, rank: string, record: GameRecord, favourites: readonly string[]): void {
  // What was read replaces the earlier choice because it is spread last. If no hero was
  // recognised, the key is left out altogether, so that heroes chosen by hand stay.
  const read = { [question.id]: [tagId(question, rank)], ...(favourites.length && { hero: favourites }) };
  saveTags(service, uid, RANKED_GAME, { ...chosenIn(service, uid, RANKED_GAME), ...read });
  saveRecord(service, uid, RANKED_GAME, record);
}

/** How many in a hundred players of the same rank are weaker; nothing where there is none. */
function shareOfWeaker(service: Service, uid: bigint, power: number): string {
  // Counts only others with a record in this game and the same rank; the person's own row is
  // excluded. standingOf comes from the tags here, not from standing.ts, and supplies the rank as
  // saved.
  const { others, weaker } = service.database.get<{ others: bigint; weaker: bigint }>(
    `SELECT count(*) AS others, count(*) FILTER (WHERE record ->> '$.power' < ?4) AS weaker FROM person_tags
     WHERE collection = ?1 AND record IS NOT NULL AND chosen ->> '$.rank[0]' = ?2 AND uid <> ?3`,
    [RANKED_GAME, standingOf(service, uid).rank ?? '', uid, power],
  )!;
  // Bigint division rounds down: 2 weaker of 3 give 200 / 3 = "66%". Asking for weaker first also
  // rules out dividing by zero, since without others there are no weaker ones.
  return weaker ? `${(weaker * 100n) / others}%` : '';
}

function resultOf(type: ScreenshotType, read: PromiseSettledResult<unknown>, language: string): Result {
  if (read.status === 'fulfilled') return { type, sections: [{ state: SectionExtendsionState.OK }] };
  // Only refusals become a text beside the picture. Anything else is an unexpected failure and
  // must fail the call, not pass for an unreadable screenshot.
  if (!(read.reason instanceof ConnectError)) throw read.reason;
  return { type, LocalizedError: refusalText(read.reason, language) };
}

export function routes(router: Router, service: Service) {
  const tries = createLimit(12, 60, service.now);

  /** Two screenshots of the game tell somebody's rank and how they play; what they say stands on the card from then on. */
  router.rpc(Profile.method.identifyScreenshot, async ({ screenshots }, context) => {
    const uid = callerOf(context);
    const language = languageOf(context);
    // Counted per person and before any reading, so attempts that fail use up the limit as well.
    tries.count(`${uid}`);
    const pictureOf = (type: ScreenshotType) => {
      const address = screenshots.find(({ screenshotType }) => screenshotType === type)?.screenshotUrl ?? '';
      // Keeps what follows the last "/files/", so "x/files/abc" becomes "abc"; a bare key passes
      // unchanged. The uid goes along so that people can only name their own uploads.
      return readUpload(service, uid, address.replace(/^.*\/files\//, ''));
    };
    const [profile, statistics] = await Promise.all([
      pictureOf(ScreenshotType.SCREENSHOT_TYPE_RANK),
      pictureOf(ScreenshotType.SCREENSHOT_TYPE_BATTLE),
    ]);
    if (!profile || !statistics) throw refusal(Code.InvalidArgument, 'SCREENSHOT_MISSING', 'Please choose both screenshots');

    // allSettled rather than all: if both pictures are wrong, the person learns it about both in
    // one go.
    const [rank, read] = await Promise.allSettled([readRank(profile), readStatistics(statistics)]);
    // The slow reading is over at this point. The function returned here does the database work
    // without a single await.
    return () => {
      if (rank.status !== 'fulfilled' || read.status !== 'fulfilled') {
        return {
          results: [
            resultOf(ScreenshotType.SCREENSHOT_TYPE_RANK, rank, language),
            resultOf(ScreenshotType.SCREENSHOT_TYPE_BATTLE, read, language),
          ],
        };
      }
      const { played, favourites, season, battleType } = read.value;
      const record = { ...played, power: powerOf(played), season, battleType };
      const beaten = service.database.transaction(() => {
        // The files are claimed by hash, and the figures as text as well: a picture saved anew has
        // another hash but still shows the same figures. power is left out, because only what was
        // read identifies the picture.
        for (const content of [hashOf(profile), hashOf(statistics), JSON.stringify(played)]) claim(service, uid, content);
        keepProof(service, uid, rank.value, record, favourites);
        // Has to follow keepProof, which saves the rank that the comparison looks up.
        return shareOfWeaker(service, uid, record.power);
      });
      // Stands after the transaction, so a refused claim, which throws, tells nobody of tags that
      // weren't kept.
      tellTags(service, uid);
      // Read again after saving, so that the answer shows the new rank as selected.
      const ranks = collectionFor(service, uid, RANKED_GAME, language).sections!.find(({ id }) => id === question.id)!;
      return {
        results: [
          { type: ScreenshotType.SCREENSHOT_TYPE_RANK, sections: [{ section: ranks }] },
          { type: ScreenshotType.SCREENSHOT_TYPE_BATTLE, sections: [{ section: recordSection(record, beaten) }] },
        ],
      };
    };
  });
}
