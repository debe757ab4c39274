// @vitest-environment jsdom
import 'fake-indexeddb/auto';
import { act } from 'react';
import { beforeEach, expect, it, vi } from 'vitest';
import { authSliceActions } from '../../auth/authSlice';
import { bootstrapLoaded, bootstrapUnsupported } from '../../bootstrap/desktopBootstrapSlice';
import { Dialog } from '../../foundation/dialogs/Dialog';
import { store } from '../../foundation/store/store';
import { pageForTest } from '../../foundation/testing/pageForTest';
import { runAppMenuCommand } from '../commands/runAppMenuCommand';
import { HomePage } from './HomePage';

// Replaces the hook with an empty one, so that its effects can't change the store during these
// tests.
vi.mock('./homeEffects', () => ({ useHomeEffects() {} }));

/**
 * The asynchronous `act` lets React finish rendering and effects before the test reads the page.
 */
const dispatch = (action: object) => act(async () => store.dispatch(action as never));
/**
 * Reads the first `main` in the document. A mounted clips or persistent panel would come before
 * the conversation area.
 */
const main = () => document.querySelector('main')?.textContent;
const find = (selector: string) => document.querySelector<HTMLElement>(selector);
/**
 * The key goes to the focused element and bubbles up from there, so the result depends on where
 * the focus is.
 */
const press = (key: string) =>
  act(async () => document.activeElement?.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true })));

/** Simulates that the user has access only to these apps. */
const allow = (...keys: string[]) =>
  dispatch(
    bootstrapLoaded({
      rail: { landing: keys[0] ?? null, apps: keys.map((key) => ({ key, accessible: true })) },
      business: { name: 'Cash $& Carry' },
    } as never),
  );

// The tests share one store, so the navigation is reset before the page is drawn again.
beforeEach(async () => {
  localStorage.clear();
  store.dispatch({ type: 'navigation/resetStates' });
  store.dispatch(authSliceActions.setCredentials({ isLoggedIn: true, currentUserId: 7, currentUserName: 'Ann Lee' }));
  await pageForTest()(<HomePage />);
});

it('while no conversation is open, shows a placeholder only to users who have access to the chat', async () => {
  // Before any bootstrap result, the page draws only its busy skeleton.
  expect(find('main')?.getAttribute('aria-busy')).toBe('true');
  await dispatch(bootstrapUnsupported());
  expect(main()).toContain('Active Chat');
  await allow('ai_notepad');
  // With the notepad as the only app, neither the chat nor the card for users without apps
  // applies, so the center stays empty.
  expect(main()).toBe('');
  await allow('chat');
  expect(main()).toContain('Active Chat');
  await allow();
  // The `$&` in the company name must appear literally, not as a replacement pattern.
  expect(main()).toContain('none of them is enabled for you at Cash $& Carry.');
});

it('Escape closes the profile and returns the focus to the button that opened it', async () => {
  await allow('chat');
  const profile = 'section[aria-label="Ann Lee"]';
  const account = find('[data-testid=nav-account]');
  const open = () =>
    act(async () => {
      // `click()` from a script doesn't move the focus, so the button is focused first, as a real
      // click would do.
      account?.focus();
      account?.click();
    });
  await open();
  await press('Escape');
  expect(find(profile)).toBeNull();
  await open();
  // The second round presses Escape from inside the profile; the first leaves the focus where
  // opening has put it.
  find(`${profile} button`)?.focus();
  await press('Escape');
  expect([find(profile), document.activeElement]).toEqual([null, account]);
});

it('shows the first app instead of an empty page to users without access to the chat', async () => {
  const isAppOpen = () => store.getState().navigation.showPeoplePanel;
  await allow('people');
  // The landing app is applied when the page mounts. The page from `beforeEach` was mounted before
  // access was known, so a new one is drawn.
  await pageForTest()(<HomePage />);
  expect(isAppOpen()).toBe(true);
  await act(async () => find('[data-testid=nav-account]')?.click());
  expect(isAppOpen()).toBe(false);
  find('section[aria-label="Ann Lee"] button')?.focus();
  await press('Escape');
  expect(isAppOpen()).toBe(true);
  await act(async () => store.dispatch(runAppMenuCommand('find')));
  expect(isAppOpen()).toBe(true);
});

it('the command for a new note in the app menu does not leave an open form', async () => {
  await allow('chat', 'ai_notepad');
  const draw = pageForTest();
  // Returns whether the command has left the current view and opened the notepad.
  const isLeft = async (isFormOpen: boolean) => {
    await draw(<Dialog opened={isFormOpen} onClose={() => {}} title="Create a channel" />);
    await act(async () => store.dispatch(runAppMenuCommand('notepad.newNote')));
    return store.getState().navigation.showNotepadPanel;
  };
  // The open form is tried first. The second call sets the notepad flag in the shared store, so in
  // reverse order the flag could already be true.
  expect([await isLeft(true), await isLeft(false)]).toEqual([false, true]);
});

it('resizes the left column with the arrow keys and remembers its width', async () => {
  localStorage.setItem('chatNavigationPanelSize', '490px');
  await allow('chat');
  // Opening the profile puts a `section` into the left column, whose width is read below.
  await act(async () => find('[data-testid=nav-account]')?.click());
  find('[role=separator]')?.focus();
  await press('ArrowRight');
  const width = find('section')?.parentElement?.style.width;
  // One key press adds 10 pixels: 490 becomes 500, both on the column and in the storage.
  expect([width, localStorage.getItem('chatNavigationPanelSize')]).toEqual(['500px', '500px']);
});
