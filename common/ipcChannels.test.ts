import { expect, test } from 'vitest';
import { CAPTURE_CHANNELS } from './captureChannels';
import { ALLOWED_CHANNELS } from './ipcChannels';

test('lets no channel be added', () => {
  expect(() => (ALLOWED_CHANNELS as string[]).push('file:read')).toThrow(TypeError);
});

test('leaves out the capture channels that belong to side windows', () => {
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
