import { expect, test } from 'vitest';
import { CAPTURE_CHANNELS } from './captureChannels';
import { ALLOWED_CHANNELS } from './ipcChannels';

test('holds every channel once and lets none be added', () => {
  const families = ALLOWED_CHANNELS.filter((name) => name.includes(':')).map((name) => name.split(':')[0]);
  expect(new Set(ALLOWED_CHANNELS).size).toBe(298);
  expect([families.length, new Set(families).size]).toEqual([222, 30]);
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
