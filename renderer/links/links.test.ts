// @vitest-environment jsdom
import { expect, it, onTestFinished, vi } from 'vitest';
import { platform } from '../foundation/platform/platform';
import { AppNav } from '../foundation/session/AppNav';
import { transactions } from '../server/transactions';
import { parseChatLink, parseDriveLink, parseNotepadMeetingLink } from './inAppLinks';
import { openLink, openTenantWebPage } from './openLink';

/**
 * Checks how links are parsed and where they are opened. The parsers are called directly with
 * paths on the company's domain and on a foreign one. The other tests replace the call that opens
 * the browser and the server request for a token, then compare the addresses that would be opened.
 * Two of them use fake timers, because the result depends on how much time passes.
 */
const domain = 'acme.example.com';

// The second row has two message IDs, and the parameter wins over the hash, so the result is 3 and
// not 9. Room 0 is rejected because IDs start at 1, and an invalid `parent_id` makes the whole
// Drive link null.
it.each([
  [parseChatLink, '/apps/chat/rooms/7/#message-9', { roomId: 7, messageId: 9 }],
  [parseChatLink, '/m/apps/chat/7?message=3&thread=2#message-9', { roomId: 7, messageId: 3, threadRootId: 2 }],
  [parseChatLink, '/apps/chat/rooms/0', null],
  [parseChatLink, '/apps/chat/rooms/7/x', null],
  [parseDriveLink, '/m/apps/drive/drives/3/items/4?parent_id=5', { driveId: '3', itemId: '4', parentId: '5' }],
  [parseDriveLink, '/apps/drive/drives/3/items?parent_id=x', null],
  [parseNotepadMeetingLink, '/apps/ai-notepad/meetings/12/', 12],
])('finds the ID of the chat, Drive file or note in a link to the company’s website', (parse, path, expected) => {
  expect(parse(`https://${domain}${path}`, domain)).toEqual(expected);
  expect(parse(`https://elsewhere.example.org${path}`, domain)).toBeNull();
});

it('opens a link in the browser if the app can’t open it, and signs the user in only on the company’s website', async () => {
  AppNav.Set('domain', domain);
  const opened = vi.spyOn(platform.shell, 'openExternal').mockResolvedValue();
  vi.spyOn(transactions, 'postRequest').mockResolvedValue({ webview_token: 'once' });
  // The stub reports the chat link as handled, so the browser must stay closed for it.
  const context = { domain, sessionId: 'T', routeChatLink: vi.fn(async () => true) };
  await openLink(`${domain}/apps/chat/rooms/7`, context);
  await openLink(`https://${domain}/apps/calendar/events/4`, context);
  expect(opened).not.toHaveBeenCalled();
  await openLink(`${domain}/news`, context);
  await openLink('https://elsewhere.example.org/', context);
  // The browser calls may come after `openLink` has finished, so the test waits for both. They are
  // sorted below because their order doesn't matter.
  await vi.waitFor(() => expect(opened).toHaveBeenCalledTimes(2));
  expect(opened.mock.calls.flat().toSorted()).toEqual([
    `https://${domain}/m/login/native?token=once&return_to=%2Fnews`,
    'https://elsewhere.example.org/',
  ]);
  // A path with two leading slashes would be read as an address with its own host, and a blank
  // domain gives no website to open. Both must return false.
  expect([openTenantWebPage('//evil.example', domain, 'T'), openTenantWebPage('/inbox', ' ', 'T')]).toEqual([
    false,
    false,
  ]);
});

it('opens an online meeting only once if the user clicks again before the browser appears, but again later', async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const opened = vi.spyOn(platform.shell, 'openExternal').mockClear().mockResolvedValue();
  const join = () => openLink('https://meet.example.org/abc', { domain, sessionId: 'T' });
  // The clicks come at 0, 800 and 3800 ms. The second is ignored as a repeat, and the third opens
  // the meeting again.
  await join();
  await vi.advanceTimersByTimeAsync(800);
  await join();
  expect(opened).toHaveBeenCalledOnce();
  await vi.advanceTimersByTimeAsync(3000);
  await join();
  await vi.advanceTimersByTimeAsync(0);
  expect(opened).toHaveBeenCalledTimes(2);
});

it('opens the company’s website without signing the user in if the server takes too long to respond', async () => {
  vi.useFakeTimers();
  AppNav.Set('domain', domain);
  const opened = vi.spyOn(platform.shell, 'openExternal').mockClear().mockResolvedValue();
  // This promise never settles, so only the time limit can let the page open, and then without a
  // token in its address.
  vi.spyOn(transactions, 'postRequest').mockReturnValue(new Promise(() => {}));
  openTenantWebPage('/slow', domain, 'T');
  await vi.advanceTimersByTimeAsync(5000);
  vi.useRealTimers();
  expect(opened.mock.calls).toEqual([[`https://${domain}/slow`]]);
});
