import { existsSync, readFileSync, statfsSync } from 'node:fs';
import { delimiter, join } from 'node:path';
import { replaceFileSync } from '../../../common/host/replaceFile';
import { preferredLanguages } from '../../app/locale';

/** The program itself comes before its start script, which takes 0.1 s longer and adds its own switches. */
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

/**
 * When a page asks for a screen or window, Chromium picks the window with this title. In older versions, the screen has
 * this name too.
 */
export const PICKED_SOURCE = 'Entire screen';

const always = [
  '--remote-debugging-pipe',
  // The host opens the windows. The browser keeps running after the last one has closed.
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
  // Repairs a damaged profile without asking the user.
  '--noerrdialogs',
  '--disable-pinch',
  '--overscroll-history-navigation=0',
  // Hidden windows must run at full speed, for example for calls, recordings and uploads.
  '--disable-background-timer-throttling',
  '--disable-renderer-backgrounding',
  '--disable-backgrounding-occluded-windows',
  '--autoplay-policy=no-user-gesture-required',
  `--auto-select-desktop-capture-source=${PICKED_SOURCE}`,
  // Picks the screen by itself, because its name depends on Chromium's language.
  '--auto-select-screen-capture-source',
  // Chromium's dialog for choosing a screen would otherwise fade out over the first frames of a recording.
  '--wm-window-animations-disabled',
  // The app's own pages are files with modules and workers. `fileAccess` limits them to their folders.
  '--allow-file-access-from-files',
  '--password-store=basic',
  // Hides Chromium's warning about the switches above.
  '--test-type',
  `--disable-features=${unusedFeatures.join(',')}`,
  // Date and time fields must use the page's language, not the system's.
  '--enable-blink-features=LangAttributeAwareFormControlUI',
];

export interface ChromiumOptions {
  profileFolder: string;
  /** The folder for crash dumps. */
  dumpFolder: string;
  isHeadless: boolean;
  /** Groups the app's windows in the taskbar. */
  windowClass: string;
  /** The switches from `app.commandLine`. */
  switches: readonly string[];
}

export function chromiumArguments({ profileFolder, isHeadless, windowClass, switches }: ChromiumOptions): string[] {
  const isRoot = process.getuid?.() === 0;
  return [
    ...always,
    `--user-data-dir=${profileFolder}`,
    // Otherwise pages would get the languages of Chromium's own user interface.
    `--accept-lang=${preferredLanguages()}`,
    ...(isRoot ? ['--no-sandbox'] : []),
    ...(hasLittleSharedMemory() ? ['--disable-dev-shm-usage'] : []),
    ...(isHeadless
      ? ['--headless', '--disable-gpu']
      : // Chromium shows a new window at once. So it starts with one pixel, far outside the screen and on the last virtual desktop, until it is hidden.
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

/** Writes settings that have no switch. The rest of Chromium's file is kept. */
export function writeSettings(profileFolder: string, spellingLanguages: readonly string[]): void {
  const file = join(profileFolder, 'Default', 'Preferences');
  let settings: Settings = {};
  try {
    settings = JSON.parse(readFileSync(file, 'utf8'));
  } catch {
    // The file doesn't exist before the first start.
  }
  const earlier = JSON.stringify(settings);
  const change = (name: string, values: Settings) => {
    settings[name] = { ...(settings[name] as Settings | undefined), ...values };
  };
  // Uses the window manager's frames, because these can be turned off.
  change('browser', { custom_chrome_frame: false, enable_spellchecking: spellingLanguages.length > 0 });
  change('spellcheck', { dictionaries: spellingLanguages });
  change('profile', { exit_type: 'Normal', password_manager_enabled: false });
  // Otherwise Chromium's list of downloads would cover the page after each download.
  change('download_bubble', { partial_view_enabled: false });
  change('autofill', { profile_enabled: false, credit_card_enabled: false });
  // The switches above give the screen to every page that asks. So only our own pages may ask, and they ask the host
  // first.
  change('hardware', { screen_capture_enabled: false, screen_capture_allowed_by_origins: ['file:///*'] });
  settings.credentials_enable_service = false;
  const text = JSON.stringify(settings);
  if (text === earlier) return;
  try {
    replaceFileSync(file, text);
  } catch (error) {
    // On a full disk, the settings from an earlier start are good enough.
    if (earlier === '{}') throw error;
  }
}
