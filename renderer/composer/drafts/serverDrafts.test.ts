// @vitest-environment jsdom
import { beforeEach, describe, expect, it, test, vi } from 'vitest';
import { authSliceActions } from '../../auth/authSlice';
import { addChats, updateChat } from '../../chats/lifecycle/chatUpdates';
import { KV } from '../../foundation/KV';
import { store } from '../../foundation/store/store';
import { navigationSliceActions } from '../../navigation/navigationSlice';
import { aChat } from '../../server/chatAdapters/testRecords';
import * as service from '../../server/chatService/composerExtras';
import { setMessageBody } from '../send/draftActions';
import { returnTextToDraft } from '../send/returnTextToDraft';
import { draftHtmlOf, saveTypedSoon, startSavingDrafts, stopSavingDrafts } from '../unsent/savedDrafts';
import { draftDigest, storeDigest, storedDigest } from './draftDigests';
import { dropSentDraft } from './dropSentDraft';
import {
  discardDraftAsync,
  handOffDraftAsync,
  readServerDraftAsync,
  resetDraftSync,
  scheduleDraftSave,
} from './serverDrafts';

const { dispatch, getState } = store;
const ACCOUNT = 'acme|7';
/** The server's draft for room 5. */
let there = '';
/**
 * Looks at `there` when it is called, so a test can change the server's draft between two reads.
 * The wider type lets a test answer with undefined.
 */
const read = vi.fn(async () => ({ draft: there ? { body: there } : null }) as object | undefined);
const save = vi.fn(async (_token: unknown, _room: unknown, { body }: { body: string }) => {
  there = body;
  return {};
});
const clear = vi.fn(async () => {
  there = '';
});
/**
 * Does both things that typing leads to: keeps the text on this device and plans its save on the
 * server. An empty string stands for a sent or cleared draft.
 */
const type = (html: string) => {
  dispatch(saveTypedSoon('G5', html));
  dispatch(scheduleDraftSave({ chatId: 'G5', roomId: 5, html }));
};
/** Stores the typed text, then reads the server's draft and shows it, as the composer does when its chat is opened. */
const open = async () => {
  dispatch(setMessageBody(draftHtmlOf(getState(), 'G5'), 'G5'));
  const found = await dispatch(readServerDraftAsync(5));
  // Null means that the composer keeps its text. An empty string is a real result, which clears
  // the composer.
  if (found !== null) dispatch(setMessageBody(found, 'G5'));
  return found;
};
/**
 * The default of one second is long enough for a planned save to start. The async variant also
 * lets promises settle between timers.
 */
const pause = (ms = 1000) => vi.advanceTimersByTimeAsync(ms);
const chat = () => getState().chats.byId.get('G5');

// The store and the draft sync live as long as the module, so each test has to put them back. Fake
// timers come first, because the steps after them may already start timers.
beforeEach(() => {
  vi.useFakeTimers();
  localStorage.clear();
  resetDraftSync();
  stopSavingDrafts();
  dispatch(startSavingDrafts());
  dispatch({ type: 'navigation/resetStates' });
  dispatch(authSliceActions.setCredentials({ sessionId: 't', currentUserId: 7, isLoggedIn: true, domain: 'acme' }));
  dispatch(addChats({ G5: { ...aChat(), messageBody: '' } }));
  dispatch(navigationSliceActions.selectChat('G5'));
  Object.assign(KV, { isServerDown: false });
  there = '';
  // Clears the recorded calls but keeps the implementations, which the tests replace for single
  // calls.
  for (const mock of [read, save, clear]) mock.mockClear();
  vi.spyOn(service, 'getRoomDraft').mockImplementation(read as never);
  vi.spyOn(service, 'saveRoomDraft').mockImplementation(save as never);
  vi.spyOn(service, 'deleteRoomDraft').mockImplementation(clear as never);
});

it('stores the draft hashes of at most 300 rooms', () => {
  // The part before the colon is the length of the text, the part after it the hash in hex.
  expect(draftDigest('abc')).toBe('3:1a47e90b');
  for (let room = 1; room <= 301; room += 1) storeDigest(ACCOUNT, room, 'abc');
  // An empty body removes the hash. Room 1 is missing for another reason: with 301 entries the
  // kept slice starts at index 301 - 300 = 1, so the first entry falls out.
  storeDigest(ACCOUNT, 5, '');
  expect([1, 2, 5, 301].map((room) => storedDigest(ACCOUNT, room))).toEqual([null, '3:1a47e90b', null, '3:1a47e90b']);
});

it.each([
  ['are restored', () => void dispatch(startSavingDrafts())],
  ['cannot be read in time', () => pause(5000)],
])('shows the server draft only after the drafts on this device %s', async (_end, end) => {
  // Puts the app back into the state in which the drafts on this device aren't restored yet, so
  // the opening below has to wait.
  stopSavingDrafts();
  there = 'Plan';
  const opening = open();
  await pause();
  expect(chat()?.messageBody).toBe('');
  // Restoring isn't awaited here, as its callback returns nothing. The wait for `opening` below
  // covers it.
  await end();
  expect(await opening).toBe('Plan');
});

describe('drafts are saved on the server', () => {
  it('saves only the latest text of a draft, and sends one request at a time', async () => {
    type('a');
    await pause(900);
    // At 900 ms the save of "a" hasn't started, and the new text replaces it.
    type('ab');
    await pause();
    expect(save.mock.calls.map(([, , { body }]) => body)).toEqual(['ab']);
    expect(chat()?.draftPreview).toBe('ab');
    type('abc');
    // The draft is back to what the server has, so no second request is expected.
    type('ab');
    await pause();
    expect(save).toHaveBeenCalledTimes(1);

    save.mockImplementationOnce(async (_token, _room, { body }) => {
      await new Promise((resolve) => setTimeout(resolve, 5000));
      there = body;
      return {};
    });
    type('slow');
    await pause();
    type('x');
    await pause();
    type('xy');
    await pause(2000);
    // The two calls are "ab" and "slow". The slow one takes 5000 ms and is still running, which
    // holds back the newer text.
    expect(save).toHaveBeenCalledTimes(2);
    await pause(5000);
    // "x" was replaced by "xy" while the slow request ran, so it is skipped.
    expect(save.mock.calls.slice(2).map(([, , { body }]) => body)).toEqual(['xy']);
  });

  it('does not show a draft in the chat list if the user has sent it while it was being saved', async () => {
    save.mockImplementationOnce(async (_token, _room, { body }) => {
      await new Promise((resolve) => setTimeout(resolve, 500));
      there = body;
      return {};
    });
    type('on its way');
    // The save starts within the first second and takes 500 ms, so it is still running when the
    // draft is cleared.
    await pause(1100);
    type('');
    await pause(5000);
    expect([chat()?.draftPreview, clear.mock.calls.length]).toEqual([null, 1]);
  });

  it.each([
    ['', 'new'],
    ['sent', ''],
  ])(
    'when the user changes a draft from "%s" to "%s", ignores a delayed response that still contains the old text',
    async (before, now) => {
      const wait = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));
      there = before;
      dispatch(setMessageBody(before, 'G5'));
      await open();
      // Serves as save and as delete: without a draft argument, the server's text becomes empty.
      // The change happens 200 ms after the request starts.
      const finish = async (_token: unknown, _room: unknown, draft?: { body: string }) => {
        await wait(200);
        there = draft?.body ?? '';
        return {};
      };
      (now ? save : clear).mockImplementationOnce(finish as never);
      // Takes the server's text at once but answers 500 ms later, so the answer can be older than
      // a write that finished in between.
      read.mockImplementationOnce(async () => {
        const draft = there ? { body: there } : null;
        await wait(500);
        return { draft };
      });
      type(now);
      await pause(1050);
      const opening = open();
      await pause(2000);
      expect(await opening).toBeNull();
    },
  );

  it('when the user sends a draft, keeps it on the server if another device has just changed it', async () => {
    type('Hi');
    await pause();
    there = 'Hi, and more from the phone';
    type('');
    expect(chat()?.draftPreview).toBeNull();
    await pause();
    // No delete request was sent, because the server's text is no longer the one that was written
    // here.
    expect([there, clear.mock.calls.length]).toEqual(['Hi, and more from the phone', 0]);
  });

  it.each([
    ['the same text, clears the draft', 'Sent &amp; gone', 'Sent & gone', ['', null]],
    ['another text, keeps the draft', 'Sent', 'Not sent', ['Not sent', 'Not sent']],
  ])(
    'clears a draft only if the user has sent the same text from another device: %s',
    async (_what, body, written, left) => {
      type(written);
      await pause();
      // The message body arrives with escaped characters, so "Sent &amp; gone" has to match the
      // typed "Sent & gone". The result is checked without a pause, as the draft must be gone at
      // once.
      dispatch(dropSentDraft({ chatId: 'G5', body }));
      expect([draftHtmlOf(getState(), 'G5'), chat()?.draftPreview]).toEqual(left);
    },
  );

  // Browsers built on Chromium reject with this error when a request gets no response, which
  // leaves open whether the server has handled it.
  const lost = new TypeError('Failed to fetch');

  it('deletes a sent draft even if the first request to the server is lost', async () => {
    type('Sent');
    await pause();
    clear.mockRejectedValueOnce(lost);
    type('');
    await pause();
    expect(there).toBe('Sent');
    // Leaves time for the retry, which goes to the normal `clear` because the rejection was set up
    // for one call.
    await pause(5000);
    expect(there).toBe('');
  });

  it('does not show a sent message as a draft if the server has stored that draft but responded with an error', async () => {
    save.mockImplementationOnce(async (_token, _room, { body }) => {
      there = body;
      throw { status: 429 };
    });
    type('Sent');
    await pause();
    type('');
    // The delete hasn't run yet, so the server still returns "Sent". Null shows that it is
    // recognised as outdated.
    expect(await open()).toBeNull();
    await pause();
    expect(there).toBe('');
  });

  it('does not show a sent message as a draft if the chats were loaded again before its draft was deleted', async () => {
    type('Sent');
    await pause();
    type('');
    // Stands for a reload of the chat list that still carries the old preview.
    dispatch(updateChat({ id: 'G5', draftPreview: 'Sent' }));
    await pause();
    expect(chat()?.draftPreview).toBeNull();
  });

  it('shows the latest draft in the chat list, even if it comes from another device or the response to its save is lost', async () => {
    type('Draft');
    await pause();
    type('');
    type('Draft');
    // Checked without a pause: the preview must come back before any request is made.
    expect(chat()?.draftPreview).toBe('Draft');
    there = 'Changed elsewhere';
    await open();
    expect(chat()).toMatchObject({ draftPreview: 'Changed elsewhere', writtenPreview: null });
    save.mockImplementationOnce(async (_token, _room, { body }) => {
      there = body;
      throw new TypeError('Failed to fetch');
    });
    type('Draft, longer');
    await pause(5000);
    expect(chat()?.draftPreview).toBe('Draft, longer');
  });

  it('removes a discarded draft immediately, even if the server is slow', async () => {
    type('Draft');
    await pause();
    read.mockImplementationOnce(async () => {
      await new Promise((resolve) => setTimeout(resolve, 5000));
      return { draft: { body: there } };
    });
    // Not awaited, since the next line checks that composer and chat list are cleared while the
    // read is still waiting.
    void dispatch(discardDraftAsync('G5', 5));
    expect(chat()).toMatchObject({ messageBody: '', draftPreview: null });
    await pause(10_000);
    expect(there).toBe('');
  });

  it('when an unsent message was added to a draft and the user sends both, deletes the draft from the server', async () => {
    type('Draft');
    await pause();
    // Drops the sync state as a restart would, so the app can't rely on remembering the save of
    // "Draft".
    resetDraftSync();
    dispatch(returnTextToDraft({ chatId: 'G5', html: 'Not sent' }));
    type('');
    await pause();
    expect(there).toBe('');
  });

  it('saves a draft again when a delayed request has replaced it with an older one', async () => {
    save.mockImplementationOnce(async () => {
      // The sender sees a failure, yet the old text reaches the server 50 seconds later and
      // overwrites the newer draft.
      setTimeout(() => {
        there = 'Old';
      }, 50_000);
      throw lost;
    });
    type('Old');
    await pause();
    type('Old, and new');
    await pause(40_000);
    expect(there).toBe('Old, and new');
    await pause(10_000);
    expect(there).toBe('Old');
    await pause(150_000);
    expect(there).toBe('Old, and new');
    // Once the delayed request can't arrive any more, the app stops checking the server's draft.
    await pause(1_800_000);
    read.mockClear();
    await pause(3_600_000);
    expect(read).not.toHaveBeenCalled();
  });

  it('stops sending drafts to a server that does not support them', async () => {
    save.mockRejectedValueOnce({ error: 'UNKNOWN_ERROR', status: 404 });
    type('a');
    await pause();
    type('ab');
    await pause();
    // The reads are counted after `open` has run, so a request made by it would show up here.
    expect([save.mock.calls.length, await open(), read.mock.calls.length]).toEqual([1, null, 1]);
  });
});

describe('the draft on the server is shown when its chat is opened', () => {
  // The lost save doesn't touch `there`, so the server keeps its former text.
  const lost = () => save.mockRejectedValueOnce(new TypeError('Failed to fetch'));

  it('shows the latest draft from another device, and clears the composer if that device has deleted the draft', async () => {
    there = 'From the phone';
    expect(await open()).toBe('From the phone');
    there = 'Something else';
    expect(await open()).toBe('Something else');
    there = '';
    expect(await open()).toBe('');
  });

  test.each([
    ['is about to be saved', async () => type('Newer')],
    [
      'could not be saved',
      async () => {
        lost();
        type('Newer');
        await pause();
      },
    ],
    [
      'was typed before a restart',
      async () => {
        // Only the copy on this device is written after the reset. No server save is planned, so
        // opening the chat has to bring that about.
        resetDraftSync();
        dispatch(saveTypedSoon('G5', 'Newer'));
      },
    ],
  ])('keeps a newer draft that %s, and replaces the older one on the server', async (_name, write) => {
    type('Older');
    await pause();
    await write();
    expect(await open()).toBeNull();
    await pause();
    expect(there).toBe('Newer');
  });

  it('keeps both texts when the user has written different drafts on two devices', async () => {
    lost();
    type('Here');
    await pause();
    there = 'Elsewhere';
    // The save of "Here" got no response, so neither text is known to be newer and both are kept,
    // with a blank line between them.
    expect(await open()).toBe('Here<br><br>Elsewhere');
    await pause();
    expect(there).toBe('Here\n\nElsewhere');
    there = '';
    // The joined text had been saved, so an empty server draft now counts as a newer change from
    // elsewhere.
    expect(await open()).toBe('');
  });

  it('does not show a cleared draft again if a delayed request still saves it on the server', async () => {
    lost();
    type('Sent');
    await pause();
    type('');
    await pause();
    // The lost save arrives after all, although the user has cleared the draft since.
    there = 'Sent';
    expect(await open()).toBeNull();
    await pause();
    expect(there).toBe('');
  });

  it('when a delayed request deletes the new draft instead of an older one, saves the new draft again', async () => {
    type('Sent');
    await pause();
    clear.mockRejectedValueOnce(new TypeError('Failed to fetch'));
    type('');
    await pause();
    type('Newer');
    await pause();
    there = '';
    // The server's draft is empty here too, but the earlier delete got no response and may have
    // caused this. The result is therefore null, not an empty string that would clear the
    // composer.
    expect(await open()).toBeNull();
    await pause();
    expect(there).toBe('Newer');
  });

  it.each(['before', 'after'])(
    'if the user starts typing just %s the draft from another device is requested, merges both only when the chat is opened again',
    async (time) => {
      there = 'Elsewhere';
      if (time === 'before') type('Here');
      const reading = dispatch(readServerDraftAsync(5));
      if (time === 'after') type('Here');
      // The user is typing, so the text from the server must not replace or extend what is in the
      // composer.
      expect(await reading).toBeNull();
      await pause();
      expect(there).toBe('Elsewhere');
      expect(await open()).toBe('Here<br><br>Elsewhere');
    },
  );

  it('if another device has changed the draft on the server, merges both drafts and overwrites neither', async () => {
    await open();
    there = 'On the phone';
    type('Here');
    await pause();
    // The server's draft was known to be empty after opening, so finding other text there stops
    // the save.
    expect([there, save.mock.calls.length]).toEqual(['On the phone', 0]);
    expect(chat()).toMatchObject({ writtenPreview: 'Here' });
    expect(await open()).toBe('Here<br><br>On the phone');
    await pause();
    there += ', again';
    type('Here, again');
    await pause();
    // The one save is that of the joined text. The later change from the phone blocks the next one
    // in the same way.
    expect([there, save.mock.calls.length]).toEqual(['Here\n\nOn the phone, again', 1]);
  });

  it('does not show a draft if the user has opened another chat before the server responds', async () => {
    there = 'Other';
    const late = open();
    dispatch(navigationSliceActions.selectChat('G6'));
    expect(await late).toBeNull();
    // With another chat selected, opening sends no request: the one read is from the first
    // attempt.
    expect([await open(), read.mock.calls.length]).toEqual([null, 1]);
  });
});

describe('text can be added to the draft of a chat', () => {
  const handOff = (isCurrent = () => true) =>
    dispatch(handOffDraftAsync({ chatId: 'G5', roomId: 5, html: 'Idea', isCurrent }));

  test.each([
    ['', '', 'Idea'],
    ['', 'There', 'There<br><br>Idea'],
    ['Here', '', 'Here<br><br>Idea'],
    ['Here', 'There', 'Here<br><br>There<br><br>Idea'],
  ])('adds a text to a draft that is "%s" in the composer and "%s" on the server', async (here, onServer, joined) => {
    dispatch(addChats({ G6: aChat() }));
    dispatch({ type: 'UPDATE_CHAT_DATA', chat: { id: 'G5', messageBody: here } });
    there = onServer;
    expect(await handOff()).toBe(true);
    // Besides the text, the hand-off must be recorded, because an open composer shows the draft
    // only when told of it.
    expect([chat()?.messageBody, getState().composer.draftHandoff]).toEqual([joined, { chatId: 'G5', tick: 1 }]);
    expect(await open()).toBeNull();
    await pause();
    expect(there).toBe(joined.replaceAll('<br>', '\n'));
  });

  it('adds a text to a draft even if the server does not respond, but not if the text is no longer needed', async () => {
    type('Saved');
    await pause();
    dispatch({ type: 'UPDATE_CHAT_DATA', chat: { id: 'G5', messageBody: 'Saved' } });
    expect(await handOff(() => false)).toBe(false);
    // An undefined answer stands for a server that gave no usable response.
    read.mockResolvedValueOnce(undefined);
    expect(await handOff()).toBe(true);
    // "Idea" appears once, so the attempt that was no longer current added nothing.
    expect(chat()?.messageBody).toBe('Saved<br><br>Idea');
  });
});
