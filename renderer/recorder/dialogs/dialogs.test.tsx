// @vitest-environment jsdom
import { act } from 'react';
import { beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { authSliceActions } from '../../auth/authSlice';
import { endSession } from '../../foundation/session/sessionLife';
import { store } from '../../foundation/store/store';
import { pageForTest } from '../../foundation/testing/pageForTest';
import * as toast from '../../foundation/utils/showToast';
import { chatService } from '../../server/chatService/chatService';
import { failingChanged } from '../../server/connectivity/commonSlice';
import { cloudItemUpserted, cloudLoaded, configLoaded, featureEnabledSet, viewerRequested } from '../recorderSlice';
import { RecorderApiError } from '../service/RecorderApiError';
import type { Recording, RecordingComment, RecordingShare } from '../service/recorderRecords';
import { recorderService as service } from '../service/recorderService';
import { RecorderDialogs } from './RecorderDialogs';

/**
 * This is the app's real store. All tests share it, so `beforeEach` has to reset it.
 */
const { dispatch, getState } = store;
/**
 * Contains only the fields that the tests need. The owner has the same id as the signed-in user,
 * and the chapter makes the viewer begin with the "Chapters" tab.
 */
const recording = {
  id: 5,
  kind: 'video',
  title: 'Demo',
  status: 'ready',
  visibility: 'private',
  url: 'https://s/5',
  chapters: [{ start_seconds: 0, title: 'Begin' }],
  owner: { id: 7, name: 'Ann' },
} as Recording;

/**
 * Set again at each render, so that tests can call the actions in the way a list of recordings
 * does.
 */
let actions: ReturnType<typeof RecorderDialogs>['actions'];
/**
 * `RecorderDialogs` is a hook, so it can be called only inside a component.
 */
function Library() {
  const library = RecorderDialogs();
  actions = library.actions;
  return library.dialogs;
}

/**
 * Searches the whole document, because dialogs are rendered outside the component that opens them.
 */
const find = (selector: string) => document.querySelector<HTMLElement>(selector);
/**
 * The whole text must match, including numbers next to a label: "People1" is the "People" tab with
 * a count of 1. The result is undefined if there is no such element, which some tests check.
 */
const named = (name: string) =>
  [...document.querySelectorAll<HTMLElement>('button, [role="tab"], [role="option"]')].find(
    (each) => each.textContent?.trim() === name || each.getAttribute('aria-label') === name,
  );
/**
 * Does nothing if the element is missing or disabled. A wrong name therefore shows up only in a
 * later expectation.
 */
const press = (name: string) => act(async () => named(name)?.click());
/**
 * Moves the fake clock and lets promises settle in between, so that delayed searches, requests and
 * closing dialogs can finish.
 */
const wait = (ms = 300) => act(async () => vi.advanceTimersByTimeAsync(ms));
async function type(selector: string, text: string): Promise<void> {
  const field = find(selector) as HTMLTextAreaElement;
  // React remembers the value that was set through the element itself and would ignore the event
  // if nothing seemed to have changed. The setter of the prototype bypasses this. It replaces the
  // whole text, and it works for inputs and text areas.
  Object.getOwnPropertyDescriptor(Object.getPrototypeOf(field), 'value')?.set?.call(field, text);
  await act(async () => field.dispatchEvent(new Event('input', { bubbles: true })));
}

// The order matters: old spies and the old session are removed first, then the store is filled and
// the service is mocked. The page comes last, so that its first render finds all of this.
beforeEach(async () => {
  vi.restoreAllMocks();
  // The fake clock also advances with real time, so code that waits without `wait` doesn't hang.
  vi.useFakeTimers({ shouldAdvanceTime: true });
  // Also clears what modules keep outside the store and have registered with `atSessionEnd`.
  endSession();
  localStorage.clear();
  dispatch({ type: 'navigation/resetStates' });
  // The session id "t" is the token that the service calls are expected to receive.
  dispatch(authSliceActions.setCredentials({ sessionId: 't', currentUserId: 7, isLoggedIn: true }));
  dispatch(featureEnabledSet(true));
  const capabilities = { publicLinks: true, handoffs: [] } as never;
  dispatch(configLoaded({ settings: null, preferences: null, capabilities }));
  dispatch(cloudLoaded({ items: [recording], cursor: null }));
  vi.spyOn(toast, 'showToast').mockReturnValue('');
  // These are the default responses. Tests replace them where they need others.
  vi.spyOn(service, 'getRecording').mockResolvedValue(recording);
  vi.spyOn(service, 'listComments').mockResolvedValue({ comments: [], canComment: true });
  vi.spyOn(service, 'listShares').mockResolvedValue([]);
  vi.spyOn(service, 'listShareLinks').mockResolvedValue({ shareLinks: [], publicLinksEnabled: true });
  await pageForTest()(<Library />);
});

it('gives the keyboard focus to the video, so that the space bar plays it and doesn’t close the viewer', async () => {
  // The response takes 200 ms, so that the test can look at the viewer after 100 ms, while it is
  // still loading.
  vi.spyOn(service, 'getRecording').mockImplementation(async () => {
    await new Promise((resolve) => setTimeout(resolve, 200));
    return recording;
  });
  const focus = vi.spyOn(HTMLElement.prototype, 'focus');
  await act(async () => dispatch(viewerRequested(5)));
  await wait(100);
  // The space bar would press a focused button, such as the one that closes the viewer.
  expect(document.activeElement?.matches('button')).toBe(false);
  await wait();
  // jsdom can't focus a video.
  expect(focus.mock.contexts.at(-1)).toBe(find('video'));
});

// The spy is created after the viewer has opened, so it records only the focus that the click
// causes.
it('gives the keyboard focus to the video after a click on a chapter, so that the space bar pauses it', async () => {
  // jsdom doesn't implement playback.
  vi.spyOn(HTMLMediaElement.prototype, 'play').mockResolvedValue();
  await act(async () => dispatch(viewerRequested(5)));
  await wait();
  const focus = vi.spyOn(HTMLElement.prototype, 'focus');
  // The name consists of the chapter's start time and its title, which are next to each other in
  // the button.
  await press('0:00Begin');
  // jsdom can't focus a video.
  expect(focus.mock.contexts).toEqual([find('video')]);
});

// The comment is sent without the outer spaces, but the field gets back exactly what the user
// typed.
it('keeps the text of a comment that could not be posted', async () => {
  await act(async () => dispatch(viewerRequested(5)));
  await wait();
  // The request must be gone once the viewer is open. Otherwise the same recording couldn't be
  // requested again.
  expect(getState().recorder.viewerRequestedFor).toBeNull();
  expect(find('[role="tab"][aria-selected="true"]')?.textContent).toBe('Chapters');
  await press('Comments');
  vi.spyOn(service, 'createComment').mockRejectedValue(new RecorderApiError('x', 'x', { status: 422 }));
  await type('textarea', ' Nice ');
  await press('Post');
  await wait();
  expect((find('textarea') as HTMLTextAreaElement).value).toBe(' Nice ');
  expect(toast.showToast).toHaveBeenCalledWith('recorder_comment_failed', 'error');
  // The video hasn't been played, so the comment refers to second 0.
  expect(service.createComment).toHaveBeenCalledWith('t', 5, { body: 'Nice', anchorSeconds: 0 }, expect.any(String));
});

// The text in the title also selects the case: the viewer is closed only if it contains "closed".
it.each(['begun another one', 'begun another one and closed the viewer'])(
  'keeps both texts if a comment could not be posted and the user has %s in the meantime',
  async (done) => {
    const view = async () => {
      await act(async () => actions.onView(5));
      await wait();
      await press('Comments');
    };
    await view();
    // The promise below runs its function immediately, so `refuse` already rejects the request
    // when the test calls it.
    let refuse = (_failure: RecorderApiError) => {};
    vi.spyOn(service, 'createComment').mockReturnValue(
      new Promise((_resolve, reject) => {
        refuse = reject;
      }),
    );
    await type('textarea', 'First');
    await press('Post');
    await type('textarea', 'Second');
    const isClosed = done.includes('closed');
    if (isClosed) await press('Close');
    await act(async () => refuse(new RecorderApiError('x', 'x', { status: 422 })));
    await wait();
    if (isClosed) await view();
    // The rejected text comes first, followed by what the user has typed since. Neither replaces
    // the other, whether the viewer has stayed open or not.
    expect((find('textarea') as HTMLTextAreaElement).value).toBe('First\nSecond');
  },
);

// The response is a function, so that the rejected promise doesn't exist until the viewer waits
// for it. Created earlier, it would be reported as an unhandled rejection.
it.each([
  ['posted', '', async () => ({ id: 3, body: 'Nice' }) as RecordingComment],
  ['rejected', 'Nice', () => Promise.reject(new RecorderApiError('x', 'x', { status: 422 }))],
])('a viewer that is reopened while a comment is being posted waits until it was %s', async (_end, text, respond) => {
  const view = async () => {
    await act(async () => actions.onView(5));
    await wait();
    await press('Comments');
  };
  await view();
  let settle = (_response: Promise<RecordingComment>) => {};
  vi.spyOn(service, 'createComment').mockReturnValue(
    new Promise((resolve) => {
      settle = resolve;
    }),
  );
  await type('textarea', 'Nice');
  await press('Post');
  await press('Close');
  await view();
  // There is no field yet, because it isn't known whether the text has to be restored.
  expect(find('textarea')).toBeNull();
  // Resolving with another promise takes over its outcome, so the same line can make the request
  // succeed or fail.
  settle(respond());
  await wait();
  expect((find('textarea') as HTMLTextAreaElement).value).toBe(text);
});

// Follows a reply and a comment through several openings of the viewer: both are restored, the
// comment is posted, and finally the comment that the reply belongs to is deleted.
it('restores unfinished comments on a recording when its viewer is opened again', async () => {
  const comments = [{ id: 9, body: 'c9' } as RecordingComment];
  vi.mocked(service.listComments).mockResolvedValue({ comments, canComment: true });
  const view = async () => {
    await act(async () => actions.onView(5));
    await wait();
    await press('Comments');
  };
  // Leaves out empty fields, so that only unfinished texts are compared.
  const fields = () => [...document.querySelectorAll('textarea')].map(({ value }) => value).filter(Boolean);
  // The video doesn't really play in jsdom, so the position is set by hand and announced with the
  // event that a browser would send.
  const playTo = async (seconds: number) => {
    const video = find('video') as HTMLVideoElement;
    Object.defineProperty(video, 'currentTime', { value: seconds, configurable: true });
    await act(async () => video.dispatchEvent(new Event('timeupdate')));
  };
  await view();
  // The position 83.4 becomes the whole second 83 in the request below.
  await playTo(83.4);
  await press('Reply');
  await type('article textarea', 'Half an answer');
  await type('[class*="composer"] textarea', 'Half a comment');
  await act(async () => find('.mantine-Modal-overlay')?.click());
  await wait();
  // The texts aren't merely hidden: the closed viewer has no filled fields, so they must have been
  // stored elsewhere.
  expect(fields()).toEqual([]);
  await view();
  expect(fields()).toEqual(['Half an answer', 'Half a comment']);
  vi.spyOn(service, 'createComment').mockResolvedValue({ id: 2, body: 'x' } as RecordingComment);
  // Moves the video after the comment was begun. The comment must keep second 83, while the next
  // one, "B", is begun here and gets second 5.
  await playTo(5);
  await type('[class*="composer"] textarea', 'A comment');
  await press('Post');
  // The comment refers to the position in the video at which the user began to write.
  const comment = { body: 'A comment', anchorSeconds: 83 };
  expect(service.createComment).toHaveBeenCalledWith('t', 5, comment, expect.any(String));
  await type('[class*="composer"] textarea', 'B');
  await press('Post');
  expect(service.createComment).toHaveBeenLastCalledWith('t', 5, { body: 'B', anchorSeconds: 5 }, expect.any(String));
  await act(async () => find('.mantine-Modal-overlay')?.click());
  await wait();
  await view();
  // Comments that were posted aren't restored, but the reply that wasn't sent is.
  expect(fields()).toEqual(['Half an answer']);
  // Somebody deletes the comment to which the user is replying. The unfinished reply must not be lost.
  await act(async () => find('.mantine-Modal-overlay')?.click());
  await wait();
  vi.mocked(service.listComments).mockResolvedValue({ comments: [], canComment: true });
  await view();
  expect([fields(), document.body.textContent]).toEqual([['Half an answer'], expect.stringContaining('was deleted')]);
  await press('Reply');
  // The comment it answered no longer exists, so the reply is posted as a comment of its own,
  // without `parentCommentId`.
  expect(service.createComment).toHaveBeenLastCalledWith('t', 5, { body: 'Half an answer' }, expect.any(String));
  expect([fields(), document.body.textContent]).toEqual([[], expect.not.stringContaining('was deleted')]);
});

it('scrolls to a new comment, which is below all others', async () => {
  const scroll = vi.fn();
  Object.assign(HTMLElement.prototype, { scrollIntoView: scroll });
  // jsdom has no `scrollIntoView`, so the test adds one. It is a plain property, not a spy, so
  // `restoreAllMocks` wouldn't remove it for the following tests.
  onTestFinished(() => void Reflect.deleteProperty(HTMLElement.prototype, 'scrollIntoView'));
  vi.spyOn(service, 'createComment').mockResolvedValue({ id: 3, body: 'Nice' } as RecordingComment);
  await act(async () => dispatch(viewerRequested(5)));
  await wait();
  await press('Comments');
  await type('textarea', 'Nice');
  await press('Post');
  // The list was empty before, so the only article is the new comment.
  expect(scroll.mock.contexts.at(-1)).toBe(find('article'));
});

it('disables "Delete comment" until the server responds, so that a second click doesn’t delete the next one', async () => {
  const comments = [{ id: 9, body: 'c9', can_delete: true } as RecordingComment];
  vi.mocked(service.listComments).mockResolvedValue({ comments, canComment: true });
  // This promise never settles, which keeps the request pending until the end of the test.
  vi.spyOn(service, 'deleteComment').mockReturnValue(new Promise(() => {}));
  await act(async () => actions.onView(5));
  await wait();
  await press('Comments');
  await press('Delete comment');
  expect((named('Delete comment') as HTMLButtonElement).disabled).toBe(true);
});

// The first reply is still being sent when the user begins the second. Its response must clear
// only the field it belongs to.
it('keeps an unfinished reply to one comment while the reply to another comment is being posted', async () => {
  const comments = [1, 2].map((id) => ({ id, body: `c${id}` }) as RecordingComment);
  vi.mocked(service.listComments).mockResolvedValue({ comments, canComment: true });
  await act(async () => actions.onView(5));
  await wait();
  await press('Comments');
  let take = (_comment: RecordingComment) => {};
  vi.spyOn(service, 'createComment').mockReturnValue(
    new Promise((resolve) => {
      take = resolve;
    }),
  );
  // The same button first opens the field and later posts the reply, so the first comment's button
  // is pressed twice and the second one's only once.
  const pressReply = (article: string) =>
    act(async () => find(`${article} [class*="repl"] button:last-of-type`)?.click());
  await pressReply('article');
  await type('article textarea', 'To the first');
  await pressReply('article');
  await pressReply('article:last-of-type');
  await type('article:last-of-type textarea', 'To the second');
  // The response to the first reply arrives while the second is unfinished.
  await act(async () => take({ id: 3, body: 'To the first' } as RecordingComment));
  const replies = [...document.querySelectorAll<HTMLTextAreaElement>('article textarea')];
  expect(replies.map(({ value }) => value).filter(Boolean)).toEqual(['To the second']);
  expect(service.createComment).toHaveBeenCalledWith(
    ...['t', 5, { body: 'To the first', parentCommentId: 1 }, expect.any(String)],
  );
});

// A wrong choice would mislead the user about who can see the recording. Choosing one of the known
// values must still work.
it('selects nothing in the share dialog if this version of the app does not know the recording’s visibility', async () => {
  vi.mocked(service.getRecording).mockResolvedValue({ ...recording, visibility: 'team' });
  // The row in the library says "private". Without it, the loaded recording is the only source for
  // the visibility.
  dispatch(cloudLoaded({ items: [], cursor: null }));
  const update = vi.spyOn(service, 'updateRecording').mockResolvedValue(recording);
  await act(async () => actions.onOpenShare(5));
  await wait();
  const choices = [...document.querySelectorAll<HTMLInputElement>('input[type="radio"]')];
  expect(choices.map(({ checked }) => checked)).toEqual([false, false, false]);
  await act(async () => choices[0]?.click());
  expect(update).toHaveBeenCalledWith('t', 5, { visibility: 'private' });
});

// The recording was loaded as private, but the store has learned of the change since then. The
// dialog must show the newer value.
it('the share dialog shows the new visibility if a recording has become public while the dialog was loading', async () => {
  let finish = () => {};
  vi.mocked(service.listShares).mockReturnValue(
    new Promise((resolve) => {
      // The list of people arrives only when the test calls `finish`, which keeps the dialog
      // loading until then.
      finish = () => resolve([]);
    }),
  );
  await act(async () => actions.onOpenShare(5));
  // Contains only the id and the changed field, as an update for an existing row.
  await act(async () => dispatch(cloudItemUpserted({ id: 5, visibility: 'anyone' })));
  await act(async () => finish());
  expect(find('input[type="radio"]:checked')?.getAttribute('value')).toBe('anyone');
});

// Covers both ways in which processing can end: the viewer shows either the video or the server's
// error message.
it.each([
  [{ status: 'ready' }, 'video', ''],
  [{ status: 'failed', error_message: 'Broken file' }, '[role="status"]', 'Broken file'],
])('reloads an open recording once when the server has processed it: %o', async (change, selector, text) => {
  // The library and the server have to agree at first, so that only the later change of the row
  // can cause a reload.
  const processing = { ...recording, status: 'processing' };
  const read = vi.mocked(service.getRecording).mockResolvedValue(processing);
  dispatch(cloudLoaded({ items: [processing], cursor: null }));
  await act(async () => dispatch(viewerRequested(5)));
  await wait();
  // Resets the number of calls, so that opening the viewer isn't counted as a reload.
  read.mockClear().mockResolvedValue({ ...recording, ...change });
  await act(async () => dispatch(cloudItemUpserted({ id: 5, ...change })));
  await wait();
  expect(read).toHaveBeenCalledTimes(1);
  expect(find(selector)?.textContent).toBe(text);
});

// An expired URL and a damaged file both cause the same error event. The viewer tries a new URL,
// but must not request one again and again if that doesn't help.
it('continues a video at the same position when its URL has expired, but reloads a damaged video only once', async () => {
  const play = vi.spyOn(HTMLMediaElement.prototype, 'play').mockResolvedValue();
  // A video in jsdom is always paused, so the test pretends that it is playing.
  const paused = vi.spyOn(HTMLMediaElement.prototype, 'paused', 'get').mockReturnValue(false);
  await act(async () => dispatch(viewerRequested(5)));
  await wait();
  const read = vi
    .mocked(service.getRecording)
    .mockClear()
    .mockResolvedValue({ ...recording, url: 'https://s/new' });
  const video = find('video') as HTMLVideoElement;
  video.currentTime = 12;
  await act(async () => video.dispatchEvent(new Event('error')));
  await wait();
  expect(video.src).toBe('https://s/new');
  // A browser starts a new source at the beginning. The viewer has to return to second 12 as soon
  // as the metadata is there.
  video.currentTime = 0;
  await act(async () => video.dispatchEvent(new Event('loadedmetadata')));
  expect(video.currentTime).toBe(12);
  // Fails again at second 12, right after the reload. This must not cause another request, so the
  // count stays at 1.
  await act(async () => video.dispatchEvent(new Event('error')));
  await wait();
  expect(read).toHaveBeenCalledTimes(1);
  // The user pauses the video, and its new URL expires too.
  paused.mockReturnValue(true);
  // The video has got further since the last error, so the next one leads to a second request.
  video.currentTime = 3600;
  await act(async () => video.dispatchEvent(new Event('error')));
  await wait();
  expect(read).toHaveBeenCalledTimes(2);
  await act(async () => video.dispatchEvent(new Event('loadedmetadata')));
  // Playback was resumed only after the first reload. The second time the user had paused the
  // video, so it stays paused.
  expect(play).toHaveBeenCalledOnce();
});

// The error occurs while the server can't be reached, so loading the recording again fails as
// well. The end of the outage has to trigger the next attempt.
it('continues a video that an outage has stopped when the server is reachable again', async () => {
  await act(async () => dispatch(viewerRequested(5)));
  await wait();
  const read = vi.mocked(service.getRecording).mockRejectedValue(new Error('offline'));
  const video = find('video') as HTMLVideoElement;
  await act(async () => dispatch(failingChanged({ isFailing: true })));
  await act(async () => video.dispatchEvent(new Event('error')));
  await wait();
  // The URL is still valid, so it is the same as before.
  read.mockResolvedValue({ ...recording });
  // An unchanged URL doesn't make the browser try again, so the viewer must call `load` itself.
  const load = vi.spyOn(video, 'load').mockReturnValue();
  Object.defineProperty(video, 'error', { value: { code: 2 } });
  await act(async () => dispatch(failingChanged({ isFailing: false })));
  await wait();
  expect(load).toHaveBeenCalledOnce();
});

it('closes the viewer after its recording was deleted, but not when deleting has failed', async () => {
  await act(async () => actions.onView(5));
  await wait();
  // Only the first attempt fails. The viewer must stay open after it, because the recording still
  // exists.
  const remove = vi.spyOn(service, 'deleteRecording').mockRejectedValueOnce(new Error('x'));
  await act(async () => actions.onDelete(recording));
  expect(find('[role="dialog"]')).not.toBeNull();
  remove.mockResolvedValue();
  await act(async () => actions.onDelete(recording));
  await wait();
  expect(find('[role="dialog"]')).toBeNull();
});

// The share dialog is opened above the viewer. One key press must not reach both.
it('pressing Escape closes only the top dialog', async () => {
  await act(async () => actions.onView(5));
  await act(async () => actions.onOpenShare(5));
  await wait();
  const pressEscape = () => act(async () => window.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape' })));
  await pressEscape();
  await wait();
  expect(document.querySelectorAll('[role="dialog"]')).toHaveLength(1);
  await pressEscape();
  await wait();
  expect(find('[role="dialog"]')).toBeNull();
});

it('shows the people who match the last search, even if the response to an earlier search arrives later', async () => {
  await act(async () => actions.onOpenShare(5));
  await wait();
  await press('People');
  // Holds the open searches by their text, so that the test can answer them in any order.
  const resolvers: Record<string, (names: string[]) => void> = {};
  vi.spyOn(chatService, 'searchUsers').mockImplementation(
    (_token, text) =>
      new Promise((resolve) => {
        // The first person of each response gets the id 7, which is also the id of the recording's
        // owner.
        resolvers[text] = (names) => resolve({ results: names.map((name, id) => ({ id: id + 7, name })) } as never);
      }),
  );
  const field = 'input[placeholder^="Add people"]';
  // Waits after each text, so that both searches are sent before either is answered.
  await type(field, 'a');
  await wait();
  await type(field, 'an');
  await wait();
  await act(async () => resolvers.an?.(['Ann', 'Anna']));
  // The outdated response contains Bob, who must not appear in the list.
  await act(async () => resolvers.a?.(['Ann', 'Bob', 'Carla']));
  // Ann is the owner and already has access, so she can't be added.
  expect([named('Anna') !== undefined, named('Ann'), named('Bob')]).toEqual([true, undefined, undefined]);
});

// Two separate key presses are needed, so that nobody gets access by accident.
it('in the share dialog, Enter selects the person whom the user has typed, and a second Enter adds them', async () => {
  const found = { results: [{ id: 8, name: 'Anna' }] };
  vi.spyOn(chatService, 'searchUsers').mockResolvedValue(found as never);
  const addShare = vi.spyOn(service, 'addShare').mockResolvedValue([]);
  await act(async () => actions.onOpenShare(5));
  await wait();
  await press('People');
  const field = 'input[placeholder^="Add people"]';
  const enter = (repeat = false) =>
    act(async () => find(field)?.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', repeat, bubbles: true })));
  await type(field, 'an');
  await wait();
  await enter();
  // A held key sends repeated events. These don't count as the second press.
  await enter(true);
  expect(addShare).not.toHaveBeenCalled();
  await enter();
  // The id is passed as text, although the search returns a number.
  expect(addShare).toHaveBeenCalledWith('t', 5, '8', 'viewer');
});

// "lena" is also part of "Elena", so Elena is the only match that can still be added. Enter must
// not choose her in place of the person whose full name was typed.
it('in the share dialog, Enter selects nobody else if the typed person already has access', async () => {
  // The ids are the places in the list: Lena has 0 and Elena has 1. The share below therefore
  // belongs to Lena.
  const results = ['Lena', 'Elena'].map((name, id) => ({ id, name }));
  vi.spyOn(chatService, 'searchUsers').mockResolvedValue({ results } as never);
  vi.mocked(service.listShares).mockResolvedValue([{ id: 3, user_id: 0, name: 'Lena' } as RecordingShare]);
  await act(async () => actions.onOpenShare(5));
  await wait();
  await press('People1');
  const field = 'input[placeholder^="Add people"]';
  await type(field, 'lena');
  await wait();
  await act(async () => find(field)?.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true })));
  // Elena is still offered and the typed text is unchanged, so nobody was selected.
  expect([named('Elena') !== undefined, (find(field) as HTMLInputElement).value]).toEqual([true, 'lena']);
});

it('in the form for a public link, a typed number replaces the default', async () => {
  await act(async () => actions.onOpenShare(5));
  await wait();
  await press('Public links');
  await press('Create link');
  await wait();
  const { selectionStart, selectionEnd, value } = document.activeElement as HTMLInputElement;
  // The text "7 days" has 6 characters, so the selection from 0 to 6 covers all of it and the
  // first key replaces it.
  expect([selectionStart, selectionEnd, value]).toEqual([0, 6, '7 days']);
});

// If the link disappeared, the user would believe that it no longer works, although people can
// still open it.
it('still shows a public link that could not be revoked', async () => {
  const link = { id: 1, token: 'x', url: 'https://a/r/x' };
  vi.mocked(service.listShareLinks).mockResolvedValue({ shareLinks: [link], publicLinksEnabled: true });
  await act(async () => actions.onOpenShare(5));
  await wait();
  await press('Public links1');
  vi.spyOn(service, 'revokeShareLink').mockRejectedValue(new RecorderApiError('bad_response', 'x'));
  await press('Revoke link');
  await wait();
  expect(find('[role="dialog"]')?.textContent).toContain('https://a/r/x');
  expect(find('[role="alert"]')?.textContent).toContain("Couldn't update sharing");
});

it('shows an error with a Retry button when the people with access to a recording could not be loaded', async () => {
  // Only the first request fails, so Retry gets the empty list from `beforeEach`.
  vi.mocked(service.listShares).mockRejectedValueOnce(new Error('x'));
  await act(async () => actions.onOpenShare(5));
  await wait();
  await press('People');
  const dialog = () => find('[role="dialog"]')?.textContent;
  // "Nobody else yet." would be a false statement here, because it isn't known who has access.
  expect([dialog()?.includes('Nobody else yet.'), dialog()?.includes("Couldn't load")]).toEqual([false, true]);
  await press('Retry');
  await wait();
  expect([dialog()?.includes('Nobody else yet.'), dialog()?.includes("Couldn't load")]).toEqual([true, false]);
});

it('the edit dialog shows the recording that the user opened last, even if an earlier one is loaded later', async () => {
  const resolvers = new Map<unknown, (recording: Recording) => void>();
  vi.mocked(service.getRecording).mockImplementation(
    (_token, id) => new Promise((resolve) => resolvers.set(id, resolve)),
  );
  await pageForTest()(<Library />);
  // Both requests are started before either is answered, and 5 is the last one that the user
  // wanted.
  await act(async () => {
    actions.onEditDetails(4);
    actions.onEditDetails(5);
  });
  await act(async () => resolvers.get(5)?.(recording));
  // The response for 4 comes last, but must not replace the form for 5.
  await act(async () => resolvers.get(4)?.({ ...recording, id: 4, title: 'Other' }));
  expect([...document.querySelectorAll('input')].map(({ value }) => value)).toContain('Demo');
});

it('keeps text that another user has added to a description while this user was editing it', async () => {
  const described = (description: string) => ({ ...recording, description });
  vi.mocked(service.getRecording).mockResolvedValue(described('The tent.'));
  const update = vi.spyOn(service, 'updateRecording').mockResolvedValue(recording);
  await act(async () => actions.onEditDetails(5));
  await wait();
  // Saving reads the recording again, and this is the version it finds: another user has added a
  // second line in the meantime.
  vi.mocked(service.getRecording).mockResolvedValue(described('The tent.\nTheirs.'));
  await type('textarea', 'Mine.\nThe tent.');
  await press('Save');
  await wait();
  // The user's line above and the other user's line below are combined around the text that both
  // started from. Fields that weren't changed aren't sent.
  expect(update.mock.calls).toEqual([['t', 5, { description: 'Mine.\nThe tent.\nTheirs.' }]]);
});

it('shows both errors if a call to action has no label and an incomplete link', async () => {
  await act(async () => actions.onEditDetails(5));
  await wait();
  // The label stays empty, so this one input breaks both rules. The messages appear in the order
  // in which `ctaFaultsOf` returns them.
  await type('input[placeholder="https://"]', 'example');
  expect([...document.querySelectorAll('[role="dialog"] [role="status"]')].map((each) => each.textContent)).toEqual([
    'The call to action needs both a label and a link.',
    'Enter a full link starting with http:// or https://.',
  ]);
});

it('asks the user before it discards changes to the details of a recording', async () => {
  await act(async () => actions.onEditDetails(5));
  await wait();
  await type('textarea', 'The tent.');
  await press('Close');
  expect(document.body.textContent).toContain('Discard changes?');
  await press('Keep editing');
  expect((find('textarea') as HTMLTextAreaElement).value).toBe('The tent.');
  // The question depends on whether the form still differs from its initial values, not on whether
  // the user has ever typed. This time the dialog closes without asking.
  await type('textarea', '');
  await press('Close');
  await wait();
  expect(find('[role="dialog"]')).toBeNull();
});

it('while “Edit details” is being saved, Escape neither asks whether to discard the changes nor closes it', async () => {
  await act(async () => actions.onEditDetails(5));
  await wait();
  // Without a change there would be nothing to discard, and the test would prove nothing.
  await type('[role="dialog"] input', 'Tour');
  vi.spyOn(service, 'updateRecording').mockReturnValue(new Promise(() => {}));
  await press('Save');
  await act(async () => window.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape' })));
  await wait();
  // A question would be a second dialog, and closing would leave none, so exactly one must be
  // open.
  expect([document.querySelectorAll('[role="dialog"]').length, named('Keep editing')]).toEqual([1, undefined]);
});

it('selects the title in “Edit details”, but not again when the user returns from another window', async () => {
  await act(async () => actions.onEditDetails(5));
  await wait();
  const field = document.activeElement as HTMLInputElement;
  expect(field.value.slice(field.selectionStart ?? 0, field.selectionEnd ?? 0)).toBe('Demo');
  // Puts the cursor behind the last character of "Demo". If the title were selected again, the
  // selection would start at 0.
  field.setSelectionRange(4, 4);
  field.blur();
  // The title is selected only when the form is mounted, so the returning focus must leave the
  // cursor alone.
  await act(async () => field.focus());
  expect(field.selectionStart).toBe(4);
});
