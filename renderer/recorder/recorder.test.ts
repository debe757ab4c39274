// @vitest-environment jsdom
import { notificationsStore } from '@mantine/notifications';
import { beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest';
import { authSliceActions } from '../auth/authSlice';
import { Conf } from '../foundation/config/Conf';
import { forgetMoves, openIntendedRow } from '../foundation/inputGuard/movedRows';
import { recordPress } from '../foundation/inputGuard/pointerActivity';
import { platform } from '../foundation/platform/platform';
import { endSession } from '../foundation/session/sessionLife';
import { store } from '../foundation/store/store';
import { settle } from '../foundation/testing/settle';
import * as toasts from '../foundation/utils/showToast';
import { transactions } from '../server/transactions';
import { HttpFailure } from '../server/transport/sendHttp';
import { receiveRecordingStatus } from './bootstrap/recorderInbox';
import { catchUpLibrary } from './cloud/catchUpLibrary';
import { deleteRecordingAsync, restoreCloudRecordingAsync } from './cloud/deleteRecordings';
import { recordingFileName } from './cloud/downloadRecordingAsync';
import { forgetDeletedRecordings } from './cloud/forgetDeletedRecordings';
import { loadCloudRecordingsAsync } from './cloud/loadCloudRecordingsAsync';
import { refreshRecordingRow } from './cloud/refreshRecordingRow';
import { editChanges, editFormOf } from './dialogs/recordingEdit';
import { formatRecorderAgo } from './library/formatRecorderAgo';
import { recorderErrorMessage } from './recorderLabels';
import * as slice from './recorderSlice';
import { setRecordingVisibilityAsync } from './recordingActions';
import { RecorderApiError, toRecorderApiError } from './service/RecorderApiError';
import type { Recording } from './service/recorderRecords';
import { recorderService as service } from './service/recorderService';

const { dispatch, getState } = store;
/**
 * A function, because reducers replace the state: an object kept from before a dispatch would show
 * old values.
 */
const cloud = () => getState().recorder.cloud;
/**
 * Builds a ready company video titled 'A'; `change` overrides single fields. The cast allows the
 * remaining fields to be absent.
 */
const recording = (id: number, change = {}) =>
  ({ id, kind: 'video', title: 'A', status: 'ready', visibility: 'company', ...change }) as Recording;
/**
 * Shows the order, the ID and the title in one comparison, for example '2 New'.
 */
const titles = () => cloud().items.map(({ id, title }) => `${id} ${title}`);

// All tests share one store, so the previous session has to end and its state has to be reset
// before user 7 signs in again.
beforeEach(() => {
  vi.restoreAllMocks();
  endSession();
  dispatch({ type: 'navigation/resetStates' });
  dispatch(authSliceActions.setCredentials({ sessionId: 't', currentUserId: 7, isLoggedIn: true }));
  dispatch(slice.featureEnabledSet(true));
});

describe('the recorder’s library', () => {
  it('adds a new video to the list of all recordings, but not to search results or a list of screenshots', () => {
    // No list has been loaded yet, so the recording isn't added. Otherwise, the library would look
    // as if it consisted of this one video.
    dispatch(slice.cloudItemUpserted(recording(1)));
    expect(titles()).toEqual([]);
    dispatch(slice.cloudLoaded({ items: [recording(1)], cursor: null }));
    dispatch(slice.cloudItemUpserted(recording(2, { title: 'New' })));
    // A partial change is merged into the row with the same ID, which keeps its place: recording 1
    // stays below 2 and just gets the title 'B'.
    dispatch(slice.cloudItemUpserted({ id: 1, title: 'B' }));
    expect(titles()).toEqual(['2 New', '1 B']);
    // Setting a filter empties the list and makes it idle. After a list has been loaded under the
    // filter, the new recording 4 must not join it, since it may not match.
    for (const filter of [{ kind: 'screenshot' }, { kind: 'all', query: 'tent' }, { scope: 'deleted' }] as const) {
      dispatch(slice.cloudFilterSet(filter));
      expect(cloud()).toMatchObject({ items: [], phase: 'idle' });
      dispatch(slice.cloudLoaded({ items: [recording(3)], cursor: null }));
      dispatch(slice.cloudItemUpserted(recording(4)));
      expect(titles()).toEqual(['3 A']);
    }
  });

  it('ignores a loaded list of recordings if the user has changed the filter or signed out during the request', async () => {
    // Changing the filter inside the mocked request puts the change exactly between the request
    // and its response.
    vi.spyOn(service, 'listRecordings').mockImplementation(async () => {
      dispatch(slice.cloudFilterSet({ kind: 'video' }));
      return { recordings: [recording(1)], nextCursor: null };
    });
    await dispatch(loadCloudRecordingsAsync());
    expect(cloud()).toMatchObject({ items: [], phase: 'idle' });
    vi.mocked(service.listRecordings).mockImplementation(async () => {
      endSession();
      return { recordings: [recording(1)], nextCursor: null };
    });
    await dispatch(loadCloudRecordingsAsync());
    expect(cloud().items).toEqual([]);
  });

  it('does not bring back a deleted recording or an old title if the user has made the change while the list was loading', async () => {
    dispatch(slice.cloudLoaded({ items: [recording(1), recording(2), recording(4)], cursor: null }));
    // Recording 1 is removed and 2 is renamed while the request is running, so the response is
    // outdated for both. Recording 4 wasn't touched and takes over the loaded title; 3 is new and
    // appears at its place in the response.
    vi.spyOn(service, 'listRecordings').mockImplementation(async () => {
      dispatch(slice.cloudItemRemoved(1));
      dispatch(slice.cloudItemUpserted(recording(2, { title: 'New' })));
      return { recordings: [3, 1, 2, 4].map((id) => recording(id, { title: 'Loaded' })), nextCursor: null };
    });
    await dispatch(loadCloudRecordingsAsync());
    expect(titles()).toEqual(['3 Loaded', '2 New', '4 Loaded']);
  });

  it('shows a recording in the search results again when the user undoes its deletion', async () => {
    // The query differs from the title in case and ends with a space, yet the restored 'My Demo'
    // has to match it.
    dispatch(slice.cloudFilterSet({ query: 'demo ' }));
    dispatch(slice.cloudLoaded({ items: [recording(1, { title: 'My Demo' })], cursor: null }));
    vi.spyOn(service, 'deleteRecording').mockResolvedValue();
    vi.spyOn(service, 'restoreRecording').mockResolvedValue(recording(1, { title: 'My Demo' }));
    const toast = vi.spyOn(toasts, 'showToast').mockReturnValue('');
    await dispatch(deleteRecordingAsync(1));
    expect(titles()).toEqual([]);
    // The third argument of `showToast` holds the action of the toast, here the undo. The click
    // doesn't return a promise to the test, so the next line polls for the result.
    toast.mock.lastCall?.[2]?.action?.onClick();
    await vi.waitFor(() => expect(titles()).toEqual(['1 My Demo']));
  });

  it('shows only one toast after several deletions, so that the next recordings are not covered', async () => {
    vi.spyOn(service, 'deleteRecording').mockResolvedValue();
    // `showToast` isn't mocked here, so that the toasts reach the real notifications store and can
    // be counted.
    for (const id of [1, 2, 3]) await dispatch(deleteRecordingAsync(id));
    expect(notificationsStore.getState().notifications).toHaveLength(1);
  });

  it('right after a recording has disappeared, a click on "…" does not open the menu of the next recording', async () => {
    document.body.innerHTML = `<ul data-moving-rows>${'<li><button></button><button></button></li>'.repeat(3)}</ul>`;
    // jsdom has no layout, so the position is computed from the current order of the cards, each
    // 100 pixels wide. When the first card goes, the third moves from 200–300 to 100–200. An
    // ordinary `function` is needed because `this` is the measured element.
    vi.spyOn(HTMLElement.prototype, 'getBoundingClientRect').mockImplementation(function box(this: HTMLElement) {
      const place = [...document.querySelectorAll('li')].indexOf(this as HTMLLIElement);
      return place < 0 ? new DOMRect(0, 0, 300, 100) : new DOMRect(place * 100, 0, 100, 100);
    });
    dispatch(slice.cloudLoaded({ items: [recording(1)], cursor: null }));
    forgetMoves();
    const card = document.querySelector('li');
    // Does what the rendered library would do: the card leaves the page as soon as the store's
    // list is empty. `subscribe` returns the function that unsubscribes, and it runs when the test
    // ends.
    onTestFinished(store.subscribe(() => cloud().items.length === 0 && card?.remove()));
    vi.spyOn(service, 'deleteRecording').mockResolvedValue();
    await dispatch(deleteRecordingAsync(1));
    // Read after the removal, so index 1 is the card that was third at first. The click at x = 150
    // hits it, although the second card was at this point a moment ago.
    const target = document.querySelectorAll('li')[1]?.lastElementChild;
    const click = {
      clientX: 150,
      clientY: 50,
      detail: 1,
      timeStamp: performance.now(),
      target,
    } as unknown as MouseEvent;
    recordPress(click);
    expect(openIntendedRow(click)).toBe(true);
  });

  it('shows a deleted recording in the recycle bin if the user opens the bin before the server has responded', async () => {
    vi.spyOn(toasts, 'showToast').mockReturnValue('');
    vi.spyOn(service, 'listRecordings').mockResolvedValue({ recordings: [recording(1)], nextCursor: null });
    // The bin is opened and loaded while the deletion is still waiting for its response, and the
    // loaded bin already contains the recording. When the deletion then finishes, it must not take
    // the recording out of this list.
    vi.spyOn(service, 'deleteRecording').mockImplementation(async () => {
      dispatch(slice.cloudFilterSet({ scope: 'deleted' }));
      await dispatch(loadCloudRecordingsAsync());
    });
    await dispatch(deleteRecordingAsync(1));
    // Lets the remaining work finish, so that a late removal would show up in the check.
    await settle();
    expect(titles()).toEqual(['1 A']);
  });

  it('after a lost connection, retries a list of recordings that has failed to load, but reloads only the unprocessed recordings of a long list', async () => {
    // The status 'ready' arrives during the request, while the response still says 'processing'.
    // The outdated response must not win, so the row has to end up as ready.
    const list = vi.spyOn(service, 'listRecordings').mockImplementation(async () => {
      dispatch(receiveRecordingStatus({ recording_id: 1, status: 'ready' }));
      return { recordings: [recording(1, { status: 'processing' })], nextCursor: null };
    });
    const read = vi.spyOn(service, 'getRecording').mockImplementation(async (_token, id) => recording(Number(id)));
    dispatch(slice.cloudFailed());
    await dispatch(catchUpLibrary());
    await vi.waitFor(() => expect(cloud().items).toEqual([recording(1)]));
    await settle();
    // Clears the calls of `read` but not those of `list`. The single list request expected below
    // is therefore the one from the first half, and the long list adds none.
    read.mockClear();

    // The IDs run from 0 to 39, and just the last recording is still being processed. It is the
    // one row that may be read again.
    const many = Array.from({ length: 40 }, (_, place) =>
      recording(place, place === 39 ? { status: 'processing' } : {}),
    );
    dispatch(slice.cloudLoaded({ items: many, cursor: 40 }));
    await dispatch(catchUpLibrary());
    expect([list.mock.calls.length, read.mock.calls.map(([, id]) => id)]).toEqual([1, [39]]);
    expect(cloud().items).toHaveLength(40);
    expect(cloud().items[39]?.status).toBe('ready');
  });

  it('loads a recording again if it was changed during the request, but not if it was deleted', async () => {
    dispatch(slice.cloudLoaded({ items: [recording(1), recording(2), recording(3)], cursor: null }));
    // Recording 1 is renamed during its first read, so it is read twice. Recording 2 is removed
    // during its read and isn't read again, and 3 is reported as deleted. That makes 2 + 1 + 1 = 4
    // reads, and one row remains.
    const read = vi.spyOn(service, 'getRecording').mockImplementation(async (_token, id) => {
      if (id === 3) return recording(3, { deleted: true });
      // The response has to be built before the dispatch below, so that the first one carries the
      // old title. In the second read the title is already 'New', the dispatch changes nothing
      // more, and the repetition ends.
      const response = recording(Number(id), { title: titles().includes('1 New') ? 'New' : 'Old' });
      dispatch(id === 2 ? slice.cloudItemRemoved(2) : slice.cloudItemUpserted({ id: 1, title: 'New' }));
      return response;
    });
    for (const id of [1, 2, 3]) await dispatch(refreshRecordingRow(id));
    expect([titles(), read.mock.calls.length]).toEqual([['1 New'], 4]);
  });

  it('sends two quick changes of the visibility one after the other, so that the recording stays private', async () => {
    // Collects the functions that let the requests finish, so the test decides when each response
    // arrives.
    const responses: Array<() => void> = [];
    const update = vi.spyOn(service, 'updateRecording').mockImplementation(async (_token, id, { visibility }) => {
      await new Promise<void>((respond) => responses.push(respond));
      return recording(Number(id), { visibility });
    });
    const remove = vi.spyOn(service, 'deleteRecording').mockResolvedValue();
    dispatch(slice.cloudLoaded({ items: [recording(1)], cursor: null }));
    void dispatch(setRecordingVisibilityAsync(1, 'anyone'));
    void dispatch(setRecordingVisibilityAsync(1, 'private'));
    // The deletion waits in the same line as the two changes of the visibility: it isn't sent
    // until both have their responses.
    const deleting = dispatch(deleteRecordingAsync(1));
    await settle();
    expect(update).toHaveBeenCalledOnce();
    responses[0]?.();
    await vi.waitFor(() => expect(update.mock.lastCall?.[2]).toEqual({ visibility: 'private' }));
    // After the first response the recording is 'anyone' for the moment, because the second change
    // is still on its way.
    expect([cloud().items[0]?.visibility, remove.mock.calls.length]).toEqual(['anyone', 0]);
    responses[1]?.();
    await deleting;
    expect(cloud().items).toEqual([]);
  });

  it('shows what the server has if it has changed or deleted a recording, but its response was lost', async () => {
    // An error that leaves open whether the server has carried out the request. Only reading the
    // recording again can tell.
    const lost = new RecorderApiError('lost', 'lost');
    vi.spyOn(service, 'updateRecording').mockRejectedValue(lost);
    vi.spyOn(service, 'deleteRecording').mockRejectedValue(lost);
    const read = vi.spyOn(service, 'getRecording').mockResolvedValue(recording(1, { visibility: 'anyone' }));
    dispatch(slice.cloudLoaded({ items: [recording(1)], cursor: null }));
    await dispatch(setRecordingVisibilityAsync(1, 'anyone'));
    await vi.waitFor(() => expect(cloud().items[0]?.visibility).toBe('anyone'));
    // The same lost response, but now the read says that the recording is deleted. The deletion
    // counts as successful and the row goes.
    read.mockResolvedValue(recording(1, { deleted: true }));
    expect([await dispatch(deleteRecordingAsync(1)), cloud().items]).toEqual([true, []]);
  });

  it('shows each recording once if a deletion is undone while the next page is loading', async () => {
    vi.spyOn(service, 'restoreRecording').mockResolvedValue(recording(2));
    vi.spyOn(service, 'getRecording').mockResolvedValue(recording(2));
    // The undo finishes before the page arrives, so recording 2 is already at the top when 3 is
    // appended at the end.
    const list = vi.spyOn(service, 'listRecordings').mockImplementation(async () => {
      await dispatch(restoreCloudRecordingAsync(2));
      return { recordings: [recording(3)], nextCursor: 3 };
    });
    dispatch(slice.cloudLoaded({ items: [recording(1)], cursor: 1 }));
    await dispatch(loadCloudRecordingsAsync({ append: true }));
    await vi.waitFor(() => expect(titles()).toEqual(['2 A', '1 A', '3 A']));
    // The following page contains recording 2 as well. It is skipped because the list has it
    // already, and just 4 is added.
    list.mockResolvedValue({ recordings: [recording(2), recording(4)], nextCursor: null });
    await dispatch(loadCloudRecordingsAsync({ append: true }));
    expect(titles()).toEqual(['2 A', '1 A', '3 A', '4 A']);
  });

  it('no longer counts a capture as uploaded if its recording was deleted on another device', async () => {
    dispatch(slice.uploadStarted({ captureId: 'c', savedPath: '/c', total: 1 }));
    dispatch(slice.uploadCompleted({ captureId: 'c', recordingId: 3, url: 'https://s/3' }));
    vi.spyOn(service, 'listRecordings').mockResolvedValue({ recordings: [recording(1)], nextCursor: null });
    // The mock reports any ID but 2 as missing. Recording 1 still counts as existing because it is
    // in the loaded list, so 3 is the only one to forget.
    vi.spyOn(service, 'getRecording').mockImplementation(async (_token, id) => {
      if (id === 2) return recording(2);
      throw new RecorderApiError('not_found', 'x', { status: 404 });
    });
    const forget = vi.spyOn(platform.recorderBridge, 'cloudIndexRemove').mockResolvedValue([]);
    expect(await dispatch(forgetDeletedRecordings([1, 2, 3]))).toBe(true);
    expect([forget.mock.calls, getState().recorder.uploads]).toEqual([[[3]], {}]);
    // An error other than 'not_found' doesn't prove a deletion. The result false says that the
    // check couldn't be completed.
    vi.mocked(service.getRecording).mockRejectedValue(new RecorderApiError('unknown_error', 'down'));
    expect(await dispatch(forgetDeletedRecordings([4]))).toBe(false);
  });

  it('still counts a capture as uploaded if the recycle bin is shown during its upload', async () => {
    dispatch(slice.uploadStarted({ captureId: 'c', savedPath: '/c', total: 1 }));
    dispatch(slice.uploadCompleted({ captureId: 'c', recordingId: 1, url: 'https://s/1' }));
    dispatch(slice.cloudFilterSet({ scope: 'deleted' }));
    dispatch(slice.cloudLoaded({ items: [recording(2)], cursor: null }));
    // Neither recording is deleted according to the server. Recording 2 therefore leaves the bin,
    // and 1 isn't added to it. The absence of 1 from the bin's list must not cost its capture the
    // upload entry.
    vi.spyOn(service, 'getRecording').mockImplementation(async (_token, id) => recording(Number(id)));
    for (const id of [1, 2]) await dispatch(refreshRecordingRow(id));
    expect([titles(), Object.keys(getState().recorder.uploads)]).toEqual([[], ['c']]);
  });

  it('tells the host about recordings that were restored from the recycle bin, on this device or another one', async () => {
    const tell = vi.spyOn(platform.recorderBridge, 'cloudIndexRestore').mockResolvedValue();
    // The server has restored the recording, but its response was lost.
    vi.spyOn(service, 'restoreRecording').mockRejectedValue(new RecorderApiError('unknown_error', 'x'));
    // The read after the failed request shows that the recording is there again, which is why the
    // host is told about 1.
    vi.spyOn(service, 'getRecording').mockResolvedValue(recording(1));
    await dispatch(restoreCloudRecordingAsync(1));
    // Recording 2 was restored elsewhere, so this device learns of it from the loaded list.
    vi.spyOn(service, 'listRecordings').mockResolvedValue({ recordings: [recording(2)], nextCursor: null });
    await dispatch(loadCloudRecordingsAsync());
    expect(tell.mock.calls).toEqual([[[1]], [[2]]]);
  });

  it('keeps a recording in the list when it could not be deleted, for example while the server is down', async () => {
    dispatch(slice.cloudLoaded({ items: [recording(1)], cursor: null }));
    // Mocks the layer below the service, so that the service's own handling of a failed request is
    // tested too. Here undefined stands for a request without success, and the service has to turn
    // it into a failure.
    vi.spyOn(transactions, 'deleteRequest').mockResolvedValue(undefined);
    expect(await dispatch(deleteRecordingAsync(1))).toBe(false);
    expect(titles()).toEqual(['1 A']);
    vi.mocked(transactions.deleteRequest).mockResolvedValue('');
    expect(await dispatch(deleteRecordingAsync(1))).toBe(true);
    expect(titles()).toEqual([]);
  });
});

const fieldError = { field: 'title', message: 'Too long', code: 'too_long' };

// Each row has a name, the failure, the expected part of the error and the words for the user.
// Rows without words expect undefined: the fallback texts and the browser's 'Failed to fetch'
// aren't shown to the user.
it.each<[string, unknown, object, string?]>([
  [
    'a response with a code and a status',
    { status: 403, error: { code: 'forbidden', message: 'No.' } },
    { code: 'forbidden' },
    'No.',
  ],
  ['an invalid field', { status: 422, error: 'x', errors: [fieldError] }, { code: 'too_long' }, 'Too long'],
  [
    'a response in the cause of the error',
    new Error('x', { cause: new HttpFailure({ status: 404, data: { error: { code: 'gone', message: 'Gone' } } }) }),
    { code: 'gone', status: 404 },
    'Gone',
  ],
  [
    'a 422 without details',
    { status: 422, errors: [] },
    { code: 'validation_error', message: 'save validation failed' },
  ],
  ['a rate limit', { status: 429 }, { code: 'unknown_error', status: 429, retryAfterMs: 60_000 }],
  ['a lost connection', new TypeError('Failed to fetch'), { code: 'unknown_error', message: 'Failed to fetch' }],
])('converts a failed request to an error with a code and a message: %s', (_name, failure, expected, words) => {
  // The second argument names the action and becomes part of the fallback message, as in 'save
  // validation failed'.
  const error = toRecorderApiError(failure, 'save');
  expect(error).toMatchObject(expected);
  expect(recorderErrorMessage(error)).toBe(words);
});

it('sends each comment with a new idempotency key, so that the server accepts the same text twice', async () => {
  const post = vi.spyOn(transactions, 'postRequest').mockResolvedValue({ comment: { id: 1 } });
  // The anchor is cut to whole seconds, so 12.9 becomes 12. The negative anchor in the next call
  // is left out of the request.
  await service.createComment('t', 5, { body: 'Hi', anchorSeconds: 12.9 });
  await service.createComment('t', 5, { body: 'Hi', anchorSeconds: -1 });
  const sent = post.mock.calls.map(([, body]) => body);
  expect(JSON.parse(JSON.stringify(sent))).toEqual([{ body: 'Hi', anchor_seconds: 12 }, { body: 'Hi' }]);
  // The headers are the sixth argument of `postRequest`. A set of two keys means that the two
  // equal texts were sent under different ones.
  const keys = post.mock.calls.map((call) => call[5]?.['Idempotency-Key']);
  expect(new Set(keys).size).toBe(2);
});

// Characters that aren't allowed in file names go, and the gaps shrink to one space. If nothing is
// left of '???', the name is built from the ID. A title of 130 characters is cut to 120 before the
// extension, which depends on the content type and the kind.
it.each([
  [{ title: 'a: b/c? d' }, 'a b c d.webm'],
  [{ title: '???', kind: 'screenshot' }, 'recording-1.png'],
  [{ title: 'x'.repeat(130), content_type: 'video/mp4' }, `${'x'.repeat(120)}.mp4`],
])('gives the downloaded file of the recording %o a valid name', (change, name) => {
  expect(recordingFileName(recording(1, change))).toBe(name);
});

it('saves only the changed fields of a recording, but the label and the link of its call to action always together', () => {
  const form = editFormOf(recording(1, { cta_label: 'Go', cta_url: 'https://a' }));
  // The title is compared without the spaces around it, so ' A ' equals 'A' and there is nothing
  // to save.
  expect(editChanges(form, { ...form, title: ' A ' }, true)).toEqual({});
  // Just the link differs, but the unchanged label 'Go' is sent with it.
  expect(editChanges(form, { ...form, ctaUrl: 'https://b', allowDownload: false }, false)).toEqual({
    ctaLabel: 'Go',
    ctaUrl: 'https://b',
  });
});

it('shows a recent time as “1h ago”, and an older one as a date in the company’s format', () => {
  Conf.Get().merge({ DateFormat: 'DD.MM.YYYY' });
  const ago = (minutes: number) => formatRecorderAgo(new Date(Date.now() - minutes * 60_000).toISOString());
  // A time in the future, as with a clock that runs ahead, counts as 'just now', and so do 54
  // seconds. Units are rounded down: 61 minutes give 1 hour, and 29 days and 1 hour give 29 days.
  expect([ago(-60), ago(0.9), ago(61), ago(29 * 1440 + 60)]).toEqual(['just now', 'just now', '1h ago', '29d ago']);
  // Noon in UTC keeps the expected day the same in nearly all time zones. A text that isn't a date
  // gives an empty string.
  expect([formatRecorderAgo('2025-08-05T12:00:00Z'), formatRecorderAgo('x')]).toEqual(['05.08.2025', '']);
  // The configuration is shared, so the format must not stay set for tests that run later.
  Conf.Get().merge({ DateFormat: undefined });
});
