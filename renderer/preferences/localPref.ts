/*
 * Reads and writes the settings of this computer as one JSON object in localStorage. Reading lays
 * the stored values over the defaults, so a setting that was never stored has its default. Writing
 * reads first and stores the merged whole, which keeps the other settings.
 */
import { isDesktopBuild } from '../foundation/identity/appIdentity';
import { log } from '../foundation/log/log';
import { platform } from '../foundation/platform/platform';
import { homeSubfolder } from './homeSubfolder';

const STORED = 'localPref';

/** Settings of this computer. They are the same for all users. */
export const localPrefDefaults = {
  isOpenAtLogin: false,
  doNotDisturb: false,
  downloadFolder: isDesktopBuild ? homeSubfolder(platform.env.isWindows ? 'Desktop' : 'Downloads') : '',
  clearOpenChat: false,
  notifyOnNewChatNew: true,
  notifyPresenceNew: false,
  logEveryThing: false,
  hideMutedChats: false,
  isAutoSwitchConvs: false,
  isShowNotifOnFeedNew: true,
  autoCloseToaster: true,
  flashIconChatMessage: true,
  flashIconNewsFeed: false,
  playChatNotifSound: true,
  chatNotifSound: 'blink-blink',
  feedNotifSound: 'ting',
  impNotifSound: 'siren',
  deliverNotifVia: 'built-in' as 'built-in' | 'action center',
  celebrationEffects: true,
  shortcuts: {} as Record<string, string>,
};

export type LocalPref = typeof localPrefDefaults & { windowsKeysChangeAnswered?: boolean };

export function getLocalPref(): LocalPref {
  try {
    // The merge is shallow: stored `shortcuts` replace the default object as a whole.
    return { ...localPrefDefaults, ...JSON.parse(localStorage.getItem(STORED) ?? '{}') };
  } catch (error) {
    log.error('[getLocalPref]', (error as Error).stack);
    // Returns a copy, so that setting a field on the result doesn't change the defaults.
    return { ...localPrefDefaults };
  }
}

export function setLocalPref(changes: Partial<LocalPref>): void {
  localStorage.setItem(STORED, JSON.stringify({ ...getLocalPref(), ...changes }));
}
