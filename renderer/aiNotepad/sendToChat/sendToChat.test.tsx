// @vitest-environment jsdom
import 'fake-indexeddb/auto';
import { act } from 'react';
import { beforeEach, expect, test, vi } from 'vitest';
import { authSliceActions } from '../../auth/authSlice';
import { addChats, setOpenedList } from '../../chats/lifecycle/chatUpdates';
import { endSession } from '../../foundation/session/sessionLife';
import { store } from '../../foundation/store/store';
import { pageForTest } from '../../foundation/testing/pageForTest';
import { addTeams } from '../../people/teams/teamDataSlice';
import { aChat } from '../../server/chatAdapters/testRecords';
import { chatService } from '../../server/chatService/chatService';
import { actionItemsLoaded, artifactsReady, meetingUpserted } from '../aiNotepadSlice';
import type { OutlineBlock } from '../records/artifactRecords';
import type { SuggestedChat } from '../records/sharingRecords';
import { aiNotepadService as service } from '../service/aiNotepadService';
import { aNote } from '../testRecords';
import { audienceText, openAccessText } from './audienceTexts';
import { SendToChatModal } from './SendToChatModal';
import type { SendRoom } from './sendRooms';

/**
 * This is the app's shared store, so what a test dispatches stays there until the next beforeEach
 * resets it.
 */
const { dispatch } = store;
const text = () => document.querySelector('[role=dialog]')?.textContent;
/**
 * Compares the whole trimmed text, so a button whose label merely contains the name isn't found.
 * The cast hides the undefined that a missing button gives, and the click then throws.
 */
const button = (name: string) =>
  [...document.querySelectorAll('button')].find(({ textContent }) => textContent?.trim() === name) as HTMLButtonElement;
const options = () => [...document.querySelectorAll<HTMLElement>('[role=option] [title]')].map(({ title }) => title);
const search = () => document.querySelector('[role=combobox]') as HTMLInputElement;
const press = (key: string) =>
  act(async () => search().dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true })));
/**
 * Replaces the whole search text rather than adding to it: typing "bet" and then "zz" leaves "zz".
 */
async function type(words: string) {
  await act(async () => {
    // React remembers the value that was last set on the input element itself and ignores an input
    // event that brings no new value. Calling the setter of the prototype bypasses that memory, so
    // React sees the event as a change.
    Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value')?.set?.call(search(), words);
    search().dispatchEvent(new Event('input', { bubbles: true }));
  });
}

const corrected = (kind: OutlineBlock['kind'], words: string): OutlineBlock => ({
  id: 'b',
  kind,
  text: words,
  source: 'edited',
  anchors: [],
});

/**
 * Lists the newest version first: three changes get the version numbers 3, 2 and 1. Without
 * arguments the list is empty, which counts as an outline that no user has changed.
 */
const versions = (...changes: string[]) => ({
  meeting_id: 5,
  section: 'outline' as const,
  versions: changes.map((change_type, at) => ({
    id: at,
    version_number: changes.length - at,
    change_type,
    changed_by: null,
    content_preview: '',
  })),
});

/**
 * The ID also serves as the time of the last message, so a room with a higher ID is more recent.
 * That is why beta (2) is expected before alpha (1).
 */
const room = (id: number, name: string, fields: object = {}) =>
  aChat({ id: `G${id}`, teamId: id, name, isGroupChat: true, canSendIM: true, lastMsgCreatedAt: id, ...fields });

beforeEach(() => {
  vi.restoreAllMocks();
  endSession();
  dispatch({ type: 'navigation/resetStates' });
  dispatch(authSliceActions.setCredentials({ sessionId: 't', currentUserId: 7, isLoggedIn: true }));
  // The third chat is in the list of open chats too, but must not be offered, because canSendIM is
  // false. Only alpha has a team record, and the member count of 4 comes from there.
  const chats = [room(1, 'alpha'), room(2, 'beta'), room(3, 'read only', { canSendIM: false })];
  dispatch(addChats(Object.fromEntries(chats.map((chat) => [chat.id, chat]))));
  dispatch(addTeams({ teams: { 1: { id: 1, name: 'alpha', memberCount: 4 } as never } }));
  dispatch(setOpenedList(['G1', 'G2', 'G3']));
  dispatch(meetingUpserted(aNote(5, { title: 'Plan', status: 'completed' })));
  vi.spyOn(service, 'getSectionVersions').mockResolvedValue(versions());
});

test('posts the selected sections of a note in a chat that was found by name', async () => {
  // The first attempt to post fails and later ones succeed, so one test covers both the error and
  // the retry.
  const send = vi.spyOn(service, 'sendToChat').mockRejectedValueOnce(new Error('down')).mockResolvedValue(undefined);
  const onSent = vi.fn();
  const onClose = vi.fn();
  await pageForTest()(<SendToChatModal meetingId={5} isOpen onSent={onSent} onClose={onClose} />);
  expect(options()).toEqual(['#beta', '#alpha']);
  expect(text()).toContain('Tick a section that has something in it');
  // The AI-written sections arrive only now, because the dialog can be opened before they are loaded.
  const summary = { id: 's', meeting_id: '5', type: 'summary', content: 'We **meet**.', status: 'ready' } as const;
  await act(async () => {
    const outline = { version: 1, blocks: [corrected('summary', 'We **met**.')] };
    dispatch(artifactsReady({ meetingId: 5, summary, decisions: ['Go'], risks: [], themes: [], outline }));
    dispatch(actionItemsLoaded({ meetingId: 5, items: [{ id: '1', title: 'Call' }] }));
  });
  expect(text()).toContain('We met.');
  // The insights are selected at this point because the list of versions is empty. The click
  // deselects them, so they are missing in the sections that are posted below.
  await act(async () =>
    [...document.querySelectorAll('label')].find((one) => one.textContent === 'Key insights')?.click(),
  );
  await type('alp');
  await press('ArrowDown');
  await press('Enter');
  expect(text()).toContain('4 people in #alpha will see the preview.');
  // Looks up the button again for each click, since the dialog may have rendered anew after the
  // failed attempt.
  const post = () => act(async () => button('Send to #alpha').click());
  await post();
  expect(onClose).not.toHaveBeenCalled();
  await post();
  // The call at index 1 is the retry. Its first argument is left out of the comparison.
  expect(send.mock.calls[1]?.slice(1)).toEqual([
    5,
    expect.objectContaining({ room_id: 1, sections: ['summary', 'action_items'] }),
  ]);
  // Both callbacks must have run once in total, after the retry and not after the failure. onSent
  // gets the numeric room ID 1, not the chat ID G1.
  expect([onSent.mock.calls, onClose.mock.calls.length]).toEqual([[[1]], 1]);
});

test('if users have changed the outline, the insights are not selected for posting, because the server would post them without the changes', async () => {
  // A user has deleted a line of the outline, and then the AI has rewritten a different line. Only the list of versions
  // shows the deletion.
  vi.spyOn(service, 'getSectionVersions').mockResolvedValue(versions('ai_revision', 'manual', 'ai_revision'));
  // The remaining block is marked as written by the AI, so the outline alone gives no hint of a
  // change by a user.
  const outline = { version: 1, blocks: [{ ...corrected('bullet', 'Hire'), source: 'ai' as const }] };
  await act(async () => {
    dispatch(
      artifactsReady({ meetingId: 5, summary: null, decisions: ['Go in June'], risks: [], themes: [], outline }),
    );
  });
  await pageForTest()(<SendToChatModal meetingId={5} isOpen onClose={() => {}} />);
  expect(text()).not.toContain('Go in June');
  // The insights are only deselected by default. The user can still select them by hand, and the
  // preview then shows them.
  await act(async () =>
    [...document.querySelectorAll('label')].find((one) => one.textContent === 'Key insights')?.click(),
  );
  expect(text()).toContain('Go in June');
});

test('when a colleague changes the insights, deselects them, because the server would post the original ones', async () => {
  // Uses the words as block IDs too, so showing the same words again gives an equal outline in new
  // objects.
  const show = (...words: string[]) =>
    act(async () => {
      const blocks = words.map((each) => ({ ...corrected('bullet', each), id: each, source: 'ai' as const }));
      const outline = { version: 1, blocks };
      dispatch(
        artifactsReady({ meetingId: 5, summary: null, decisions: ['Go in June'], risks: [], themes: [], outline }),
      );
    });
  await show('Go in June', 'Hire');
  await pageForTest()(<SendToChatModal meetingId={5} isOpen onClose={() => {}} />);
  expect(text()).toContain('Go in June');
  // From here on, the check of the versions never finishes. What the dialog shows now depends only
  // on comparing the new outline with the last one that was checked.
  vi.mocked(service.getSectionVersions).mockReturnValue(new Promise(() => {}));
  // The insights must stay selected when the same content is loaded again.
  await show('Go in June', 'Hire');
  expect(text()).toContain('Go in June');
  // The outline now differs from the checked one, so the insights must be deselected at once,
  // without waiting for the list of versions.
  await show('Hire');
  expect(text()).not.toContain('Go in June');
});

test("a suggested chat that is missing in the user's list is shown at the top, and stays selected during a search", async () => {
  // No chat in the store has the room ID 9, so the entry is built from these fields alone.
  const suggested: SuggestedChat = {
    room_id: 9,
    name: 'Crew',
    kind: 'group',
    audience: { total: 6, can_open_note: 2 },
  };
  await pageForTest()(<SendToChatModal meetingId={5} isOpen suggested={suggested} onClose={() => {}} />);
  expect(options()).toEqual(['Crew', '#beta', '#alpha']);
  await type('bet');
  // The search hides Crew in the list, yet the next line still names it as the chat that gets the
  // message.
  expect(options()).toEqual(['#beta']);
  expect(text()).toContain('6 people in Crew will see the preview. 2 of them, you included,');
  await type('zz');
  expect(text()).toContain('No chat matches “zz”.');
});

test("a note window loads the user's chats. If that fails, the Retry button loads them again", async () => {
  // A note window has the IDs of the chats, but not the chats.
  dispatch(setOpenedList(['G9']));
  // One row as the server returns it. The first request below gets no response, which counts as a
  // failure, and only the retry gets this row.
  const rooms = [{ id: 4, room_type: 'group', name: 'gamma', last_message_at: '2026-01-01T00:00:00Z' }];
  vi.spyOn(chatService, 'listRooms')
    .mockResolvedValueOnce(undefined)
    .mockResolvedValue({ rooms } as never);
  await pageForTest()(<SendToChatModal meetingId={5} isOpen onClose={() => {}} />);
  await vi.waitFor(() => expect(text()).toContain("Your chats couldn't be loaded."));
  await act(async () => button('Retry').click());
  await vi.waitFor(() => expect(options()).toEqual(['gamma']));
});

/**
 * Contains just the fields that the two text functions need here. Each case below overrides some
 * of them.
 */
const reader = { kind: 'group', name: 'Crew', isNoteToSelf: false, memberCount: 5 } as SendRoom;
test.each([
  [{}, '5 people in Crew will see the preview.'],
  [{ memberCount: null }, 'Everyone in Crew will see the preview.'],
  [{ memberCount: 1 }, 'Only you will see it.'],
  [{ kind: 'dm', memberCount: 2 }, 'Crew will see the preview.'],
  [{ kind: 'dm', isNoteToSelf: true }, 'Only you will see it.'],
] as const)('the dialog says who will see the chat message, for a chat with %j', (fields, line) => {
  expect(audienceText({ ...reader, ...fields })).toBe(line);
});

test('if only the user can open the whole note, the dialog says so', () => {
  // Null stands for no selected chat. Eight characters are enough to tell the two texts apart.
  // "Only you" is expected for a count of 1, but not for an unknown count or for 2.
  const texts = [null, reader, { ...reader, canOpenNote: 1 }, { ...reader, canOpenNote: 2, isNoteToSelf: true }];
  expect(texts.map((one) => openAccessText(one).slice(0, 8))).toEqual(['The rest', 'The rest', 'Only you', 'The rest']);
});
