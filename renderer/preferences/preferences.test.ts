// @vitest-environment jsdom
import { beforeEach, expect, it } from 'vitest';
import { defaultShortcutBindings } from '../../common/shortcutDefinitions';
import { getLocalPref, localPrefDefaults, setLocalPref } from './localPref';
import { resolveNotificationSound } from './notificationSounds';
import { resolveShortcutBindings, saveShortcutOverrides } from './shortcutOverrides';

beforeEach(() => localStorage.clear());

it('changing a setting keeps the other settings', () => {
  // Broken text must read as the defaults, and the next change replaces it.
  localStorage.setItem('localPref', '{broken');
  expect(getLocalPref()).toEqual(localPrefDefaults);
  setLocalPref({ shortcuts: { 'clips.captureVideo': '' } });
  setLocalPref({ hideMutedChats: true });
  expect(getLocalPref()).toEqual({
    ...localPrefDefaults,
    hideMutedChats: true,
    shortcuts: { 'clips.captureVideo': '' },
  });
});

// Case is ignored, the siren isn't available for chats, and 'none' is a real choice, not a missing
// value.
it.each([
  ['important', 'SIREN', 'siren'],
  ['chat', 'siren', 'blink-blink'],
  ['feed', 'Bell2', 'bell2'],
  ['important', undefined, 'siren'],
  ['chat', 'none', 'none'],
] as const)('for a notification of the kind "%s" with the configured sound "%s", plays "%s"', (kind, name, sound) => {
  expect(resolveNotificationSound(kind, name)).toBe(sound);
});

it('disables a default shortcut if the user has chosen its keys for another action, and restores it when the keys are free again', () => {
  const defaults = defaultShortcutBindings();
  const keys = defaults['clips.captureRegion'] as string;
  // Gives the video shortcut the keys of the region shortcut. The entry `unknown` isn't a shortcut
  // ID and must be dropped.
  const bindings = resolveShortcutBindings({ shortcuts: { 'clips.captureVideo': keys, unknown: 'F5' } });
  expect([bindings['clips.captureVideo'], bindings['clips.captureRegion'], bindings.unknown]).toEqual([
    keys,
    '',
    undefined,
  ]);
  // The empty region shortcut is not stored, because it was disabled only by the conflict.
  saveShortcutOverrides(bindings);
  expect(getLocalPref().shortcuts).toEqual({ 'clips.captureVideo': keys });
  // The second argument marks the video shortcut as cleared by the user, so its empty value is
  // stored. That frees the keys, and the region shortcut gets its default back.
  saveShortcutOverrides({ ...defaults, 'clips.captureVideo': '' }, 'clips.captureVideo');
  expect(resolveShortcutBindings(getLocalPref())).toEqual({ ...defaults, 'clips.captureVideo': '' });
  // Values equal to the defaults are not stored.
  saveShortcutOverrides(defaults);
  expect(getLocalPref().shortcuts).toEqual({});
});
