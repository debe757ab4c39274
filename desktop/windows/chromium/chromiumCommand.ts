import { existsSync, readFileSync, statfsSync } from 'node:fs';
import { delimiter, join } from 'node:path';
import { replaceFileSync } from '../../../common/host/replaceFile';
import { preferredLanguages } from '../../app/locale';

/** The program itself before its start script, which costs a tenth of a second and adds switches of its own. */
const programs = ['/usr/lib/chromium/chromium', '/usr/lib/chromium-browser/chromium-browser'];
const names = ['chromium', 'chromium-browser', 'google-chrome-stable', 'google-chrome'];

export function findChromium(): string {
  const folders = (process.env.PATH ?? '').split(delimiter);
  const onPath = names.flatMap((name) => folders.map((folder) => join(folder, name)));
  const found = [process.env.CHROMIUM_PATH ?? '', ...programs, ...onPath].find((path) => path && existsSync(path));
  if (!found) throw new Error('Chromium is not installed.');
  return found;
}

const unusedFeatures = [
  'Translate',
  'MediaRouter',
  'GlobalMediaControls',
  'OptimizationHints',
  'AutofillServerCommunication',
  'HttpsUpgrades',
];

/** The title of the window that a page gets when it asks for the picture of one; older Chromiums call the screen so. */
export const PICKED_SOURCE = 'Entire screen';

const always = [
  '--remote-debugging-pipe',
  // Windows are opened one by one; the browser outlives the last of them.
  '--no-startup-window',
  '--no-first-run',
  '--no-default-browser-check',
  '--disable-background-networking',
  '--disable-component-update',
  '--disable-sync',
  '--disable-default-apps',
  '--disable-extensions',
  '--disable-hang-monitor',
  '--disable-prompt-on-repost',
  '--hide-crash-restore-bubble',
  // A damaged profile is mended without a question.
  '--noerrdialogs',
  '--disable-pinch',
  '--overscroll-history-navigation=0',
  // Hidden windows go on at full speed: calls, recordings and uploads run in them.
  '--disable-background-timer-throttling',
  '--disable-renderer-backgrounding',
  '--disable-backgrounding-occluded-windows',
  '--autoplay-policy=no-user-gesture-required',
  `--auto-select-desktop-capture-source=${PICKED_SOURCE}`,
  // Chromium has a name for the screen in each language.
  '--auto-select-screen-capture-source',
  // The question that is answered so must not fade through the first pictures of a recording.
  '--wm-window-animations-disabled',
  // The application's own pages are files with modules and workers; `fileAccess` keeps them to their folders.
  '--allow-file-access-from-files',
  '--password-store=basic',
  // Hides Chromium's bar about the switches above.
  '--test-type',
  `--disable-features=${unusedFeatures.join(',')}`,
  // Date and time fields follow the page's language, not the machine's.
  '--enable-blink-features=LangAttributeAwareFormControlUI',
];

export interface ChromiumOptions {
  profileFolder: string;
  /** Where a dump of every process that crashes is left. */
  dumpFolder: string;
  isHeadless: boolean;
  /** Names the windows' group for the task bar. */
  windowClass: string;
  /** As the application appended them. */
  switches: readonly string[];
}

export function chromiumArguments({ profileFolder, isHeadless, windowClass, switches }: ChromiumOptions): string[] {
  const isRoot = process.getuid?.() === 0;
  return [
    ...always,
    `--user-data-dir=${profileFolder}`,
    // Without it pages would hear of the languages that this Chromium itself speaks.
    `--accept-lang=${preferredLanguages()}`,
    ...(isRoot ? ['--no-sandbox'] : []),
    ...(hasLittleSharedMemory() ? ['--disable-dev-shm-usage'] : []),
    ...(isHeadless
      ? ['--headless', '--disable-gpu']
      : // Chromium shows a new window at once: a speck in a far corner of the last desktop, until it is taken away.
        [`--class=${windowClass}`, '--window-position=9000,9000', '--window-size=1,1', '--window-workspace=9999']),
    ...switches,
  ];
}

function hasLittleSharedMemory(): boolean {
  try {
    const { bavail, bsize } = statfsSync('/dev/shm');
    return bavail * bsize < 2 ** 30;
  } catch {
    return true;
  }
}

type Settings = { [name: string]: unknown };

/** Settings that have no switch. Chromium keeps the rest of the file. */
export function writeSettings(profileFolder: string, spellingLanguages: readonly string[]): void {
  const file = join(profileFolder, 'Default', 'Preferences');
  let settings: Settings = {};
  try {
    settings = JSON.parse(readFileSync(file, 'utf8'));
  } catch {
    // The first start has none.
  }
  const earlier = JSON.stringify(settings);
  const change = (name: string, values: Settings) => {
    settings[name] = { ...(settings[name] as Settings | undefined), ...values };
  };
  // Frames are the window manager's, so that a window can be had without one.
  change('browser', { custom_chrome_frame: false, enable_spellchecking: spellingLanguages.length > 0 });
  change('spellcheck', { dictionaries: spellingLanguages });
  change('profile', { exit_type: 'Normal', password_manager_enabled: false });
  // Chromium's list of downloads would lie over the page after each of them.
  change('download_bubble', { partial_view_enabled: false });
  change('autofill', { profile_enabled: false, credit_card_enabled: false });
  // The switches above give the screen to whoever asks. Our own pages ask the host first; no other page may ask at all.
  change('hardware', { screen_capture_enabled: false, screen_capture_allowed_by_origins: ['file:///*'] });
  settings.credentials_enable_service = false;
  const text = JSON.stringify(settings);
  if (text === earlier) return;
  try {
    replaceFileSync(file, text);
  } catch (error) {
    // On a full disk the settings of an earlier start serve as well.
    if (earlier === '{}') throw error;
  }
}
