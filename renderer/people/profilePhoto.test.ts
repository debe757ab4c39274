// @vitest-environment jsdom
import { beforeEach, expect, it, vi } from 'vitest';
import { authSliceActions } from '../auth/authSlice';
import { AppNav } from '../foundation/session/AppNav';
import { store } from '../foundation/store/store';
import { toggleChangeProfilePicModal } from '../modals/changeProfilePicModal';
import { addUpdatePeopleData } from './addUpdatePeopleData';
import { uplaodProfilePicAsync } from './profilePhoto';

/**
 * Vitest moves `vi.mock` above the imports, so the array has to be created just as early for the
 * mock to use it.
 */
const toasts: unknown[][] = vi.hoisted(() => []);
vi.mock('../foundation/utils/showToast', () => ({ showToast: (...toast: unknown[]) => toasts.push(toast) }));

vi.mock('../server/transport/sendForm', () => import('../server/transport/testForms'));
const fetched = vi.fn<typeof fetch>();
const photo = () => store.getState().peopleData.peopleById.get(7)?.photo;
const NEW = 'https://acme.example/new.png';

beforeEach(() => {
  // Empties the array in place, because the mocked `showToast` keeps adding to this same array.
  toasts.length = 0;
  AppNav.Set('domain', 'acme.example');
  vi.stubGlobal('fetch', fetched);
  store.dispatch({ type: 'navigation/resetStates' });
  const conf = { docServerNamespace: 'docs' };
  // The slash in the session ID and the "&" in the name below would damage the upload address if
  // they were not escaped.
  store.dispatch(authSliceActions.setCredentials({ currentUserId: 7, sessionId: 'to/ken', conf }));
  store.dispatch(addUpdatePeopleData({ id: 7, name: 'Ann & Ben', photo: 'old.png' }));
  store.dispatch(toggleChangeProfilePicModal(true));
});

const upload = (response: Response | Error) => {
  // `fetch` rejects only if there is no response at all. An error status such as 503 still arrives
  // as a normal response.
  if (response instanceof Error) fetched.mockRejectedValueOnce(response);
  else fetched.mockResolvedValueOnce(response);
  return store.dispatch(uplaodProfilePicAsync(new File(['x'], 'me.jpeg')));
};

it('uploads a new profile photo and replaces the old one', async () => {
  await upload(Response.json({ IMG_URL: NEW }));
  const [address, { headers, body } = {}] = fetched.mock.lastCall ?? [];
  const { origin, pathname, searchParams } = new URL(String(address));
  expect(`${origin}${pathname}`).toBe('https://acme.example/docs/fileupload');
  // `searchParams` decodes the values. An unescaped "&" would have cut the name to "Ann " and
  // added another parameter.
  expect(Object.fromEntries(searchParams)).toEqual({
    morel_id: '7',
    user_name: 'Ann & Ben',
    _morel_session_id: 'to/ken',
    get_response: 'true',
    upload_type: 'UUP',
  });
  expect(headers).toEqual({ _morel_session_id: 'to/ken' });
  expect((body as FormData).get('file')).toMatchObject({ name: 'me.jpeg' });
  expect(toasts).toEqual([['profile_photo_changed_successfully', 'success']]);
  expect(photo()).toBe(NEW);
  // The dialog was opened before the test, so false shows that the upload closed it.
  expect(store.getState().modals.changeProfilePicModal.isOpenProfilePicModal).toBe(false);
});

// The last two columns are the expected toast, collected by `...toast`. A response without an
// address still counts as a success, while one with an error fails even if it contains an address.
it.each([
  ['an upload whose response contains no address', Response.json({}), 'profile_photo_changed_successfully', 'success'],
  ['an error with a message', Response.json({ error: true, errorMsg: 'Too large' }), 'Too large', 'error'],
  ['an error without a message', Response.json({ error: 1, IMG_URL: NEW }), 'something_went_wrong', 'error'],
  ['an error status', Response.json({ errorMsg: 'Closed' }, { status: 503 }), 'Closed', 'error'],
  ['a response that is not JSON', new Response('<html>'), 'something_went_wrong', 'error'],
  ['a lost connection', new Error('Failed to fetch'), 'something_went_wrong', 'error'],
])('after %s, shows a message and keeps the old photo', async (_name, response, ...toast) => {
  await upload(response);
  expect(toasts).toEqual([toast]);
  expect(photo()).toBe('old.png');
});

it('ignores the response to a photo upload if another user has signed in meanwhile', async () => {
  // Not awaited yet, so the other user signs in while the upload is still running.
  const uploading = upload(Response.json({ IMG_URL: NEW }));
  store.dispatch(authSliceActions.setCredentials({ currentUserId: 8, sessionId: 'other' }));
  await uploading;
  // `photo()` still reads person 7, whose photo must not change after the switch to user 8.
  expect([toasts, photo()]).toEqual([[], 'old.png']);
});
