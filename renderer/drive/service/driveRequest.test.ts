// @vitest-environment jsdom
import { describe, expect, it, vi } from 'vitest';
import { transactions } from '../../server/transactions';
import { aDriveItem, aDrivePage } from '../testing/testRecords';
import { DriveApiError, driveRequest, toDriveApiError, withQuery } from './driveRequest';
import { deleteDriveZip, listDriveItems, moveDriveItem, saveAttachmentToDrive } from './driveService';

/**
 * This is the text that `toDriveApiError` falls back to when the failure carries no message meant
 * for the user. The tests depend on the English translation of `drive_unreachable`, so changing
 * that translation means changing this constant too.
 */
const UNREACHABLE = 'Could not reach Drive. Please try again.';
const location = { kind: 'folder', driveId: '3', parentId: null, query: '', mode: 'names' } as const;

describe('errors of requests to the drive', () => {
  // `refusal` holds its code and message inside `error`, while `limited` has its status and delay
  // beside `error`. `toDriveApiError` has to read both levels.
  const refusal = { code: 'quota', message: 'The drive is full' };
  const limited = { error: { code: 'rate_limited', message: 'Wait' }, status: 429, retryAfterMs: 9000 };
  it.each([
    ['no response', new TypeError('fetch failed'), [UNREACHABLE, 0, 'request_failed', 0]],
    ['an error that is only a text', 'oh', [UNREACHABLE, 0, 'request_failed', 0]],
    ['undefined', undefined, [UNREACHABLE, 0, 'request_failed', 0]],
    ['an error with a code', { error: refusal, status: 422 }, ['The drive is full', 422, 'quota', 0]],
    ['an error with only a message', { error: 'No', status: 403 }, ['No', 403, 'request_failed', 0]],
    ['an error without a message', { error: 'UNKNOWN_ERROR', errorType: 'UE', status: 500 }, [UNREACHABLE, 500]],
    ['a server that is down', { error: 'SERVER_DOWN', errorType: 'SERVER_DOWN' }, [UNREACHABLE, 0]],
    ['too many requests', limited, ['Wait', 429, 'rate_limited', 9000]],
    [
      'an error that contains the whole response',
      { response: { status: 404, data: { error: 'Gone', code: 'x' } } },
      ['Gone', 404, 'x', 0],
    ],
  ])('converts every failure to a `DriveApiError`: %s', (_name, failure, told) => {
    const error = toDriveApiError(failure);
    const { message, status, code, retryAfterMs } = error;
    // A row may list fewer than four values. With `[UNREACHABLE, 500]`, the slice compares only
    // the message and the status.
    expect([message, status, code, retryAfterMs].slice(0, told.length)).toEqual(told);
    // `checkedResponse` also converts errors that `checkDriveResponse` has already thrown as a
    // `DriveApiError`. Returning the same object keeps their status and code.
    expect(toDriveApiError(error)).toBe(error);
  });

  it('rejects a response that doesn’t match the schema', async () => {
    vi.spyOn(transactions, 'getRequest').mockResolvedValue({ items: 'many' });
    // The promise is kept in a variable so that both assertions examine the same rejection and
    // only one request is sent.
    const refused = listDriveItems('t', location);
    await expect(refused).rejects.toBeInstanceOf(DriveApiError);
    // The mocked request itself succeeds, so 502 doesn't come from a server. `checkDriveResponse`
    // sets it when the schema doesn't match.
    await expect(refused).rejects.toMatchObject({ status: 502, code: 'invalid_response' });
  });
});

describe('requests to the drive', () => {
  it('leaves out empty parameters, and adds `via=desktop` to every request', async () => {
    expect(withQuery('/x', { parent_id: null, q: '', page: 1 })).toBe('/x?page=1');
    const get = vi.spyOn(transactions, 'getRequest').mockResolvedValue(aDrivePage([aDriveItem('1')]));
    const asked = async (place: object) => {
      await listDriveItems('t', { ...location, ...place }, 2);
      return get.mock.lastCall?.[0].replace('/api/v1/drive', '');
    };
    const rest = 'page=2&per_page=100';
    expect(await asked({})).toBe(`/drives/3/items?${rest}&mode=names&via=desktop`);
    expect(await asked({ kind: 'trash', parentId: '9' })).toBe(
      `/drives/3/items?parent_id=9&${rest}&trashed=1&mode=names&via=desktop`,
    );
    // The parent folder is left out although `parentId` is set, because a search isn't limited to
    // a folder. `URLSearchParams` encodes the space in `a b` as a plus sign.
    expect(await asked({ kind: 'search', parentId: '9', query: 'a b', mode: 'contents' })).toBe(
      `/search?${rest}&q=a+b&mode=contents&via=desktop`,
    );
  });

  it('returns the content of a valid response, with defaults for missing fields', async () => {
    const post = vi.spyOn(transactions, 'postRequest').mockResolvedValue({ item: aDriveItem('1') });
    expect(await moveDriveItem('t', '1', '2', '3', null, true)).toMatchObject({ warnings: [] });
    // Only the path, the body and the token are compared. The null destination stays in the body,
    // whereas `withQuery` would drop a null from a query.
    expect(post.mock.lastCall?.slice(0, 3)).toEqual([
      '/api/v1/drive/drives/1/items/2/copy?via=desktop',
      { destination_drive_id: '3', destination_parent_id: null },
      't',
    ]);
    // The numeric id 5 must come back as the text `5`, and `same_name`, which the schema doesn't
    // name, must survive the check.
    const session = { token: 'u', status: 'completed', result: { drive_item_id: 5, same_name: 'version' } };
    post.mockResolvedValue({ upload_session: session });
    const copied = await saveAttachmentToDrive('t', '1', '2', '3', null, 'r');
    expect(copied.result).toEqual({ drive_item_id: '5', same_name: 'version' });
    vi.spyOn(transactions, 'deleteRequest').mockResolvedValue({});
    expect(await deleteDriveZip('t', '4')).toEqual({});
  });

  it('keeps the HTTP status of an error, because it distinguishes a deleted item from an unreachable server', async () => {
    vi.stubGlobal(
      'fetch',
      async () => new Response('{"error":{"code":"not_found","message":"Gone"}}', { status: 404 }),
    );
    // The schema is a mere placeholder, because the 404 rejects the request before any schema is
    // applied.
    const refused = driveRequest('t', '/api/v1/drive/my_drive', expect.anything() as never);
    await expect(refused).rejects.toMatchObject({ status: 404, code: 'not_found', isRefusal: true });
  });
});
