// @vitest-environment jsdom
import { beforeEach, describe, expect, it, onTestFinished, test, vi } from 'vitest';
import { authSliceActions } from '../../auth/authSlice';
import { KV } from '../../foundation/KV';
import { platform } from '../../foundation/platform/platform';
import { store } from '../../foundation/store/store';
import * as toasts from '../../foundation/utils/showToast';
import { chatService } from '../../server/chatService/chatService';
import { chatMediaItemProgress, chatMediaUploadCleared, selectChatMediaProgress } from './chatMediaUploadSlice';
import { classifyMediaUploadError } from './classifyMediaUploadError';
import { fileUploadActions } from './fileUploadActions';
import { initFileUpload } from './fileUploadSlice';
import { showUploadFailureToast } from './showUploadFailureToast';
import { cancelChatMediaUploadAsync, uploadChatMediaAsync } from './uploadChatMediaAsync';
import { validateAttachmentFiles } from './validateAttachmentFiles';

const { dispatch, getState } = store;
/**
 * The content is one byte long, so a reported size other than 1 must come from other content.
 */
const file = (name: string, type = 'text/plain') => new File(['x'], name, { type });
const upload = () => getState().chatMediaUpload.G5;

/** A request that stays open until the test calls `finish`. */
class HandRequest {
  /**
   * In the order of creation, so that index 1 is the second PUT of a test, whether for another
   * file or a retry.
   */
  static all: HandRequest[] = [];
  status = 0;
  upload: { onprogress?: (event: object) => void } = {};
  onload?: () => void;
  onabort?: () => void;
  onerror?: () => void;
  address = '';
  constructor() {
    HandRequest.all.push(this);
  }
  open(_method: string, address: string) {
    this.address = address;
  }
  setRequestHeader() {}
  addEventListener() {}
  send() {}
  /**
   * Calls `onabort` as a real request does, so that the promise of `putFile` rejects and the
   * upload can end. Each request has its own mock, so a test can check which one was aborted.
   */
  abort = vi.fn(() => this.onabort?.());
  finish(status = 200) {
    // Must be set before `onload` runs, because `putFile` reads the status there.
    this.status = status;
    this.onload?.();
  }
}

const create = vi.fn();
const complete = vi.fn();
/**
 * The unused parameters give the recorded calls a type with three elements, from which the
 * cancellation test takes the media ID.
 */
const remove = vi.fn(async (_token: unknown, _room: unknown, _media: unknown) => {});
/**
 * Waits for the request, because `uploadFile` creates it only after several asynchronous steps,
 * such as reading the file and calling `createMedia`.
 */
const request = async (index: number) => {
  await vi.waitFor(() => expect(HandRequest.all[index]).toBeDefined());
  return HandRequest.all[index] as HandRequest;
};

beforeEach(() => {
  dispatch({ type: 'navigation/resetStates' });
  dispatch(authSliceActions.setCredentials({ sessionId: 't', currentUserId: 7, isLoggedIn: true }));
  KV.isServerDown = false;
  // Without a new list, `request(0)` would return a request of the previous test.
  HandRequest.all = [];
  vi.stubGlobal('XMLHttpRequest', HandRequest);
  // The first created file gets ID 21. Calls answered by a queued `Once` result don't increase the
  // number, so a refused file leaves no gap in the IDs.
  let id = 20;
  create.mockReset().mockImplementation(async (_token, _room, { originalFilename }) => {
    id += 1;
    return { media: { id }, upload_url: `https://files/${originalFilename}`, storage_key: 'k' };
  });
  // Has no `processing_status`, so completed items get the fallback "pending".
  complete.mockReset().mockResolvedValue({ url: 'https://files/done' });
  remove.mockClear();
  vi.spyOn(chatService, 'createMedia').mockImplementation(create);
  vi.spyOn(chatService, 'completeMedia').mockImplementation(complete);
  vi.spyOn(chatService, 'deleteMedia').mockImplementation(remove);
});

describe('uploading files', () => {
  it('uploads the remaining files after the server has refused one', async () => {
    const blocked = { status: 415, error: { code: 'blocked_mime', message: ' No programs. ' } };
    // The results are used up call by call: "a" is created with ID 21, "b" first loses its
    // connection and is refused with 415 on the retry, "empty" is refused with 422, and "c" gets
    // the default implementation and ID 22. The lost connection before the refusal matters: the
    // refusal's status is then 0, and only the reason "format" keeps the upload from counting as
    // broken.
    create
      .mockImplementationOnce(create.getMockImplementation() as never)
      .mockRejectedValueOnce(new TypeError('Failed to fetch'))
      .mockRejectedValueOnce(blocked)
      .mockRejectedValueOnce({ status: 422 });
    const done = dispatch(uploadChatMediaAsync('G5', 5, [file('a'), file('b'), file('empty'), file('c')]));
    (await request(0)).finish();
    // The retry for "b" comes after a pause, so the default timeout of `waitFor` could be too
    // short. Only "a" and "c" reach the storage, which makes two requests.
    await vi.waitFor(() => expect(HandRequest.all).toHaveLength(2), 5000);
    (await request(1)).finish();
    expect(await done).toMatchObject({
      mediaIds: [21, 22],
      items: [
        { status: 'uploaded', mediaId: 21, url: 'https://files/done', processingStatus: 'pending', storageKey: 'k' },
        { status: 'failed', failReason: 'format', failMessage: 'No programs.' },
        { status: 'failed', failReason: 'network' },
        { status: 'uploaded', mediaId: 22 },
      ],
      isBroken: false,
    });
    // A finished upload stays in the store with its items. Only its flag changes.
    expect(upload()?.isUploading).toBe(false);
  });

  // The last value is the storage's answer to the PUT, and 0 means that no PUT is sent. The 403 of
  // the storage gives the reason "network", whereas a 403 in an error from the chat server means
  // "disabled".
  test.each([
    ['a response without an upload URL', () => create.mockResolvedValueOnce({ media: { id: 3 } }), 0],
    ['a refusal by the storage', () => {}, 403],
    ['a refusal to complete the upload', () => complete.mockRejectedValueOnce({ status: 409 }), 200],
  ])('marks a file as failed after %s', async (_name, prepare, status) => {
    prepare();
    const done = dispatch(uploadChatMediaAsync('G5', 5, [file('a')]));
    // Without an upload URL, `uploadFile` throws before `putFile`, so waiting for a request would
    // time out.
    if (status) (await request(0)).finish(status);
    expect(await done).toMatchObject({ mediaIds: [], items: [{ status: 'failed', failReason: 'network' }] });
  });

  it('sends names with accents from a Mac like all other systems, so that a search finds the file', async () => {
    // NFD splits "ü" into a "u" and a combining mark, so this name has 9 characters instead of 8.
    const done = dispatch(uploadChatMediaAsync('G5', 5, [file('Büro.txt'.normalize('NFD'))]));
    (await request(0)).finish();
    await done;
    expect(create.mock.lastCall?.[2]).toMatchObject({ originalFilename: 'Büro.txt' });
  });

  it('retries an upload after a short outage, and after the connection was lost during the upload', async () => {
    create.mockRejectedValueOnce(new TypeError('Failed to fetch'));
    const done = dispatch(uploadChatMediaAsync('G5', 5, [file('a')]));
    await vi.waitFor(() => expect(HandRequest.all).toHaveLength(1), 5000);
    // `onerror` rejects with a `TypeError`, the only failure after which `uploadFile` sends the
    // PUT again. The retry is a new request with index 1, but the media ID stays 21, because
    // `createMedia` isn't repeated.
    (await request(0)).onerror?.();
    (await request(1)).finish();
    expect(await done).toMatchObject({ mediaIds: [21], items: [{ status: 'uploaded' }] });
  });

  it('does not upload a file again if the computer has slept during the upload', async () => {
    const done = dispatch(uploadChatMediaAsync('G5', 5, [file('a')]));
    const first = await request(0);
    // Without fake timers, this changes only the date, and timeouts still run in real time. The
    // jump of ten minutes must come after the request has started, because `uploadFile` calls
    // `watchSleep` at its beginning.
    vi.setSystemTime(Date.now() + 600_000);
    onTestFinished(() => void vi.useRealTimers());
    first.onerror?.();
    expect(await done).toMatchObject({ isBroken: true });
    expect(HandRequest.all).toHaveLength(1);
  });

  it('uploads the latest version of a file that was saved again after it was attached', async () => {
    const changed = file('offer.docx');
    // Makes the read test in `reloadIfChanged` fail, as Chromium does for a file that has changed
    // on the disk.
    vi.spyOn(changed, 'slice').mockReturnValue({ arrayBuffer: () => Promise.reject(new Error()) } as unknown as Blob);
    vi.spyOn(platform.webUtils, 'getPathForFile').mockReturnValue('/home/offer.docx');
    // Five bytes instead of the one in the attached file, so `fileSizeBytes: 5` proves that the
    // new content is used.
    const read = vi.spyOn(platform.screencapture, 'readVideoFile').mockResolvedValue(new Uint8Array(5));
    const done = dispatch(uploadChatMediaAsync('G5', 5, [changed]));
    (await request(0)).finish();
    expect(await done).toMatchObject({ mediaIds: [21] });
    expect(read).toHaveBeenCalledWith({ path: '/home/offer.docx' });
    expect(create.mock.lastCall?.[2]).toMatchObject({ originalFilename: 'offer.docx', fileSizeBytes: 5 });
  });

  it('retries an upload after the time that a busy server asks for', async () => {
    vi.useFakeTimers();
    onTestFinished(() => void vi.useRealTimers());
    create.mockRejectedValueOnce({ status: 429, retryAfterMs: 20_000 });
    const done = dispatch(uploadChatMediaAsync('G5', 5, [file('a')]));
    // Passes the 20 seconds that the server asked for. The asynchronous variant also lets promises
    // continue between timers, which the retry needs.
    await vi.advanceTimersByTimeAsync(21_000);
    (await request(0)).finish();
    expect(await done).toMatchObject({ mediaIds: [21], isBroken: false });
  });

  it('when an upload is cancelled, ends it immediately and deletes its files from the server in the background', async () => {
    // Never resolves, so the test would hang if the end of the upload depended on the deletion.
    remove.mockImplementation(() => new Promise(() => {}));
    const done = dispatch(uploadChatMediaAsync('G5', 5, [file('a'), file('b'), file('c')]));
    (await request(0)).finish();
    const second = await request(1);
    // Not awaited, because it waits for the deletions. Aborting and clearing happen before its
    // first `await`, so the next two checks can follow directly.
    void dispatch(cancelChatMediaUploadAsync('G5'));
    expect(second.abort).toHaveBeenCalled();
    expect(upload()).toBeUndefined();
    expect(await done).toMatchObject({ cancelled: true });
    // The two IDs are deleted in different ways: 21 is stored in a completed item and deleted by
    // the cancellation, while 22 is known only to the running `uploadFile`, which takes it back
    // itself. The order isn't fixed, hence the sorting.
    await vi.waitFor(() => expect(remove.mock.calls.map(([, , media]) => media).sort()).toEqual([21, 22]));
    // The third file never gets a request, because the loop stops after a cancellation.
    expect(HandRequest.all).toHaveLength(2);
  });

  it('does not stop an upload when the response to an earlier message in the same chat arrives', async () => {
    const first = dispatch(uploadChatMediaAsync('uuid-1', 5, [file('a')], 'G5'));
    (await request(0)).finish();
    await first;
    const second = dispatch(uploadChatMediaAsync('uuid-2', 5, [file('b')], 'G5'));
    // The finished upload "uuid-1" is still in the store for the same composer, but isn't counted.
    expect(selectChatMediaProgress(getState(), 'G5')).toMatchObject({ isUploading: true, totalUploadCnt: 1 });
    dispatch(chatMediaUploadCleared({ chatId: 'uuid-1' }));
    (await request(1)).finish();
    expect(await second).toMatchObject({ mediaIds: [22], items: [{ fileName: 'b', status: 'uploaded' }] });
  });

  it('reports the progress of several files as one percentage', async () => {
    expect(selectChatMediaProgress(getState(), 'G5')).toMatchObject({ isUploading: false, totalUploadCnt: 0 });
    void dispatch(uploadChatMediaAsync('G5', 5, [file('a'), file('b'), file('c'), file('d')]));
    (await request(0)).finish();
    (await request(1)).upload.onprogress?.({ lengthComputable: true, loaded: 1, total: 2 });
    // The files are at 100, 50, 0 and 0 percent, which makes 37.5 on average, rounded down to 37.
    // The count of 2 includes the file in progress.
    const progress = { isUploading: true, totalUploadCnt: 4, currUploadedCnt: 2, totalUploadPercent: 37 };
    expect(selectChatMediaProgress(getState(), 'G5')).toEqual(progress);
    const before = getState();
    dispatch(chatMediaItemProgress({ chatId: 'G6', localId: 'x', progress: 1 }));
    // Progress for an unknown upload must return the very same state object, so `toBe` is used
    // instead of a comparison of contents.
    expect(getState()).toBe(before);
  });
});

// The code or status can be on the error itself, in `error` or under `response`. The message
// "secret" must not appear in the result, because `failMessage` is shown to the user.
test.each([
  [{ code: 'file_uploads_disabled' }, { failReason: 'disabled' }],
  [{ status: 403, error: { message: 'secret' } }, { failReason: 'disabled' }],
  [{ response: { status: 413 } }, { failReason: 'too_large' }],
  [{ error: { code: 'file_too_large', message: 'Too big' } }, { failReason: 'too_large', failMessage: 'Too big' }],
  [{ response: { data: { error: { code: 'renderable_mime' } } } }, { failReason: 'format' }],
  [new TypeError('Failed to fetch'), { failReason: 'network' }],
])('finds out from the error %j why an upload failed', (error, reason) => {
  expect(classifyMediaUploadError(error)).toEqual(reason);
});

test.each([
  ['too_large', [{ fileName: 'a' }, { fileName: 'b' }], 'File too large (a, b)'],
  ['disabled', [{ fileName: 'a' }], 'File uploads are disabled for this room'],
  ['format', [{ fileName: 'a', failMessage: 'No programs.' }], 'No programs. (a)'],
  ['network', [], 'Upload failed. Please try again'],
] as const)('when an upload fails for the reason "%s", shows an error', (reason, failed, text) => {
  const toast = vi.spyOn(toasts, 'showToast').mockReturnValue('');
  showUploadFailureToast(reason, failed);
  // Repeats the value of `TOAST_MS`, so a change of that constant needs a change here.
  expect(toast).toHaveBeenCalledWith(text, 'error', { autoClose: 6000 });
});

/**
 * Plain objects are enough, because the check only reads name, type and size. No test has to
 * allocate 30 MB.
 */
const megabytes = (name: string, type: string, size: number) => ({ name, type, size: size * 1_048_576 });

// The last value is a part of the expected message, or null if the files are accepted. With 9
// existing files, two more make 11, one above the limit of 10.
test.each([
  [
    'refuses blocked file types',
    [{ name: 'a.exe' }, { name: 'b.bat' }],
    {},
    'Blocked file types: a.exe, b.bat. Disallowed extensions: .exe .ps1 .sh .msi .js .app .dll .bat .cmd .com .scr .vbs .jar',
  ],
  [
    'refuses a blocked type that is also too large, and names only the type',
    [megabytes('a.exe', '', 30)],
    {},
    'Blocked file type: a.exe. Dis',
  ],
  [
    'refuses too many files',
    [{ name: 'a' }, { name: 'b' }],
    { existingCount: 9 },
    'You can only upload 10 files at a time.',
  ],
  ['refuses a document of 30 MB', [megabytes('a.pdf', 'application/pdf', 30)], {}, 'maximum limit of 25 MB'],
  [
    'refuses a video above the limit of the tenant',
    [megabytes('a', 'video/mp4', 30)],
    { maxVideoAttachmentSizeMb: 20 },
    'Video file size is more',
  ],
  ['accepts a video of 30 MB', [megabytes('a', 'video/mp4', 30)], {}, null],
  [
    'accepts a blocked file type that the tenant allows',
    [{ name: 'a.exe' }],
    { attachmentRules: { allowedExtensions: ['.exe'], refusedExtensions: {}, unsupportedExtensionMessage: 'No' } },
    null,
  ],
])('before files are added to a draft, %s', (_name, files, options, words) => {
  // Collects the texts of toasts and dialogs alike, since refusals for size use the dialog and the
  // others a toast.
  const said: string[] = [];
  vi.spyOn(toasts, 'showToast').mockImplementation((text) => String(said.push(String(text))));
  vi.spyOn(toasts, 'dismissToasts').mockReturnValue();
  const dialogue = ({ message }: { message?: unknown }) => said.push(String(message));
  // `options` comes last, so that a case can replace the count of 0.
  const isFine = validateAttachmentFiles(files, { existingCount: 0, dialogue, ...options });
  // The list must have exactly one entry, so a file refused for two reasons may cause only one
  // message.
  expect([isFine, said]).toEqual(words === null ? [true, []] : [false, [expect.stringContaining(words)]]);
});

it('can abort the running uploads of one chat or of all chats', () => {
  // Shared by both chats, so the number of calls tells how many requests were aborted.
  const abort = vi.fn();
  // Cancelling a chat without uploads is allowed, and leaves an entry that isn't uploading.
  dispatch(fileUploadActions.cancelUploads('G6'));
  for (const id of ['G5', 'G7']) {
    dispatch(initFileUpload({ id, isUploading: true }));
    dispatch(fileUploadActions.addXhrsObj({ id, xhrsObj: { abort } }));
  }
  dispatch(fileUploadActions.cancelUploads('G5'));
  const stopped = { G5: { id: 'G5', isUploading: false }, G6: { id: 'G6', isUploading: false } };
  // `toMatchObject` ignores the entry of G7, which is still uploading.
  expect([abort.mock.calls.length, getState().fileUpload]).toMatchObject([1, stopped]);
  dispatch(fileUploadActions.cancelAllUploads());
  // Two calls and not three: the request of G5 isn't aborted a second time. All entries are
  // removed, including those of stopped chats.
  expect([abort.mock.calls.length, getState().fileUpload]).toEqual([2, {}]);
});
