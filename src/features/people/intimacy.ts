/*
 * Holds one JSON object in a user setting, from uid to an `IntimacyInfo` that is itself JSON text.
 * Both writing and reading go through `kept`, which parses the object again only when the stored
 * text has changed.
 */
import { fromJsonString, toJsonString } from '@bufbuild/protobuf';
import { logWarn } from '#core/log';
import { userSettingGetText, userSettingSet } from '#core/store/userSettings';
import { type IntimacyInfo, IntimacyInfoSchema } from '#proto/friendship/intimacy_pb';
import type { Standing } from './standing';

const KEPT = 'intimacyNumMap';

/**
 * Comparing the text also notices a change of account, with no need to reset this.
 */
let read: { text: string; records: Record<string, string> } = { text: '', records: {} };
function kept(): Record<string, string> {
  const text = userSettingGetText(KEPT);
  if (text !== read.text) read = { text, records: text ? JSON.parse(text) : {} };
  return read.records;
}

/** Keeps on the device how close people are, so that their conversations look the same before the service has told. */
export function keepIntimacies(uids: readonly bigint[], standings: ReadonlyMap<bigint, Standing>): void {
  // A copy, because `read.records` has to keep matching `read.text`.
  const next = { ...kept() };
  for (const uid of uids) {
    const intimacyInfo = standings.get(uid)?.intimacyInfo;
    // A missing record and a score of 0 both delete the entry; people outside `uids` keep theirs.
    if (intimacyInfo?.score) next[`${uid}`] = toJsonString(IntimacyInfoSchema, intimacyInfo);
    else delete next[`${uid}`];
  }
  userSettingSet(KEPT, JSON.stringify(next));
}

export function keptIntimacy(uid: bigint): IntimacyInfo | undefined {
  const text = kept()[`${uid}`];
  try {
    return text ? fromJsonString(IntimacyInfoSchema, text, { ignoreUnknownFields: true }) : undefined;
  } catch (error) {
    logWarn('standing', 'what was kept can not be read', error);
    return undefined;
  }
}
