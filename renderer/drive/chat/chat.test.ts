// @vitest-environment jsdom
import 'fake-indexeddb/auto';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { messageActionsActions } from '../../conversation/changes/messageActionsSlice';
import type { ForwardTarget } from '../../conversation/forward/forwardState';
import { sendForward } from '../../conversation/forward/sendForward';
import { AppNav } from '../../foundation/session/AppNav';
import { store } from '../../foundation/store/store';
import * as toast from '../../foundation/utils/showToast';
import { chatService } from '../../server/chatService/chatService';
import { driveServer } from '../testing/driveServer';
import { openTestDrive, slowResponse } from '../testing/testDrive';
import { aDrive, aDriveConfig, aDriveItem } from '../testing/testRecords';
import { followAttachmentSaveAsync, openSaveToDrivePicker, saveAttachmentsToDrive } from './saveAttachments';
import { checkDriveChatReachAsync, startDriveSendToChat } from './sendToChats';

/**
 * The tests run against the app's real store, so state would carry over from one test to the next
 * without the `openTestDrive()` call in `beforeEach`.
 */
const { dispatch, getState } = store;
const drive = () => getState().drive;
const rows = () => drive().remoteTransfers;
/**
 * Two files, so that the tests can tell whether the second waits for the first. Their size of 8 is
 * what `loaded` must reach.
 */
const picker = {
  kind: 'save' as const,
  messageId: '77',
  files: ['a', 'b'].map((id) => ({ id, name: `${id}.pdf`, size: 8 })),
};
/**
 * Builds the server's answer about a copy. `more` is merged into the session itself, beside the
 * token and the status.
 */
const session = (status: string, more: object = {}) => ({ upload_session: { token: 't1', status, ...more } });

/**
 * Created anew for each test. Tests replace entries of `handlers` to change an answer, and read
 * from `asked` which requests were made.
 */
let server: ReturnType<typeof driveServer>;

beforeEach(() => {
  vi.restoreAllMocks();
  // Status queries and retries wait on timers. With fake ones, a test can skip a minute at once,
  // but it must advance them itself or a save will never finish.
  vi.useFakeTimers();
  vi.spyOn(toast, 'showToast').mockReturnValue('');
  openTestDrive();
  server = driveServer({
    'get /my_drive': () => ({ drive: aDrive('1', { kind: 'personal' }) }),
    'get /drives': () => ({ drives: [aDrive('2')], pagination: { page: 1, total_pages: 1, total_count: 1 } }),
    'post /save_attachment': () => session('open'),
    'get /uploads/sessions/t1': () => session('completed', { result: { drive_item_id: 9 } }),
  });
});
afterEach(() => void vi.useRealTimers());

describe('drive dialog of a chat', () => {
  it('loads the list of drives when the drive dialog opens', async () => {
    await dispatch(openSaveToDrivePicker(picker));
    // Drive 1 comes from one request and drive 2 from the other, and both must end up in the list.
    // The IDs are sorted because their order isn't part of this check.
    expect([
      drive().picker,
      drive().myDriveId,
      drive()
        .drives.map(({ id }) => id)
        .sort(),
    ]).toEqual([picker, '1', ['1', '2']]);
  });

  it.each<[string, () => void]>([
    ['the company', () => openTestDrive(aDriveConfig({ chat: false }))],
    ['a feature flag', () => AppNav.Set('useDriveChat', 'false')],
  ])('does not open the drive dialog when %s has disabled the drive in chats', async (_who, close) => {
    // Runs after the set-up in `beforeEach`, so it overrides the settings made there. No request
    // may be sent either.
    close();
    await dispatch(openSaveToDrivePicker(picker));
    expect([drive().picker, server.asked]).toEqual([null, []]);
  });
});

describe('saving files of a message', () => {
  const save = async () => {
    await dispatch(openSaveToDrivePicker(picker));
    // Empties the array in place, so that the requests made by opening the dialog don't count in
    // the checks.
    server.asked.length = 0;
    return dispatch(saveAttachmentsToDrive('1', '5'));
  };

  it('saves the files of a message one after the other', async () => {
    const first = slowResponse();
    server.handlers['get /uploads/sessions/t1'] = () => first.promise;
    const saving = save();
    // Advancing by 0 ms lets pending promises continue without letting later timers fire.
    await vi.advanceTimersByTimeAsync(0);
    // The expected array has exactly one row: b.pdf isn't listed before a.pdf is done.
    expect(rows()).toMatchObject([{ name: 'a.pdf', status: 'saving', driveId: '1', parentId: '5' }]);
    // Replaced before the held answer is released. The first query thus reports 'composing', and
    // the next one reports that the copy is complete.
    server.handlers['get /uploads/sessions/t1'] = () =>
      session('completed', { result: { drive_item_id: 9, same_name: 'version' } });
    first.resolve(session('composing'));
    await vi.advanceTimersByTimeAsync(1500);
    await saving;
    expect(rows()).toMatchObject([
      { status: 'complete', loaded: 8, itemId: '9', sameName: 'version' },
      { name: 'b.pdf', status: 'complete' },
    ]);
    // The dialog has closed, and a file that became a new version isn't marked as new.
    expect([drive().picker, rows()[0]?.newFile]).toEqual([null, undefined]);
  });

  it('says when a file has become a new version of another file with the same name', async () => {
    // The files are saved one after the other, so a.pdf gets 'version' and b.pdf gets 'none'. Only
    // the first may cause a warning.
    const names = ['version', 'none'];
    server.handlers['get /uploads/sessions/t1'] = () =>
      session('completed', { result: { drive_item_id: 9, same_name: names.shift() } });
    await save();
    const toasts = vi.mocked(toast.showToast).mock.calls.filter(([, kind]) => kind === 'warning');
    expect(toasts).toEqual([['a.pdf: Added as a new version', 'warning']]);
  });

  it('repeats a save request with the same ID if the response is lost, but gives up if the server refuses', async () => {
    const ids: unknown[] = [];
    // The first failure has no status, like a lost connection, and leads to a retry. The second
    // carries status 422, a refusal, and ends the save of a.pdf.
    const failures = [new Error('offline'), { error: { code: 'full', message: 'No room.' }, status: 422 }];
    server.handlers['post /save_attachment'] = (body) => {
      ids.push(body.request_id);
      const failure = failures.shift();
      return failure ? Promise.reject(failure) : session('open');
    };
    const saving = save();
    await vi.runAllTimersAsync();
    await saving;
    // Three requests: two for a.pdf with the same ID, then one for b.pdf with a new ID. The
    // refusal of a.pdf doesn't stop b.pdf.
    expect([ids.length, ids[0] === ids[1], ids[1] === ids[2]]).toEqual([3, true, false]);
    expect(rows()).toMatchObject([
      { status: 'failed', error: 'No room.' },
      { status: 'complete', newFile: true },
    ]);
    const action = expect.objectContaining({ label: 'drive_transfers' });
    expect(toast.showToast).toHaveBeenCalledWith('a.pdf: No room.', 'error', { autoClose: 10_000, action });
    // When the user saves the files again, the new transfer of a.pdf replaces the failed one.
    await save();
    // Only the failed row is replaced. The b.pdf that was already complete stays, so b.pdf appears
    // twice.
    expect(rows().map(({ name, status }) => `${name} ${status}`)).toEqual([
      'a.pdf complete',
      'b.pdf complete',
      'b.pdf complete',
    ]);
  });

  it('if the connection is lost while the server copies a file to the drive, waits until the copy is complete', async () => {
    // Every status query fails, while the request that started the copy has succeeded. Even after
    // a minute the row is still 'saving', and its `error` holds a message about the interruption
    // rather than a final failure.
    server.handlers['get /uploads/sessions/t1'] = () => Promise.reject(new Error('x'));
    const saving = save();
    await vi.advanceTimersByTimeAsync(60_000);
    expect(rows()).toMatchObject([{ status: 'saving', error: 'Connection interrupted. Resuming automatically…' }]);
    server.handlers['get /uploads/sessions/t1'] = () => session('completed');
    await vi.runAllTimersAsync();
    await saving;
    expect(rows()).toMatchObject([
      { status: 'complete', error: null },
      { status: 'complete', error: null },
    ]);
  });

  it.each<[string, () => unknown, string, string | undefined]>([
    [
      'lets the user continue if only the status could not be read',
      () => Promise.reject({ status: 409, error: { message: 'Busy.' } }),
      'Busy.',
      't1',
    ],
    [
      'lets the user start again if the server could not copy the file',
      () => session('expired'),
      'The copy could not be completed.',
      undefined,
    ],
    [
      'lets the user start again if the server no longer knows the copy',
      () => Promise.reject({ status: 410, error: { message: 'Gone.' } }),
      'Gone.',
      undefined,
    ],
  ])('after an error while a file is being copied, %s', async (_name, handler, error, token) => {
    server.handlers['get /uploads/sessions/t1'] = handler;
    await save();
    // Each case gives the server's answer, the expected message and the token that the row should
    // still have. A kept token means that the same copy can be followed further; without one, the
    // file has to be saved again.
    const [row] = rows();
    expect(row).toMatchObject({ status: 'failed', error });
    expect(row?.source.token).toBe(token);
    // The cases without a token end here, as there is no copy left to follow.
    if (!row || !token) return;
    server.handlers['get /uploads/sessions/t1'] = () => session('completed');
    // Follows the same copy twice at once, as after a double click. The row must still end as
    // complete, with its error cleared.
    await Promise.all([1, 2].map(() => dispatch(followAttachmentSaveAsync(row, token))));
    expect([rows()[0]?.status, rows()[0]?.error]).toEqual(['complete', null]);
  });

  it('saves no further files after a sign-out', async () => {
    const slow = slowResponse();
    server.handlers['get /uploads/sessions/t1'] = () => slow.promise;
    const saving = save();
    await vi.advanceTimersByTimeAsync(0);
    // Resets the drive while the status of a.pdf is still awaited, which stands for the sign-out.
    openTestDrive();
    slow.resolve(session('completed'));
    await saving;
    // The late answer must not bring a row back, and the single post request shows that b.pdf was
    // never started.
    expect([rows(), server.asked.filter((name) => name.startsWith('post'))]).toEqual([[], ['post /save_attachment']]);
  });
});

describe('sending a file to chats', () => {
  const forward = () => getState().messageActions.forward;
  // The cast is needed because these tests give a target only its room ID and name.
  const choose = (roomId: number) =>
    dispatch(messageActionsActions.forwardTargetToggled({ roomId, name: `Room ${roomId}` } as ForwardTarget));
  // The server answers with numeric room IDs, whereas the requests and the store use strings: 3
  // becomes '3'.
  const reach = (ids: number[], can_grant = true) => ({
    rooms: ids.map((room_id) => ({ room_id, missing_count: 2, can_grant })),
  });

  beforeEach(async () => {
    vi.spyOn(chatService, 'listRooms').mockResolvedValue({ rooms: [] } as never);
    // Awaited so that the forward exists before a test selects chats for it. The file is item 5 of
    // drive 1, which the request paths below repeat.
    await dispatch(startDriveSendToChat(aDriveItem('5')));
  });

  it('finds out for each selected chat how many members can’t open the file', async () => {
    // With no chat selected, there is nothing to ask, so the result is empty and no request is
    // sent.
    await dispatch(checkDriveChatReachAsync());
    expect([forward()?.driveReach?.rooms, server.asked]).toEqual([[], []]);
    choose(3);
    const slow = slowResponse();
    server.handlers['post /drives/1/items/5/chat_reach'] = () => slow.promise;
    // Starts while only chat 3 is selected, and its answer is held back until the check for both
    // chats has finished.
    const late = dispatch(checkDriveChatReachAsync());
    choose(4);
    server.handlers['post /drives/1/items/5/chat_reach'] = ({ room_ids }) => reach((room_ids as string[]).map(Number));
    await dispatch(checkDriveChatReachAsync());
    // The outdated answer arrives last. It knows only chat 3 and must not replace the newer result
    // for chats 3 and 4.
    slow.resolve(reach([3]));
    await late;
    expect(forward()?.driveReach?.rooms.map(({ room_id }) => room_id)).toEqual(['3', '4']);
    // Without a handler the request fails. The earlier result must then disappear, so that no old
    // numbers stand beside the error.
    delete server.handlers['post /drives/1/items/5/chat_reach'];
    await dispatch(checkDriveChatReachAsync());
    expect(forward()?.driveReach).toMatchObject({ loading: false, error: 'Not here', rooms: [] });
  });

  it('the option to give chat members access to a file works only once the app knows who can’t open it, and is unticked when another chat is selected', async () => {
    const sent: Array<Record<string, unknown>> = [];
    server.handlers['post /drives/1/items/5/chat_reach'] = () => reach([3, 4]);
    server.handlers['post /drives/1/items/5/send_to_chat'] = (body) => {
      sent.push(body);
      // The first answer accepts chat 3 and refuses chat 4. The second has no `refused` list,
      // which counts as success.
      return sent.length === 1
        ? { sent: [{ room_id: 3 }], refused: [{ room_id: 4, reason: 'Closed.' }] }
        : { sent: [] };
    };
    choose(3);
    dispatch(messageActionsActions.forwardOpenToChatsChanged(true));
    // Selecting another chat clears the tick, since the user gave it for chat 3 alone.
    choose(4);
    expect(forward()?.openToChats).toBe(false);
    // Ticked again, but the reach of the two chats hasn't been checked yet. The first request
    // therefore goes out with `grant_access` false.
    dispatch(messageActionsActions.forwardOpenToChatsChanged(true));
    expect(await dispatch(sendForward())).toBe(false);
    // One refused chat is enough to keep the forward open, with the chat's name in front of the
    // reason.
    expect(forward()).toMatchObject({ sending: false, error: 'Room 4: Closed.' });
    // Now the app knows who can't open the file, so the tick from before takes effect in the
    // second request.
    await dispatch(checkDriveChatReachAsync());
    expect(await dispatch(sendForward())).toBe(true);
    expect(forward()).toBeNull();
    expect(sent.map(({ room_ids, grant_access }) => [room_ids, grant_access])).toEqual([
      [['3', '4'], false],
      [['3', '4'], true],
    ]);
    // The second attempt names both chats again and reuses the request ID of the first, although
    // `grant_access` has changed.
    expect(sent[0]?.request_id).toBe(sent[1]?.request_id);
  });
});
