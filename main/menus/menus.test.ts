/*
 * Checks the tray, dock and editor menus and the choice of dictionaries against a fake Electron.
 * The tray tests send messages as the page would and compare the labels of the resulting template,
 * so they cover the schemas and the state as well. All tests share the one `trayMenuState`, which
 * is why it is reset before each of them.
 */
import type { MenuItemConstructorOptions } from 'electron';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { hostState } from '../startup/hostState';
import { BrowserWindow } from '../testing/fakeElectron';
import { fromPage } from '../testing/fromPage';
import { chooseSpellcheckLanguages } from './configureSpellcheck';
import { dockTemplate } from './dockMenu';
import { editorCommandAvailability } from './editorMenu';
import { installMenuMessageHandlers } from './installMenuMessageHandlers';
import { trayTemplate } from './trayMenu';
import { changeMenuState, onMenuStateChanged, setTrayLoggedIn, trayMenuState } from './trayMenuState';

// Vitest moves this call above the imports, so the modules under test load the fake.
vi.mock('electron', () => import('../testing/fakeElectron'));
installMenuMessageHandlers();

/**
 * In these templates only separators have a `type`, so they appear as a dash.
 */
const labels = (template: MenuItemConstructorOptions[]) => template.map(({ label, type }) => (type ? '—' : label));
/**
 * The fixed default platform makes the results the same on every system.
 */
const tray = (platform: NodeJS.Platform = 'linux') => labels(trayTemplate(trayMenuState, platform));
const page = new BrowserWindow();
const tell = (channel: string, ...values: unknown[]) => fromPage(page, channel, ...values);

beforeEach(() => {
  hostState.mainWindow = page as never;
  changeMenuState({ brandName: 'App', offersUpdates: false, recording: false, clipsRecording: false });
  // Signing out clears the features, chats and meeting but not `clipsEnabled`, so tests that
  // depend on that value set it themselves.
  setTrayLoggedIn(false);
});

describe('the tray menu', () => {
  it('before the sign-in, the menus contain no personal items and no double separators', () => {
    expect(tray()).toEqual(['Open App', 'Reload App', '—', 'Quit App']);
    expect(tray('win32')).toEqual(['Reload App', '—', 'Quit App']);
    expect(dockTemplate(trayMenuState)).toEqual([]);
  });

  it('the tray menu shows the meeting and the features that the main page has reported, until the user signs out', async () => {
    await tell('loggedIn', { clipsEnabled: false });
    // "yes" isn't true, so `newMessage` stays false. The chat name loses its outer spaces.
    await tell('dock:menu-state', {
      recordMeeting: true,
      newMessage: 'yes',
      recentChats: [{ id: 'G1', name: ' Ana ' }],
    });
    await tell('tray:next-meeting', { title: 'x'.repeat(50), when: 'Now', joinUrl: 'https://a.example/' });
    // The title of 50 characters is cut to 39 and the ellipsis, which makes the limit of 40.
    expect(tray().slice(0, 5)).toEqual([`Next: Now · ${'x'.repeat(39)}…`, 'Join', '—', 'Record Meeting', '—']);
    expect(trayMenuState.recentChats).toEqual([{ id: 'G1', name: 'Ana' }]);
    changeMenuState({ recording: true });
    // The ftp address is dropped but the meeting stays, so "Join" disappears. The running
    // recording replaces "Record Meeting".
    await tell('tray:next-meeting', { title: 'Standup', when: '9:00', joinUrl: 'ftp://a.example/' });
    expect(tray().slice(0, 3)).toEqual(['Next: 9:00 · Standup', '—', 'Stop and Write Notes']);
    // A blank title makes the whole meeting null, so the recording item moves to the top.
    await tell('tray:next-meeting', { title: ' ', when: '9:00' });
    expect(tray()[0]).toBe('Stop and Write Notes');
    await tell('loggedOut');
    // `recording` is still true here, which shows that the sign-out hides the personal items
    // regardless of it.
    expect(tray()).toEqual(['Open App', 'Reload App', '—', 'Quit App']);
  });

  it('the tray menu is rebuilt only once when the page reports the same state twice', async () => {
    const drawn = vi.fn();
    onMenuStateChanged(drawn);
    await tell('dock:menu-state', { newNote: true });
    // The 0 is read as false, so this message yields the same state as the one before and no
    // listener is called.
    await tell('dock:menu-state', { newNote: true, askAi: 0 });
    expect(drawn).toHaveBeenCalledTimes(1);
  });
});

it('the dock menu lists the latest chats below "New Message"', () => {
  setTrayLoggedIn(true, { clipsEnabled: true });
  const features = { newMessage: true, askAi: false, newNote: true, recordMeeting: false };
  changeMenuState({ features, recentChats: [{ id: 'G1', name: 'Ana' }] });
  const template = dockTemplate(trayMenuState);
  expect(labels(template)).toEqual(['New Message', 'New Note', '—', 'Capture Region', 'Capture Video']);
  // The chats come first, and the item below the separator starts a message without a chosen chat.
  expect(labels(template[0]?.submenu as MenuItemConstructorOptions[])).toEqual(['Ana', '—', 'Other…']);
});

it('the editor menu enables only the commands that work for the open image or video', () => {
  const allowed = (payload: object | null) =>
    Object.entries(editorCommandAvailability(payload as never)).flatMap(([command, on]) => (on ? [command] : []));
  expect(allowed(null)).toEqual([]);
  // Without the recorder, a video can't be sent anywhere, and copying is for images.
  expect(allowed({ kind: 'video', recorderEnabled: false })).toEqual(['save', 'clear-annotations', 'undo', 'redo']);
  expect(allowed({ kind: 'image', recorderEnabled: false })).toContain('copy');
});

// In the first row, "de-AT" and "de" both lead to "de-DE", which is kept once, and "en-US" is
// added at the end. In the second row nothing matches and "en-US" isn't offered, so the list is
// empty.
it.each([
  [['de-AT', 'fr-CA'], 'de', ['de-DE', 'en-US', 'fr'], ['de-DE', 'fr', 'en-US']],
  [['xx'], 'yy', ['de'], []],
])(
  'a user with the preferred languages %j gets the right spelling dictionaries',
  (preferred, locale, available, chosen) => {
    expect(chooseSpellcheckLanguages(preferred, locale, available)).toEqual(chosen);
  },
);
