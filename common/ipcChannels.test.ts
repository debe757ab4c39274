import { expect, test } from 'vitest';
import { CAPTURE_CHANNELS } from './captureChannels';
import { ALLOWED_CHANNELS } from './ipcChannels';

test("the list of channels can't be changed", () => {
  expect(() => (ALLOWED_CHANNELS as string[]).push('file:read')).toThrow(TypeError);
});

test('the main page may use all but six capture channels through the general `ipc`', () => {
  const unlisted = Object.values(CAPTURE_CHANNELS).filter((name) => !ALLOWED_CHANNELS.includes(name));
  expect(unlisted).toEqual([
    'editor:trim-video-to-default-path',
    'editor:save-video-thumbnail',
    'editor:sync-clipboard',
    'editor:clipboard-synced',
    'recorder:toast-update',
    'recorder:toast-click',
  ]);
});
