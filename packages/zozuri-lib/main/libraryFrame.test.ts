/*
 * Tests parts of the library that work without a window: the event bus, branding, the search for
 * helper programs, stored settings and the list of IPC channels. The tests that need a disk use
 * real files in a temporary folder, which is new for each test. Spies on globals such as
 * `process.cwd` are undone after each test, so that they can't affect the next one.
 */
import { chmodSync, mkdirSync, mkdtempSync, readFileSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { ALLOWED_CHANNELS } from '../../../common/ipcChannels';
import { applyBranding, DEFAULT_BRANDING } from '../../../common/zozuri/branding';
import { zozuriChannels } from '../../../common/zozuri/zozuriChannels';
import { getSidecarPaths } from './getSidecarPaths';
import { ZozuriEventBus } from './ZozuriEventBus';
import {
  applyPendingOnCleanOpen,
  getDefaultTemplateIdForPayload,
  readZozuriSettings,
  setPendingTemplate,
  writeZozuriSettings,
} from './zozuriSettings';

let folder: string;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'library-'));
});
afterEach(() => void vi.restoreAllMocks());

// `leaving` removes itself and adds another listener in the middle of an event. The first `emit`
// must neither skip "last" nor already call "late", so changes to the listeners count only from
// the next event.
test('an event reaches all listeners that were added before it, even if one of them throws an error', () => {
  const complain = vi.spyOn(console, 'error').mockImplementation(() => {});
  const bus = new ZozuriEventBus();
  const heard: string[] = [];
  const leaving = () => {
    heard.push('leaving');
    bus.off('capture:stop', leaving).on('capture:stop', () => heard.push('late'));
  };
  bus
    .once('capture:stop', () => heard.push('once'))
    .on('capture:stop', leaving)
    .on('capture:stop', () => {
      throw new Error('broken');
    })
    .on('capture:stop', () => heard.push('last'));
  expect(bus.emit('capture:stop')).toBe(true);
  // `splice(0)` also empties `heard`, so the check after the second `emit` sees only that event.
  expect(heard.splice(0)).toEqual(['once', 'leaving', 'last']);
  bus.emit('capture:stop');
  expect(heard).toEqual(['last', 'late']);
  // The broken listener stays registered and throws once for each of the two events.
  expect(complain).toHaveBeenCalledTimes(2);
  expect(bus.removeAllListeners().emit('capture:stop')).toBe(false);
});

test('missing values in the branding of a company come from the default branding, which stays unchanged', () => {
  // `undefined` counts as missing and falls back to the default, whereas `null` is a value of its
  // own and replaces the default icons.
  const branding = applyBranding({ colors: { primary: '#123' }, strings: { toastTitle: undefined }, icons: null });
  expect(branding).toEqual({
    ...DEFAULT_BRANDING,
    colors: { ...DEFAULT_BRANDING.colors, primary: '#123' },
    icons: null,
  });
  // Changes a nested value of the result. If `strings` were shared with the defaults, the next
  // call would return "changed". That call also shows that input which isn't an object yields the
  // defaults.
  branding.strings.toastTitle = 'changed';
  expect(applyBranding('text').strings.toastTitle).toBe('Capturing notes');
});

test('finds the helper programs for each system and processor, but searches the working directory only during development', () => {
  const built = join(folder, 'native-agent', 'dist');
  mkdirSync(built, { recursive: true });
  for (const name of ['whisper-sidecar-arm64', 'whisper-sidecar.exe', 'mic-tap']) {
    writeFileSync(join(built, name), '');
    chmodSync(join(built, name), 0o755);
  }
  // The built programs are looked up under the working directory at each call, so the spy makes
  // the search find `built`.
  vi.spyOn(process, 'cwd').mockReturnValue(folder);
  const found = (platform: NodeJS.Platform, arch: string, isPackaged = false) => {
    // `isPackaged` is always given, so the default that reads Electron's `app` isn't evaluated.
    // The paths are then cut down to file names.
    const { whisperSidecar, micTap } = getSidecarPaths({ platform, arch, isPackaged });
    return [whisperSidecar, micTap].map((path) => path?.slice(built.length + 1) ?? null);
  };
  expect(found('linux', 'arm64')).toEqual(['whisper-sidecar-arm64', null]);
  // Any processor other than arm64 is tagged amd64, and neither that file nor an untagged one
  // exists here. `micTap` is null because Linux has no such program, although a file with its name
  // is there.
  expect(found('linux', 'x64')).toEqual([null, null]);
  expect(found('darwin', 'arm64')).toEqual(['whisper-sidecar-arm64', 'mic-tap']);
  expect(found('win32', 'arm64')).toEqual(['whisper-sidecar.exe', null]);
  expect(found('darwin', 'arm64', true)).toEqual([null, null]);
  // A folder given as `distDir` is searched even in an installed app.
  expect(getSidecarPaths({ platform: 'darwin', isPackaged: true, distDir: built }).micTap).toBe(join(built, 'mic-tap'));
});

test('damaged settings and unknown note templates are replaced by the defaults', () => {
  // The folder "new" doesn't exist yet, so reading must cope with a missing file and writing must
  // create the folder.
  const file = join(folder, 'new', 'zozuri-settings.json');
  const defaults = {
    defaultPromptTemplateId: 'enhanced-notes',
    pendingPromptTemplateId: null,
    preferredMicDeviceId: null,
  };
  expect(readZozuriSettings(file)).toEqual(defaults);
  writeZozuriSettings(file, { ...defaults, defaultPromptTemplateId: ' standup ' });
  expect(readZozuriSettings(file).defaultPromptTemplateId).toBe('standup');
  // Without the closing brace this isn't valid JSON, so all values fall back to the defaults. The
  // complete text below keeps its 7 as the string "7" and loses the unknown key.
  writeFileSync(file, '{"pendingPromptTemplateId": 7, "other": 1');
  expect(readZozuriSettings(file)).toEqual(defaults);
  writeFileSync(file, '{"pendingPromptTemplateId": 7, "other": 1}');
  writeZozuriSettings(file, readZozuriSettings(file));
  expect(JSON.parse(readFileSync(file, 'utf8'))).toEqual({ ...defaults, pendingPromptTemplateId: '7' });

  const isKnown = (id: string) => id === 'standup';
  expect(setPendingTemplate(defaults, 'gone', isKnown)).toEqual({ ok: false });
  const pending = { ...defaults, pendingPromptTemplateId: 'standup' };
  expect(setPendingTemplate(defaults, 'standup', isKnown)).toEqual({ ok: true, settings: pending });
  const { settings } = applyPendingOnCleanOpen(pending, isKnown);
  expect(settings).toEqual({ ...defaults, defaultPromptTemplateId: 'standup' });
  expect(getDefaultTemplateIdForPayload(settings, () => false)).toBe('enhanced-notes');
  // A pending template that is no longer known is cleared without becoming the default. This still
  // counts as a change.
  expect(applyPendingOnCleanOpen({ ...defaults, pendingPromptTemplateId: 'gone' }, isKnown)).toEqual({
    changed: true,
    settings: defaults,
  });
});

test('the main page is allowed to use all IPC channels that it needs for the meeting assistant', () => {
  const names = Object.values(zozuriChannels);
  // Takes the channels declared before `toastStrings`, so the order in `zozuriChannels` matters: a
  // channel that the main page needs must stand before it to be checked here.
  const shared = names.slice(0, names.indexOf(zozuriChannels.toastStrings));
  expect(shared.filter((name) => !ALLOWED_CHANNELS.includes(name))).toEqual([]);
  // Two entries with the same channel name would make the set smaller than the list.
  expect(new Set(names).size).toBe(names.length);
});
