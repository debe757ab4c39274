import type { EventEmitter } from 'node:events';
import { beforeEach, describe, expect, it, vi } from 'vitest';

const system = vi.hoisted(() => ({ shown: [] as Array<EventEmitter & { options: Record<string, unknown> }> }));
vi.mock('electron', async () => {
  const { EventEmitter: Emitter } = await import('node:events');
  class Notification extends Emitter {
    static isSupported = () => true;
    constructor(readonly options: Record<string, unknown>) {
      super();
    }
    show() {
      system.shown.push(this as never);
    }
    close = vi.fn();
  }
  const image = (kind: string) => ({ kind });
  return {
    app: { getPath: () => '/tmp', dock: undefined },
    ipcMain: { on: () => {} },
    Notification,
    nativeImage: { createFromDataURL: () => image('decoded'), createEmpty: () => image('empty') },
  };
});

import { showNotice } from '../screencapture/showNotice';
import { setSignedInUser } from '../signedInUserKey';
import { hostState } from '../startup/hostState';
import { installNotificationHandlers } from './installNotificationHandlers';
import { closeNotifications, holdNotification, liveNotifications } from './liveNotifications';
import { showChatNotification } from './showChatNotification';
import { showMeetingPrompt } from './showMeetingPrompt';

const sent: unknown[][] = [];
const main = {
  isDestroyed: () => false,
  isMinimized: () => true,
  show: vi.fn(),
  restore: vi.fn(),
  focus: vi.fn(),
  webContents: { send: (...values: unknown[]) => sent.push(values) },
};
const last = () => system.shown.at(-1) as EventEmitter & { options: Record<string, unknown> };

beforeEach(() => {
  closeNotifications();
  sent.length = 0;
  system.shown.length = 0;
  vi.clearAllMocks();
  hostState.mainWindow = main as never;
});

it('when the list of the latest notifications becomes longer than 21, the five oldest ones are removed from it', () => {
  for (let number = 0; number < 22; number++) holdNotification({ number, close() {} } as never);
  expect(liveNotifications).toHaveLength(17);
  expect(liveNotifications[0]).toMatchObject({ number: 5 });
});

it('all notifications are closed when the user signs out', () => {
  installNotificationHandlers();
  setSignedInUser('acme|7');
  const count = 60;
  for (let number = 0; number < count; number += 1) {
    showChatNotification({ title: 'Ann', body: `Only for you: ${number}`, hasReply: true });
  }
  showNotice({ title: 'Screenshot saved', body: 'plans.png', onClick() {} });
  const shown = system.shown as unknown as { close: () => void }[];
  setSignedInUser(null);
  expect([shown.length, liveNotifications.length]).toEqual([count + 1, 0]);
  for (const { close } of shown) expect(close).toHaveBeenCalledTimes(1);
});

it('when the user replies in a notification or marks it as read, the page receives the data of the notification', () => {
  const request = {
    title: 'Ann',
    icon: 'data:image/png;base64,',
    teamId: '7',
    actions: [{ type: 'button' as const, text: 'Read', id: 'mark-as-read' }],
  };
  showChatNotification(request);
  expect(last().options.icon).toEqual({ kind: 'decoded' });
  last().emit('reply', {}, '   ');
  last().emit('reply', {}, ' ok ');
  last().emit('action', {}, 1);
  last().emit('action', {}, 0);
  const record = { ...request, icon: {} };
  expect(sent).toEqual([
    ['reply-mac-notification', { ...record, msg: ' ok ' }],
    ['mark-as-read-mac-notification', record],
  ]);
});

describe('a meeting prompt', () => {
  const prompt = { eventId: 'e', joinUrl: 'HTTPS://meet.example/1', closeAfterMs: 'never' };

  it('the notification about a meeting appears only on macOS, and its button joins the meeting', () => {
    showMeetingPrompt(prompt, 'linux');
    showMeetingPrompt({ ...prompt, joinUrl: 'file:///etc/passwd' }, 'darwin');
    showMeetingPrompt({ ...prompt, eventId: '' }, 'darwin');
    expect(system.shown).toHaveLength(0);
    showMeetingPrompt(prompt, 'darwin');
    last().emit('action', {}, 0);
    expect(sent).toEqual([['meeting-prompt:join', { eventId: 'e', url: prompt.joinUrl }]]);
  });
});
