import { create, type MessageInitShape } from '@bufbuild/protobuf';
import { beforeAll, expect, test } from 'vitest';
import { setLanguage } from '#l10n';
import { type MlbbRecordV2Schema, MlbbRecordV2IdentifyStatus as Status } from '#proto/core/tags/mlbb_pb';
import { TagCollectionSchema, WellKnownType } from '#proto/core/tags/tags_pb';
import { PlaymateRecommendReasonType as Reason } from '#proto/friendship/recommendations_pb';
import { gameTilesOf } from './tiles';

beforeAll(() => setLanguage('en'));

const record = { matches: '900', mvp: '120', winRate: '55%', savage: '7', identifyStatus: Status.OCR_IDENTIFIED };

function card(chosen: { rank?: string; role?: string; lane?: string }, mlbbRecordV2?: MessageInitShape<typeof MlbbRecordV2Schema>) {
  const section = (id: 'rank' | 'role' | 'lane', wellKnownType: WellKnownType) => ({
    id,
    wellKnownType,
    tagsSelectorInput: { tags: [{ id: `${id}_other` }, { id: `${id}_x`, localizedName: chosen[id] ?? '', selected: Boolean(chosen[id]) }] },
  });
  const sections = [section('rank', WellKnownType.RANK), section('role', WellKnownType.ROLE), section('lane', WellKnownType.LANE)];
  return create(TagCollectionSchema, { id: 'mobile_legends', sections: [...sections, ...(mlbbRecordV2 ? [{ mlbbRecordV2 }] : [])] });
}

test.each([
  ['who has no role shows the lane', card({ rank: 'Epic', lane: 'Roam' }), [], ['Epic', 'Roam']],
  ['a lane that is the reason comes before the own one', card({ lane: 'Roam' }), [{ type: Reason.RECOMMEND_LANE, tag: 'Mid' }], ['Mid']],
  ['numbers fill what is left', card({ rank: 'Epic' }, record), [], ['Epic', 'Matches: 900', 'MVPs: 120']],
  [
    'a reason comes before other numbers',
    card({ rank: 'Epic' }, record),
    [{ type: Reason.RECOMMEND_TOP_SAVAGE }],
    ['Epic', 'Savage: 7', 'Matches: 900'],
  ],
  [
    'power takes the second place',
    card({ rank: 'Epic', role: 'Tank' }, { ...record, power: 2300 }),
    [{ type: Reason.RECOMMEND_TOP_MVP }],
    ['Epic', 'Power: 2300', 'Tank'],
  ],
  ['power stands alone', card({}, { power: 2300, identifyStatus: Status.OCR_IDENTIFIED }), [], ['Power: 2300']],
  ['what nobody has checked is left out', card({ rank: 'Epic' }, { ...record, power: 9, identifyStatus: 0 }), [], ['Epic']],
])('%s', (_, given, reasons: { type: number; tag?: string }[], wanted) => {
  const told = reasons.map(({ type, tag }) => ({ type, tag: tag === undefined ? undefined : { localizedName: tag } }));
  const tiles = gameTilesOf(given, told as Parameters<typeof gameTilesOf>[1]);
  expect(tiles.map(({ label, value }) => (label ? `${label}: ${value}` : value))).toEqual(wanted);
});
