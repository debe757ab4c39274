import { existsSync, readFileSync, statfsSync } from 'node:fs';
import { delimiter, join } from 'node:path';
import { replaceFileSync } from '../../../common/host/replaceFile';
import { preferredLanguages } from '../../app/locale';

/** These programs are preferred to the start script `chromium`, which takes 0.1 s longer and adds its own switches. */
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
 * When a page records the screen or a window, Chromium automatically picks the one with this title. So the host gives
 * the requested window this title for a moment. Don't change the text, because it is the whole screen's title in older
 * versions of Chromium.
 */
export const PICKED_SOURCE = 'Entire screen';

const always = [
  '--remote-debugging-pipe',
  // The host opens all windows, and the browser must keep running after the last one has closed.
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
  // Lets a page record a whole screen without asking the user. `--auto-select-desktop-capture-source` can't do this,
  // because it needs the screen's title, which depends on Chromium's language.
  '--auto-select-screen-capture-source',
  // Without this switch, the first frames of a recording would show how Chromium's dialog for choosing a screen fades
  // out.
  '--wm-window-animations-disabled',
  // The app's own pages are files with modules and workers, which Chromium would otherwise block. `fileAccess` limits
  // the pages to the folders that they need.
  '--allow-file-access-from-files',
  '--password-store=basic',
  // Hides the warning that Chromium shows because of some of these switches.
  '--test-type',
  `--disable-features=${unusedFeatures.join(',')}`,
  // Date and time fields must use the page's language instead of the system's.
  '--enable-blink-features=LangAttributeAwareFormControlUI',
];

export interface ChromiumOptions {
  profileFolder: string;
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
    // Without this switch, websites would receive the languages of Chromium's own user interface instead of the user's
    // languages.
    `--accept-lang=${preferredLanguages()}`,
    ...(isRoot ? ['--no-sandbox'] : []),
    ...(hasLittleSharedMemory() ? ['--disable-dev-shm-usage'] : []),
    ...(isHeadless
      ? ['--headless', '--disable-gpu']
      : // Chromium shows every new window at once. So the window starts with a size of one pixel, far outside the screen and on the last virtual desktop, until the host hides it.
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

/** Writes the settings that have no command-line switch. Other settings in Chromium's file are kept. */
export function writeSettings(profileFolder: string, spellingLanguages: readonly string[]): void {
  const file = join(profileFolder, 'Default', 'Preferences');
  let settings: Settings = {};
  try {
    settings = JSON.parse(readFileSync(file, 'utf8'));
  } catch {
    // Before the first start, Chromium has no settings file yet.
  }
  const earlier = JSON.stringify(settings);
  const change = (name: string, values: Settings) => {
    settings[name] = { ...(settings[name] as Settings | undefined), ...values };
  };
  // Windows get the title bar of the window manager instead of Chromium's. The host can remove it from windows that
  // draw their own title bar.
  change('browser', { custom_chrome_frame: false, enable_spellchecking: spellingLanguages.length > 0 });
  change('spellcheck', { dictionaries: spellingLanguages });
  change('profile', { exit_type: 'Normal', password_manager_enabled: false });
  // Prevents Chromium from opening its list of downloads after each download, because the list would cover the page.
  change('download_bubble', { partial_view_enabled: false });
  change('autofill', { profile_enabled: false, credit_card_enabled: false });
  // With `--auto-select-screen-capture-source`, Chromium shares the screen with every page that asks for it. So only
  // our own pages may ask, and they have to ask the host first.
  change('hardware', { screen_capture_enabled: false, screen_capture_allowed_by_origins: ['file:///*'] });
  settings.credentials_enable_service = false;
  const text = JSON.stringify(settings);
  if (text === earlier) return;
  try {
    replaceFileSync(file, text);
  } catch (error) {
    // If the disk is full, Chromium uses the earlier settings. Without any settings, it must not start, because every
    // page could capture the screen.
    if (earlier === '{}') throw error;
  }
}
