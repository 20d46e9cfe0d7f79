import type { PlainMessageKey } from '#l10n';
import { Gender } from '#proto/core/enums_pb';

const forAll = [1, 2, 3, 4, 5, 6, 7, 8];
const toPlay = [14, 15, 16, 17];
const SHOWN = 5;

const linesFor = (writer: Gender, reader: Gender): readonly number[] => {
  const toMan = reader === Gender.MALE;
  if (writer === Gender.MALE) return toMan ? [...forAll, ...toPlay] : [...forAll, 9, 10, 11, ...toPlay];
  return toMan ? [...forAll, 12, 13] : forAll;
};

/** Some first lines that one could write to somebody, another choice each time. */
export function pickOpeners(writer: Gender, reader: Gender): PlainMessageKey[] {
  const lines = [...linesFor(writer, reader)];
  return Array.from({ length: SHOWN }, () => lines.splice(Math.floor(Math.random() * lines.length), 1)[0]!).map(
    (line) => `im_random_message_${line}` as PlainMessageKey,
  );
}
