import { mkdtempSync } from 'node:fs';
import { connect } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { PassThrough } from 'node:stream';
import { setImmediate } from 'node:timers/promises';
import { beforeEach, describe, expect, it, vi } from 'vitest';

const shown = vi.hoisted(() => [] as Array<{ title: string; body: string; click: () => void }>);
vi.mock('electron', () => {
  class Notification {
    static isSupported = () => true;
    click = () => {};
    constructor(private readonly options: { title: string; body: string }) {}
    on = (_event: string, click: () => void) => (this.click = click);
    show = () => void shown.push({ ...this.options, click: this.click });
  }
  return { app: { getPath: () => '/tmp' }, ipcMain: {}, Notification };
});
const showMainWindow = vi.hoisted(() => vi.fn());
vi.mock('../mainWindow/showMainWindow', () => ({ showMainWindow }));

import { setSignedInUser } from '../signedInUserKey';
import { holdPageEvents, hostState, releasePageEvents } from '../startup/hostState';
import { notificationExeTimerStart } from './companionWatch';
import { handleNotificationPipeMessage } from './handleNotificationPipeMessage';
import { rememberToast } from './recentToasts';
import { sendMessagetoNotificationApp } from './sendMessagetoNotificationApp';
import { showSystemToast } from './showSystemToast';
import { createPipeServer, readMessages } from './startPipeServer';

const sent: unknown[][] = [];
const report = (message: object) => handleNotificationPipeMessage(JSON.stringify(message));

beforeEach(() => {
  sent.length = 0;
  const webContents = { send: (...values: unknown[]) => sent.push(values.slice(1)) };
  hostState.mainWindow = { isDestroyed: () => false, webContents } as never;
});

describe('a message from the program that shows toasts on Windows', () => {
  it('a click on a toast opens its chat, even if the message about the click contains little more than the ID of the chat', () => {
    rememberToast(JSON.stringify({ ID: 77, ISGROUP: true, CONVERSATIONID: '77', CREATEDAT: 'T' }));
    report({ TYPE: 'OPENCHAT', ID: 77, ISGROUP: 'True' });
    expect(sent).toEqual([
      ['OPENCHAT', { id: 77, isGroup: 'True', teamId: '77', createdAt: 'T', openServerMessageId: null }],
    ]);
    expect(showMainWindow).toHaveBeenCalledWith('notification-exe:open-chat');
  });

  it('if the program that shows toasts is not running, a system notification appears instead, and a click on it opens the chat', async () => {
    vi.spyOn(process, 'platform', 'get').mockReturnValue('win32');
    const toast = {
      ID: 3,
      ISGROUP: true,
      CONVERSATIONID: '3',
      CREATEDAT: 'T',
      TITLE: 'Lena',
      NOTIFICATIONTEXT: 'Hello',
    };
    const text = JSON.stringify({ ...toast, GROUPNAME: 'In Sales' });
    sendMessagetoNotificationApp(text, () => showSystemToast(text));
    await vi.waitFor(() => expect(shown).toMatchObject([{ title: 'Lena', body: 'In Sales\nHello' }]));
    vi.restoreAllMocks();
    shown[0]?.click();
    expect(sent).toMatchObject([['OPENCHAT', { id: 3, isGroup: true, teamId: '3', createdAt: 'T' }]]);
  });

  it('"Mark as read" marks the chat as read, unless the toast was a reminder', () => {
    rememberToast(
      JSON.stringify({ ID: 5, ISGROUP: false, CONVERSATIONID: '9', CREATEDAT: '', OPENSERVERMESSAGEID: 555 }),
    );
    report({ TYPE: 'MAR', ID: 5, ISGROUP: 'False' });
    expect(sent).toEqual([]);
    report({ TYPE: 'MAR', ID: 5, ISGROUP: 'False', CREATEDAT: 'T' });
    expect(sent).toMatchObject([['MARK-AS-READ', { id: 5, createdAt: 'T' }]]);
  });

  it('a reply is ignored if the toast was shown to another user', () => {
    const toast = { ID: 8, ISGROUP: false };
    const reply = () => report({ ...toast, TYPE: 'REPLY', MESSAGE: 'hi' });
    setSignedInUser('acme 1');
    rememberToast(JSON.stringify({ ...toast, CONVERSATIONID: '8' }));
    setSignedInUser(null);
    reply();
    expect(sent).toHaveLength(1);
    setSignedInUser('acme 2');
    reply();
    expect(sent).toHaveLength(1);
    setSignedInUser('acme 1');
    reply();
    expect(sent).toHaveLength(2);
  });

  it('a reply that the user writes in a toast is not lost if the main page is still loading', () => {
    holdPageEvents();
    report({ TYPE: 'REPLY', ID: 1, MESSAGE: 'hi' });
    expect(sent).toEqual([]);
    releasePageEvents();
    expect(sent).toMatchObject([['REPLY', { msg: 'hi' }]]);
  });

  it('the user’s reply reaches the page even if the data about the original message is invalid', () => {
    report({ TYPE: 'REPLY', ID: 1, MESSAGE: 'hi', METADATA: '{broken' });
    report({ TYPE: 'REPLY', ID: 1, MESSAGE: 'hi', METADATA: '{"replyMessage":"q"}' });
    report({ TYPE: 'toString' });
    handleNotificationPipeMessage('no json');
    expect(sent.map(([kind, record]) => [kind, (record as Record<string, unknown>).replyMessage])).toEqual([
      ['REPLY', undefined],
      ['REPLY', 'q'],
    ]);
  });
});

it('messages that arrive in pieces are put together, even if a character is split', async () => {
  const received: string[] = [];
  const connection = new PassThrough();
  readMessages(connection, (text) => received.push(text));
  const reply = JSON.stringify({ TYPE: 'REPLY', MESSAGE: 'schön 👍' });
  const bytes = Buffer.from(reply);
  const pieces = [
    'noise ',
    '{"TYPE":"PING"}{"TYPE":"MAR","ID":"}"}',
    bytes.subarray(0, 32),
    bytes.subarray(32, 40),
    bytes.subarray(40),
  ];
  for (const piece of pieces) {
    connection.write(piece);
    await setImmediate();
  }
  expect(received).toEqual(['{"TYPE":"PING"}', '{"TYPE":"MAR","ID":"}"}', reply]);
});

it('the pipe for messages still works after a second request to open it', async () => {
  const path = join(mkdtempSync(join(tmpdir(), 'pipe-')), 'own');
  const received: string[] = [];
  const serve = createPipeServer((text) => received.push(text));
  serve(path);
  connect(path).end('{"TYPE":"PING"}');
  await vi.waitFor(() => expect(received).toHaveLength(1));
  serve(path);
  connect(path).end('{"TYPE":"PING"}');
  await vi.waitFor(() => expect(received).toHaveLength(2));
});

it('the program that shows toasts is restarted when it has sent no ping for 30 seconds', () => {
  vi.useFakeTimers();
  const restart = vi.fn();
  notificationExeTimerStart(restart);
  vi.advanceTimersByTime(20_000);
  // A ping has no ID, like this toast of an earlier user. The ping must not be ignored as a message about the toast.
  setSignedInUser('acme 1');
  rememberToast(JSON.stringify({ ID: '', ISGROUP: false, CONVERSATIONID: '' }));
  setSignedInUser('acme 2');
  report({ TYPE: 'PING', NOTIFICATIONSERVERNAME: 'x' });
  vi.advanceTimersByTime(29_000);
  expect(restart).not.toHaveBeenCalled();
  vi.advanceTimersByTime(31_000);
  expect(restart).toHaveBeenCalledTimes(2);
  vi.useRealTimers();
});
