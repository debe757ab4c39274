// @vitest-environment jsdom
import { act } from 'react';
import { useSelector } from 'react-redux';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import '../../app/lateBoundBundles';
import { authSliceActions } from '../../auth/authSlice';
import { addChats } from '../../chats/lifecycle/chatUpdates';
import { Conf } from '../../foundation/config/Conf';
import { type RootState, store } from '../../foundation/store/store';
import { pageForTest } from '../../foundation/testing/pageForTest';
import type { OnShiftPerson } from '../../server/chatAdapters/records';
import { aChat } from '../../server/chatAdapters/testRecords';
import * as service from '../../server/chatService/people';
import { transactions } from '../../server/transactions';
import { StartChatModal } from '../startChat/StartChatModal';
import { toggleStartChatModal } from '../startChat/startChatDialogs';
import { OnShiftFinderModal } from './OnShiftFinderModal';
import { OnShiftNavItem } from './OnShiftNavItem';
import { onShiftDecision } from './onShiftDecision';
import { closeOnShiftFinder, lookupOnShiftAsync, openOnShiftFinder } from './onShiftFinder';
import { onShiftHoursLabel } from './onShiftHoursLabel';
import { onShiftActions } from './onShiftSlice';
import { loadRoomOnShiftAsync } from './roomRosters';
import { startOnShiftChatAsync } from './startOnShiftChatAsync';

const { dispatch, getState } = store;
/**
 * The ids from `people` start at 11 by default, so they do not collide with this one unless a test
 * adds `me` itself.
 */
const ME = 7;

const somebody = (id: number, fields: Partial<OnShiftPerson> = {}): OnShiftPerson => ({
  id,
  name: `Person ${id}`,
  avatarUrl: '',
  location: null,
  role: null,
  shiftStartsAt: null,
  shiftEndsAt: null,
  shiftTimeZone: null,
  ...fields,
});
const people = (count: number, firstId = 11) => Array.from({ length: count }, (_, index) => somebody(firstId + index));
const me = somebody(ME);

// All tests share one store, so leftover state from the previous test has to be reset. The session
// id 't' set here is the one that the location search test expects to be sent.
beforeEach(() => {
  dispatch({ type: 'navigation/resetStates' });
  dispatch(authSliceActions.setCredentials({ sessionId: 't', currentUserId: ME, isLoggedIn: true }));
});

describe('ways to message people on shift', () => {
  // With a limit of 20 that includes the user, at most 19 others fit in a group. Each case
  // overrides just the facts it is about.
  const facts = { truncated: false, meId: ME, groupLimit: 20, dmsAllowed: true, groupsAllowed: true };
  // The limit cases sit on either side of the boundary: 4 others plus the user fit a limit of 5,
  // but 5 others make 6. The room cases do too: 3 others are fewer than the 4 other members of a
  // room of 5, but are everyone else in a room of 4. In the last case 40 of 41 people are listed,
  // so removing the user leaves a count of 40. It is too many even under a limit of 99, because
  // the unlisted ids are unknown.
  it.each([
    ['offers nothing when nobody else is on shift', { people: [me] }, 'none'],
    ['offers a direct chat with one person', { people: [me, ...people(1)] }, 'dm'],
    ['offers nothing for one person when direct chats are disabled', { people: people(1), dmsAllowed: false }, 'none'],
    ['offers a group with as many people as it can have', { people: people(4), groupLimit: 5 }, 'group', 4],
    ['offers no group when one person too many is on shift', { people: people(5), groupLimit: 5 }, 'too_many', 5],
    ['offers a group with some members of a room', { people: people(3), roomMemberCount: 5 }, 'group', 3],
    ['offers no group with all members of a room', { people: people(3), roomMemberCount: 4 }, 'none'],
    ['offers no group when groups are disabled', { people: people(3), groupsAllowed: false }, 'none'],
    [
      'offers no group when more people are on shift than are listed',
      { people: [me, ...people(39)], totalCount: 41, truncated: true, groupLimit: 99 },
      'too_many',
      40,
    ],
  ])('decides how the user can message the people on shift: %s', (_name, given, kind, count?: number) => {
    // `given` is spread last so that a case can replace the default total, as the truncated case
    // does with 41 for a list of 40.
    const decision = onShiftDecision({ ...facts, totalCount: given.people.length, ...given });
    // Cases without a count compare just the kind.
    expect(decision).toMatchObject(count === undefined ? { kind } : { kind, count });
  });
});

describe('label with the role, hours and location of a person on shift', () => {
  // The date is in January, when Berlin is one hour ahead of UTC. That is why 8:00 becomes 9:00
  // with GMT+1 in the second case.
  const at = (hour: number) => Date.UTC(2026, 0, 5, hour);
  // There is no end time here, so using this object unchanged gives the "since" wording.
  const nurse = { role: 'Nurse', location: { id: 1, name: 'Ward 3' }, shiftStartsAt: at(8) };
  // The unknown zone "Nowhere/Land" falls back to the user's zone, so its label has no zone
  // suffix. The word "since" is capitalised when no role precedes it, and a location on its own
  // gets "At".
  it.each<[string, Partial<OnShiftPerson>]>([
    ['Nurse · 8:00 AM – 4:00 PM · Ward 3', { ...nurse, shiftEndsAt: at(16) }],
    ['Nurse · 9:00 AM – 5:00 PM GMT+1 · Ward 3', { ...nurse, shiftEndsAt: at(16), shiftTimeZone: 'Europe/Berlin' }],
    ['Nurse · since 8:00 AM · Ward 3', nurse],
    ['Since 8:00 AM', { shiftStartsAt: at(8), shiftTimeZone: 'Nowhere/Land' }],
    ['At Ward 3', { location: nurse.location }],
    ['', {}],
  ])('shows the role, hours and location as "%s"', (label, fields) => {
    // Fixing the user's zone keeps the expected hours and the zone suffix independent of the
    // machine that runs the test.
    vi.spyOn(Conf, 'Get').mockReturnValue({ UserTimeZone: 'Etc/UTC' } as Conf);
    expect(onShiftHoursLabel(somebody(11, fields))).toBe(label);
  });
});

it('shows the number of people on shift in the header, and hides it when the server denies access', async () => {
  const draw = pageForTest();
  const pill = () => document.querySelector('[data-testid="on-shift-pill"]');
  const show = () => draw(<OnShiftNavItem chat={getState().chats.byId.get('G5') ?? aChat({})} />);
  // The chat record says 2 and the response below says 7, so the text of the pill reveals which
  // number is used.
  dispatch(addChats({ G5: aChat({ id: 'G5', teamId: 5, isGroupChat: true, canSeeMembers: true, onShiftCount: 2 }) }));
  const read = vi.spyOn(service, 'getRoomOnShift');
  // No truncated flag is sent. The reducer derives it, because the total of 7 exceeds the 3 listed
  // people.
  read.mockResolvedValue({ total_count: 7, people: people(3) } as never);
  await show();
  // The second drawing checks that a roster already loaded is not requested again; the call count
  // below must stay at 1.
  await show();
  expect(pill()?.textContent).toBe('On shift now: 7');
  expect(getState().onShift.byRoom[5]).toMatchObject({ status: 'ready', totalCount: 7, truncated: true });
  expect(read).toHaveBeenCalledTimes(1);

  // By now a count of 7 has been loaded and shown, so the refusal must remove a number that is
  // already on screen.
  read.mockRejectedValue({ status: 403, error: { code: 'forbidden', message: 'Hidden.' } });
  await dispatch(loadRoomOnShiftAsync(5));
  await show();
  expect(pill()).toBeNull();
});

it('ignores the response to a search for people on shift after a newer search or a sign-out', async () => {
  // Collecting the resolvers lets the test answer the requests in an order of its choice.
  const resolvers: ((response: unknown) => void)[] = [];
  vi.spyOn(service, 'lookupOnShift').mockImplementation(
    () => new Promise((resolve) => resolvers.push(resolve as never)),
  );
  // The thunk calls the service before its first await, so each dispatch adds its resolver at once
  // and the indexes follow the order of the searches.
  const lookUp = (id: number) => dispatch(lookupOnShiftAsync({ location: { id, name: `Store ${id}` }, role: null }));
  const lookups = [lookUp(1), lookUp(2)];
  // The newer search is answered first. When the older answer arrives, the lookup object it
  // remembered has been replaced, so its 3 people are dropped. The response has neither a location
  // nor a total, so the result uses the requested name and the list length of 1.
  resolvers[1]?.({ people: people(1) });
  resolvers[0]?.({ people: people(3) });
  await Promise.all(lookups);
  expect(getState().onShift.finder.lookup.found).toMatchObject({ location: { name: 'Store 2' }, totalCount: 1 });

  const late = lookUp(3);
  // The reset replaces the lookup object while the request is pending. If the late response were
  // still accepted, the status would be "ready" instead of "idle".
  dispatch({ type: 'navigation/resetStates' });
  resolvers[2]?.({ people: people(3) });
  await late;
  expect(getState().onShift.finder.lookup.status).toBe('idle');
});

it('finds a location by name and shows who is on shift there', async () => {
  // Faking just these two functions lets the test control the typing delay while promises still
  // settle normally.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const options = vi.spyOn(service, 'onShiftOptions');
  // The empty search returns id 1 and any text returns id 2, so the id sent by the lookup shows
  // which list the choice came from.
  options.mockImplementation(async (_token, { q } = {}) => ({
    locations: [{ id: q ? 2 : 1, name: q ? 'Denver' : 'Aarhus' }],
    roles: ['Nurse'],
  }));
  const lookup = vi.spyOn(service, 'lookupOnShift');
  lookup.mockResolvedValue({ people: people(60), total_count: 60, barred_count: 1 } as never);
  dispatch(openOnShiftFinder());
  await pageForTest()(<OnShiftFinderModal />);

  const input = document.querySelector('input[type="text"]') as HTMLInputElement;
  const type = (text: string) =>
    act(async () => {
      // React tracks values assigned through the element's own property and would ignore the event
      // as no change. The setter of the prototype bypasses that tracking.
      Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value')?.set?.call(input, text);
      input.dispatchEvent(new Event('input', { bubbles: true }));
    });
  const enter = () =>
    act(async () => void input.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true })));
  await type('d');
  await type('de');
  // The list still shows results for the previous text. Enter must wait for the new results.
  await enter();
  expect(document.querySelector('[data-testid=person-chip]')).toBeNull();
  await act(async () => vi.advanceTimersByTime(300));
  // "d" is missing because "de" replaced it before the delay had passed. The first empty query
  // comes from opening the finder.
  expect(options.mock.calls.map(([, query]) => query?.q)).toEqual(['', 'de', '']);
  await enter();
  expect(lookup).toHaveBeenCalledExactlyOnceWith('t', { locationId: 2, role: null });
  const results = document.querySelector('[data-testid="on-shift-results"]');
  // All 60 people are in the response, so the limit of 50 applies to the rows drawn, not to the
  // data.
  expect(results?.querySelectorAll('[data-user-id]')).toHaveLength(50);
  expect(results?.textContent).toContain('Showing 50 of the 60 people on shift.');
  expect(results?.textContent).toContain("That's 60 people — more than a group holds.");
});

/**
 * Mounts each dialog by its flag in the store, so opening the finder removes the start dialog. The
 * button stays mounted throughout and can therefore receive the focus again.
 */
function NewMessagePage() {
  const isStarting = useSelector(({ modals }: RootState) => modals.startChatModal.showStartChatModal);
  const isFinding = useSelector(({ onShift }: RootState) => onShift.finder.open);
  return (
    <>
      <button type="button">New message</button>
      {isStarting && <StartChatModal />}
      {isFinding && <OnShiftFinderModal />}
    </>
  );
}

it('when the search for people on shift closes, the keyboard focus returns to the button for a new message', async () => {
  // One response serves the requests of both dialogs.
  vi.spyOn(transactions, 'getRequest').mockResolvedValue({ rooms: [], locations: [] });
  await pageForTest()(<NewMessagePage />);
  const button = (name: string) =>
    [...document.querySelectorAll('button')].find(({ textContent }) => textContent === name);
  button('New message')?.focus();
  await act(async () => dispatch(toggleStartChatModal(true)));
  const link = button("Message who's on shift…");
  // In jsdom, click() does not move the focus, so it is set explicitly. The link then disappears
  // with its dialog and cannot be the place to which the focus returns.
  link?.focus();
  await act(async () => link?.click());
  expect(getState().onShift.finder.open).toBe(true);
  await act(async () => dispatch(closeOnShiftFinder()));
  expect(document.activeElement).toBe(button('New message'));
});

it('does not open a new group of people on shift if the user has opened a dialog while the group was being created', async () => {
  let respond = (_response: unknown) => {};
  // The executor runs immediately, so `respond` is the real resolver before the request is made.
  const slow = new Promise((resolve) => {
    respond = resolve;
  });
  vi.spyOn(transactions, 'postRequest').mockReturnValue(slow);
  dispatch(addChats({ G5: aChat({ id: 'G5', teamId: 5 }) }));
  dispatch(onShiftActions.panelOpened({ chatId: 'G5', roomId: 5 }));
  // Awaiting here would block forever, because the response is sent further down.
  const starting = dispatch(startOnShiftChatAsync([11, 12], 'panel'));
  dispatch(toggleStartChatModal(true));
  respond({ room: { id: 90, room_type: 'group', display_name: 'Ann, Bea' }, created: true });
  await starting;
  expect(getState().modals.startChatModal.showStartChatModal).toBe(true);
  // The new group is stored as "G90" but not selected, so the user can still find it without
  // losing the open dialog.
  expect([getState().navigation.selectedChatId, getState().chats.byId.has('G90')]).toEqual(['', true]);
  expect(getState().onShift.start.busy).toBe(false);
});

it('opens the chat with one person on shift immediately, without waiting for the server', () => {
  // This promise never settles, so the test passes only if the chat is selected before any
  // response. The user's own id is left out of the two given, which leaves one person and hence
  // the direct chat "P11".
  vi.spyOn(transactions, 'postRequest').mockReturnValue(new Promise(() => {}));
  void dispatch(startOnShiftChatAsync([11, ME], 'finder'));
  expect(getState().navigation.selectedChatId).toBe('P11');
});
