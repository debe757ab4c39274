// @vitest-environment jsdom
import { beforeEach, describe, expect, it, vi } from 'vitest';
import type { BridgeApi } from '../../common/bridgeApi';
import { Conf } from './config/Conf';
import { getCapturedErrors, recordConsoleError, recordNetworkError } from './errorCapture';
import { parseApiError } from './errors/parseApiError';
import { KV } from './KV';
import { LateBoundNotReadyError, lateBound } from './lateBound';
import { log } from './log/log';
import { logFile } from './log/logFile';
import { obsfusJson } from './log/obsfusJson';
import { platform } from './platform/platform';
import { AppNav } from './session/AppNav';
import { setStaySignedIn, wipeSessionOnFirstRun } from './session/staySignedIn';
import { resetOnLogout } from './store/rootReducer';
import { joinPhrases, phraseSeparator } from './text/phrases';
import { translator } from './text/translator';

// `KV` and the translator are shared by all tests in this module. Without the reset, a cached
// configuration, a fake bridge or the Chinese language of the last test could leak into another
// test.
beforeEach(() => {
  localStorage.clear();
  sessionStorage.clear();
  KV.AppConf = undefined;
  KV.DomainConf = undefined;
  KV.api = undefined;
  translator.changeLanguage('en-US');
});

describe('stored settings and the stored session', () => {
  // "False" with a capital letter leaves the feature on. The domain is also converted to lower
  // case.
  it('turns a feature off only if its stored value is exactly "false"', () => {
    localStorage.setItem('useDrive', 'False');
    localStorage.setItem('useClips', 'false');
    localStorage.setItem('domain', 'ACME.example.com');
    expect(AppNav.Get()).toMatchObject({ useDrive: true, useClips: false, Domain: 'acme.example.com' });
  });

  // The second call of `wipeSessionOnFirstRun` stands for a reload. It returns false and leaves
  // the new session ID alone, although the user's choice hasn't changed.
  it('if the user does not want to stay signed in, ends the session when the app starts, but not when the page is reloaded', () => {
    AppNav.Set('SessionId', 'secret');
    setStaySignedIn(false);
    expect([wipeSessionOnFirstRun(), AppNav.Get().SessionId]).toEqual([true, '']);
    AppNav.Set('SessionId', 'again');
    expect([wipeSessionOnFirstRun(), AppNav.Get().SessionId]).toEqual([false, 'again']);
  });
});

describe('the tenant’s configuration', () => {
  it('restores the configuration after a restart', () => {
    new Conf({ configuration: { domain: { date_format: 'DD.MM.YYYY' } } }).Save();
    // Drops the copy in memory, so `Conf.Get` has to read what `Save` has stored.
    KV.DomainConf = undefined;
    expect(Conf.Get().DateFormat).toBe('DD.MM.YYYY');
  });

  it('replaces damaged parts of the stored configuration with the defaults', () => {
    // Text that isn't valid JSON must give a usable configuration instead of an exception.
    localStorage.setItem('conf', '{broken');
    expect(Conf.Get().MaxAttachmentSizeMb).toBe(25);
    // Clears the result of the first `Get`, so that the next one reads the storage again.
    KV.DomainConf = undefined;
    localStorage.setItem(
      'conf',
      JSON.stringify({ CommunityId: '42', Favicon: 'f', reactionsConfig: [{ key: 'like' }] }),
    );
    // Each field is repaired on its own: the string "42" becomes a number, the valid `Favicon`
    // stays, and the incomplete reaction list is replaced by the 21 default reactions.
    const conf = Conf.Get();
    expect([conf.CommunityId, conf.Favicon, conf.reactionsConfig.length]).toEqual([42, 'f', 21]);
  });

  it('keeps the defaults of fields such as `EnableGif` if the server does not send them', () => {
    // Covers three spellings of a flag: "Y", a real boolean and the string "false". The last one
    // would count as true in a plain truthiness check.
    const conf = new Conf({
      is_first_login: 'Y',
      configuration: { domain: { allow_file_uploads: false, enable_chat: 'false' } },
    });
    expect(conf).toMatchObject({
      MustChangePassword: true,
      AllowFileUploads: false,
      EnableChatModule: false,
      ChatLabel: 'Chat',
      EnableGif: true,
      ProfileLabelPlural: 'People',
      EnableReaction: true,
    });
  });
});

it('masks long texts of a payload for the log, and replaces lists with their length', () => {
  // The ID has 14 characters but must stay readable in the log, while the 11 characters of `name`
  // are masked. The short `ok` and the boolean also stay.
  const payload = {
    id: '12345678901234',
    name: 'long secret',
    ok: 'abc',
    list: [1, 2, 3],
    on: true,
    none: [],
    in: { t: 'x'.repeat(11) },
  };
  // Lists only their length, so three items give "[3]", but an empty list stays an empty list.
  // Nested objects are masked in the same way.
  expect(obsfusJson(payload)).toEqual({ ...payload, name: '******', list: '[3]', in: { t: '******' } });
});

it('masks the texts of messages in a list for the log', () => {
  const info = vi.fn();
  KV.logger = { info };
  log.logData('messages', [{ id: 5, body: 'My salary is 5000' }, 'My salary is 5000']);
  // The list is logged as an object with the indexes as keys. The number 5 stays, and both texts
  // are masked, whether they are a field or a direct item of the list.
  expect(info).toHaveBeenLastCalledWith('%c{"0":{"id":5,"body":"******"},"1":"******"}', expect.any(String));
});

// "trace" is the invalid level here: nothing may be sent for it.
it.each([
  ['debug', [['set-log-level', 'debug']]],
  ['trace', []],
])('sends the stored log level %s to the host if it is valid', async (level, sent) => {
  vi.spyOn(console, 'info').mockImplementation(() => {});
  const send = vi.fn();
  KV.api = { ipc: { send } } as unknown as BridgeApi;
  localStorage.setItem('KV_LOG_LEVEL', level);
  logFile?.init();
  // Lets pending microtasks run before the calls are checked.
  await Promise.resolve();
  expect(send.mock.calls).toEqual(sent);
});

it('a problem report contains the last ten errors, with shortened texts and without query strings', () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  // Twelve logged errors and the long one below make 13, so "no 0" to "no 2" drop out. This also
  // shows that `log.error` passes its values on to the recorder.
  for (let number = 0; number < 12; number++) log.error('failed', new Error(`no ${number}`));
  recordConsoleError(['x'.repeat(501)]);
  recordNetworkError('GET', 'https://h/p?request_token=secret#x', 404);
  const { consoleErrors, networkErrors } = getCapturedErrors();
  // Long messages are mapped to `true`, because a text of 501 characters is cut and then gets an
  // ellipsis, which still makes it longer than 500.
  expect(consoleErrors.map((entry) => entry.message.length > 500 || entry.message).slice(-3)).toEqual([
    'failed no 10',
    'failed no 11',
    true,
  ]);
  expect(consoleErrors).toHaveLength(10);
  expect(networkErrors[0]).toMatchObject({ url: 'https://h/p', status: 404 });
});

// The rows follow the order of the rules: a status serves as the type when there is no code, a
// message alone gives the generic type, the text "Duplicate request" overrides that, and `access`
// wins over `error`. In the last row `error` is a string and not an object, so the initial type
// "UE" stays.
it.each([
  [401, 'AUTHENTICATION_ERROR'],
  [{ error: { status: 422 } }, '422'],
  [{ error: { message: 'no' } }, 'NAVIGATION_GENERIC_ERROR'],
  [{ error: { message: 'Duplicate request' } }, 'DUPLICATE_REQ_ERROR'],
  [{ error: { error_code: 'D' }, access: { error_code: 'WP' } }, 'WP'],
  [{ error: 'plain' }, 'UE'],
])('for the failed request %j, returns the error type %s', (value, errorType) => {
  expect(parseApiError(value).errorType).toBe(errorType);
});

describe('requests to the host', () => {
  // `beforeEach` has removed the bridge. The named functions of `platform` hide this from their
  // callers, but a direct `ipc.invoke` has to reject with the channel's name.
  it('without a bridge to the host, `platform` returns empty results, but `ipc.invoke` rejects', async () => {
    expect(await platform.updates.getState()).toBeNull();
    expect(await platform.screencapture.listScreens()).toEqual([]);
    await expect(platform.ipc.invoke('updates:get-state')).rejects.toThrow(
      'ipc.invoke: not available: updates:get-state',
    );
  });

  it('sends requests to the host over the bridge, and ignores invalid values in the responses', async () => {
    // Answers every other channel with the string "true", which is not a boolean.
    const invoke = vi.fn(async (channel: string) =>
      channel === 'recorder:cloud-index-remove' ? { dropped: ['a', 3, 'b'] } : 'true',
    );
    KV.api = { ipc: { invoke } } as unknown as BridgeApi;
    // Only a real `true` counts as success, so the string gives false. The numeric ID is sent as a
    // string.
    expect(await platform.noteWindows.open(42)).toBe(false);
    expect(invoke).toHaveBeenCalledWith('note-window:open', { noteId: '42' });
    // The number 3 is dropped from the list, and the valid strings around it are kept.
    expect(await platform.recorderBridge.cloudIndexRemove(1)).toEqual(['a', 'b']);
  });
});

it('throws an error with the module’s name when a `lateBound` module is used before it is registered', () => {
  // Registering null puts the module back into the state before its registration.
  lateBound.setChatsActions(null);
  expect(() => lateBound.getChatsActions()).toThrow(LateBoundNotReadyError);
  expect(() => lateBound.getChatsActions()).toThrow("'ChatsActions'");
});

it('deletes all data of the user at a sign-out, except the reason for the sign-out', () => {
  // With no previous state, the reducer returns its initial state. It serves as the expected value
  // below, so the test needs no copy of the defaults.
  const before = resetOnLogout(undefined, { type: 'start' });
  // `appUpdate` belongs to the app and must survive the sign-out. `chats` belongs to the user, and
  // `auth` contains both a value to keep and one to delete.
  const signedIn = {
    ...before,
    appUpdate: { status: 1 },
    chats: { byId: { G1: {} } },
    auth: { sessionExpired: true, sessionId: 's' },
  };
  const after = resetOnLogout(signedIn as never, { type: 'navigation/resetStates' });
  expect(after.appUpdate).toEqual({ status: 1 });
  expect(after.chats).toEqual(before.chats);
  expect(after.auth).toMatchObject({ sessionExpired: true });
  // Checks only that the old session ID is gone, not which empty value replaces it.
  expect(after.auth.sessionId).not.toBe('s');
});

// Phrases are trimmed, and null and empty ones are skipped without leaving a double space.
it('joins phrases with a space, but leaves it out after Chinese characters', () => {
  expect(joinPhrases(' a ', null, '', 'b')).toBe('a b');
  translator.changeLanguage('zh-CN');
  // The language alone doesn't decide: even in Chinese, a phrase that ends in Latin letters is
  // followed by a space.
  expect([phraseSeparator('好'), phraseSeparator('OK ')]).toEqual(['', ' ']);
});
