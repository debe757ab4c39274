// @vitest-environment jsdom
import 'fake-indexeddb/auto';
import { act } from 'react';
import { expect, it, vi } from 'vitest';
import { recordPointer } from '../../foundation/inputGuard/pointerActivity';
import { store } from '../../foundation/store/store';
import { pageForTest } from '../../foundation/testing/pageForTest';
import { chatService } from '../../server/chatService/chatService';
import { channelsActions } from '../channelsSlice';
import { CreateChannelModal } from './CreateChannelModal';

it('when the user closes the import of members, the search for people gets the keyboard focus', async () => {
  vi.spyOn(chatService, 'listMemberImportSources').mockResolvedValue({ rooms: [] } as never);
  // jsdom doesn't implement `scrollIntoView`, so a component that calls it would throw.
  Element.prototype.scrollIntoView = vi.fn();
  store.dispatch(channelsActions.channelsConfigLoaded({ memberCopyAvailable: true }));
  await pageForTest()(<CreateChannelModal />);
  await act(async () => document.querySelector<HTMLElement>('input[value=copy]')?.click());
  const back = [...document.querySelectorAll('button')].find(({ textContent }) => textContent === 'Back');
  // A scripted click doesn't move the focus, so the button is focused by hand first. The check
  // after it proves that the focus starts on Back and has to be moved when the import closes.
  back?.focus();
  expect(document.activeElement).toBe(back);
  await act(async () => back?.click());
  expect(document.activeElement?.getAttribute('placeholder')).toBe('Add people');
});

it('when the user returns from a list of people to a channel with a name, the search for people gets the keyboard focus', async () => {
  store.dispatch(channelsActions.channelsConfigLoaded({ memberImportAvailable: true }));
  await pageForTest()(<CreateChannelModal />);
  const click = (text: string) =>
    act(async () => [...document.querySelectorAll('button')].find(({ textContent }) => textContent === text)?.click());
  const name = document.querySelector<HTMLInputElement>('[data-testid="channel-name"]');
  await act(async () => {
    // React tracks writes to the `value` of its inputs. The prototype's setter goes past that
    // tracking, so the `input` event that follows counts as a change and `onChange` runs.
    Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value')?.set?.call(name, 'Q1 planning');
    name?.dispatchEvent(new Event('input', { bubbles: true }));
  });
  await click('Import a list…');
  await click('Back');
  expect(document.activeElement?.getAttribute('placeholder')).toBe('Add people');
});

it('while the user moves the pointer to a field, similar channels do not appear and move it away', async () => {
  vi.useFakeTimers();
  await pageForTest()(<CreateChannelModal />);
  const isListed = () => document.body.textContent.includes('design-reviews');
  recordPointer({ clientX: 5, clientY: 5, timeStamp: performance.now() } as MouseEvent);
  const found = { id: 7, name: 'design-reviews', isPublic: true, joined: false, look: null, memberCount: 5 };
  await act(async () => void store.dispatch(channelsActions.similarLoaded({ q: 'design', channels: [found] })));
  // The list must still be hidden after 300 ms and visible after 700 ms (300 + 400). This bounds
  // the delay without fixing its exact length.
  await act(() => vi.advanceTimersByTimeAsync(300));
  expect(isListed()).toBe(false);
  await act(() => vi.advanceTimersByTimeAsync(400));
  expect(isListed()).toBe(true);
  // Fake timers would otherwise stay on for the tests that follow.
  vi.useRealTimers();
});

it('Tab leads from the name to the topic, also when there are similar channels', async () => {
  await pageForTest()(<CreateChannelModal />);
  const found = { id: 7, name: 'design-reviews', isPublic: true, joined: false, look: null, memberCount: 5 };
  await act(async () => void store.dispatch(channelsActions.similarLoaded({ q: 'design', channels: [found] })));
  // The list can appear with a delay. Without this wait, the order could be checked before the
  // list is there, and the test would prove nothing.
  await vi.waitFor(() => expect(document.body.textContent).toContain('design-reviews'));
  // The result is in document order, which Tab follows as long as no positive `tabindex` changes
  // it. A button of the similar channels right after the name would therefore fail the test.
  const controls = [...document.querySelectorAll('input, textarea, button')];
  const name = controls.findIndex((control) => control.matches('[data-testid="channel-name"]'));
  expect(controls[name + 1]?.tagName).toBe('TEXTAREA');
});

it('a click on the description of "Private" makes the channel private', async () => {
  await pageForTest()(<CreateChannelModal />);
  const isPrivate = document.querySelector<HTMLInputElement>('input[value="private"]');
  // An ancestor can start with the same text, but it comes before its descendants in document
  // order. The last match is therefore the innermost element, the description itself.
  const help = [...document.querySelectorAll('*')].findLast((each) => each.textContent?.startsWith('Only people who'));
  await act(async () => (help as HTMLElement).click());
  expect(isPrivate?.checked).toBe(true);
});
