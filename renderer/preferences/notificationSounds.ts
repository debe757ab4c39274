/*
 * Maps a configured sound name to one of the known notification sounds. Chat and feed share a
 * list, and important notifications can also use the siren.
 */
import { translatedChoice } from '../foundation/utils/choices';
import { localPrefDefaults } from './localPref';

const names = ['blink-blink', 'blub-blub', 'bell', 'bell2', 'knock-knock', 'tak-tak', 'tidding', 'ting'];
const titled = (value: string) => ({ value, title: value.charAt(0).toUpperCase() + value.slice(1) });

const chatNotificationSounds = [translatedChoice('none', 'none_word'), ...names.map(titled)];
const importantNotificationSounds = [...chatNotificationSounds, titled('siren')];

const defaults = {
  chat: localPrefDefaults.chatNotifSound,
  feed: localPrefDefaults.feedNotifSound,
  important: localPrefDefaults.impNotifSound,
};

/** Returns the configured notification sound, or the default if that sound is unknown. */
export function resolveNotificationSound(kind: keyof typeof defaults, name: string | null | undefined): string {
  const sounds = kind === 'important' ? importantNotificationSounds : chatNotificationSounds;
  // The known values are in lower case, so 'SIREN' matches 'siren'. A missing name matches nothing
  // and gives the default.
  const wanted = name?.toLowerCase();
  return sounds.find(({ value }) => value === wanted)?.value ?? defaults[kind];
}
