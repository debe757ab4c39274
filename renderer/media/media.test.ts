// @vitest-environment jsdom
import { beforeEach, describe, expect, it } from 'vitest';
import { authSliceActions } from '../auth/authSlice';
import { KV } from '../foundation/KV';
import { AppNav } from '../foundation/session/AppNav';
import { store } from '../foundation/store/store';
import { addUpdatePeopleData } from '../people/addUpdatePeopleData';
import { downloadAttachment } from './downloadAttachment';
import { imageSourceOf, mediaCacheKeyOf } from './mediaCacheKeyOf';
import { isTenantApiUrl, tenantApiUrl } from './tenantApiUrl';
import { viewerDownloadAction } from './viewerDownloadAction';

/**
 * Each entry holds the arguments of one `ipc.send` call.
 */
const sent: unknown[][] = [];

/**
 * The domain decides which addresses count as the company's own server.
 */
const signInTo = (domain: string) => AppNav.Set('domain', domain);

// The store, the domain and the list of messages are shared by these tests. One test ends with an
// empty domain, so it has to be set again before the next.
beforeEach(() => {
  sent.length = 0;
  // Records the messages instead of sending them. `as never` lets this partial object pass the
  // type check.
  KV.api = { ipc: { send: (...message: unknown[]) => sent.push(message) } } as never;
  store.dispatch({ type: 'navigation/resetStates' });
  signInTo('acme.example');
});

/**
 * The rows below change single fields of this attachment. Its two addresses differ, so that the
 * result shows which one was chosen.
 */
const image = { contentType: 'image/heic', fileId: 7, downloadUrl: 'original', storageUrl: 'copy' };

// The file extension, in upper or lower case, decides whether the converted copy is used: named
// `a.png`, the same content type gives the original. Without a file ID, the address itself becomes
// the key. A video has no image address, and it gets a key only if it has a thumbnail for its
// poster.
it.each([
  [{ ...image, name: 'a.HEIC' }, 'copy', 'image:7'],
  [{ ...image, name: 'a.png' }, 'original', 'image:7'],
  [{ ...image, fileId: null }, 'original', 'original'],
  [{ ...image, downloadUrl: '' }, null, null],
  [{ contentType: 'video/mp4', fileId: 7, thumbnailUrl: 'first' }, null, 'video-poster:7'],
  [{ contentType: 'video/mp4', fileId: 7, downloadUrl: 'film' }, null, null],
  [{ contentType: 'text/plain', fileId: 7, downloadUrl: 'text' }, null, null],
])('for the attachment %o, the image address is %j and the cache key is %j', (attachment, source, key) => {
  expect([imageSourceOf(attachment), mediaCacheKeyOf(attachment)]).toEqual([source, key]);
});

it('builds API addresses only for the user’s company, and no address before the company is known', () => {
  const address = 'https://acme.example/api/v1/files/1';
  expect([tenantApiUrl('/api/v1/files/1'), tenantApiUrl('/api/v2/files/1')]).toEqual([address, '']);
  expect(isTenantApiUrl(address)).toBe(true);
  // This address begins with the company's domain but belongs to another host, so comparing only
  // the beginning would accept it.
  expect(isTenantApiUrl('https://acme.example.evil/api/v1/files/1')).toBe(false);
  signInTo('');
  // With an empty domain, an address without a host must not pass as the company's own.
  expect([tenantApiUrl('/api/v1/files/1'), isTenantApiUrl('https:///api/v1/files/1')]).toEqual(['', false]);
});

describe('downloading an attachment', () => {
  // A signed storage address carries its permission in the query, so it needs no session token.
  const storage = 'https://files.example/a.pdf?X-Amz-Signature=1';
  // Returns the second argument of the latest message, or undefined if there is none. Messages of
  // earlier calls stay in the list, so a test has to clear it before it can expect that nothing
  // was sent.
  const download = (file: object) => {
    downloadAttachment({ id: 5, name: 'a.pdf', sessionId: 'token', ...file });
    return sent.at(-1)?.[1];
  };

  it('sends the session token only to the company’s own server', () => {
    // The API path takes precedence over the storage address, and the token travels in a header.
    expect(download({ downloadUrl: storage, apiDownloadPath: '/api/v1/files/1', fileId: 9 })).toMatchObject({
      uuid: 'file 9',
      url: 'https://acme.example/api/v1/files/1',
      headers: { Authorization: 'Bearer token' },
      msgId: 5,
      fileId: 9,
    });
    // A path outside the API is ignored and the storage address is used. The token must not go to
    // that server, so there are no headers at all.
    const plain = download({ downloadUrl: storage, apiDownloadPath: '/elsewhere' });
    expect(plain).toMatchObject({ url: storage });
    expect(plain).not.toHaveProperty('headers');
    // For a direct address on the company's server, the token is added to the query.
    expect(download({ downloadUrl: 'https://acme.example/a' })).toMatchObject({
      url: 'https://acme.example/a?_morel_session_id=token',
    });
  });

  it('downloads the full image even if only the address of its thumbnail is known', () => {
    // The full image has the same address as the thumbnail, except for `media_only` in place of
    // `thumb_only`.
    expect(download({ mainImage: 'https://acme.example/thumb_only/a.png', sessionId: '' })).toMatchObject({
      url: 'https://acme.example/media_only/a.png?_morel_session_id=',
    });
    sent.length = 0;
    expect(download({})).toBeUndefined();
  });

  it('a viewer offers no download to users with a restricted account, or for a file without an address', () => {
    store.dispatch(authSliceActions.setCredentials({ currentUserId: 7, sessionId: 'token' }));
    const file = { id: 5, name: 'a.pdf', downloadUrl: storage };
    viewerDownloadAction(store.getState(), file)?.();
    expect(sent).toHaveLength(1);
    expect(viewerDownloadAction(store.getState(), { ...file, downloadUrl: '' })).toBeNull();
    // The restriction is set for user 7, who was signed in above. The same file was offered for
    // download before.
    store.dispatch(addUpdatePeopleData({ id: 7, name: 'Ann', isRestricted: true }));
    expect(viewerDownloadAction(store.getState(), file)).toBeNull();
  });
});
