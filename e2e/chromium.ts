/*
 * Looks for a Chromium that can be run, for whoever imports `findChromium`, and installs one when
 * started as a program itself. A run as a program searches, installs if nothing was found, and
 * searches again, ending with an error if there is still none.
 */
import { execFileSync } from 'node:child_process';
import { accessSync, constants, existsSync, readFileSync } from 'node:fs';
import { delimiter, join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { chromium } from '@playwright/test';

const names = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable'];

/**
 * `accessSync` answers by throwing, so a missing path and one that may not be run both become
 * false.
 */
function isProgram(path: string) {
  try {
    accessSync(path, constants.X_OK);
    return true;
  } catch {
    return false;
  }
}

/** The browser named by CHROMIUM, else the system's own, else Playwright's. */
export function findChromium(): string | undefined {
  const folders = (process.env.PATH ?? '').split(delimiter);
  const candidates = [
    process.env.CHROMIUM,
    ...folders.flatMap((folder) => names.map((name) => join(folder, name))),
    chromium.executablePath(),
  ];
  // The order of the candidates decides. An unset CHROMIUM is dropped, and one that names no
  // program is passed over for the next.
  return candidates.find((path): path is string => Boolean(path) && isProgram(path as string));
}

function install() {
  const debian = existsSync('/etc/os-release') && /^ID(_LIKE)?=.*debian/m.test(readFileSync('/etc/os-release', 'utf8'));
  const run = (command: string, ...rest: string[]) => execFileSync(command, rest, { stdio: 'inherit' });
  // apt-get needs root; `getuid` doesn't exist on Windows, hence the optional call.
  if (debian && process.getuid?.() === 0) {
    run('apt-get', 'update', '-q');
    run('apt-get', 'install', '-y', '-q', '--no-install-recommends', 'chromium', 'fonts-noto-core', 'fonts-noto-color-emoji');
  } else {
    run('npx', 'playwright', 'install', 'chromium');
  }
}

// True when Node was started with this module, so importing it installs nothing.
if (import.meta.url === pathToFileURL(process.argv[1] ?? '').href) {
  if (!findChromium()) install();
  const found = findChromium();
  if (!found) {
    console.error('No Chromium was found. Install one, or name it in the setting CHROMIUM.');
    process.exit(1);
  }
  console.log(`Browser: ${found}`);
}
