/*
 * Runs the benches of this folder one after the other, in alphabetical order, so that they don't
 * compete for the machine. Names on the command line narrow the choice: "home chat" runs chat,
 * then home.
 */
import { readdirSync } from 'node:fs';
import { basename } from 'node:path';

/** Prints one figure; a bench informs, it never fails a build. */
export type Report = (figure: string, value: number, unit: string) => void;

const wanted = process.argv.slice(2);
const files = readdirSync(import.meta.dirname).filter((file) => file.endsWith('.bench.ts'));

for (const file of files.sort()) {
  const name = basename(file, '.bench.ts');
  if (wanted.length && !wanted.includes(name)) continue;
  console.log(`\n${name}`);
  try {
    const { run } = (await import(`./${file}`)) as { run(report: Report): Promise<void> };
    // Small values keep two decimals: 9.876 prints as 9.88, but 123.4 as 123.
    await run((figure, value, unit) => console.log(`  ${figure.padEnd(64)} ${value.toFixed(value < 10 ? 2 : 0).padStart(8)} ${unit}`));
  } catch (error) {
    // One that fails leaves the others their turn.
    console.log(`  could not be measured: ${error instanceof Error ? error.message : error}`);
  }
}
// Ends the process even if a failed bench has left a browser or a service open.
process.exit(0);
