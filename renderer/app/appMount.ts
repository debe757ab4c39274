/*
 * Does the work at the start of the app that depends on what the last run left behind. `noteStart`
 * reads the version stored by that run and hands it to the steps for the update notice, the key
 * change and the start at login. It also applies the remembered branding, and stores the running
 * version for the next start.
 */
import { compareSemver } from '../../common/semver';
import { selectRememberedBranding } from '../bootstrap/bootstrapSelectors';
import { getAppVersion } from '../foundation/identity/appIdentity';
import { log } from '../foundation/log/log';
import { platform } from '../foundation/platform/platform';
import { AppNav } from '../foundation/session/AppNav';
import { updatedNoticeShown } from '../foundation/store/appUpdateSlice';
import type { AppThunk } from '../foundation/store/store';
import { type Branding, type ContentDesign, changeTheme } from '../foundation/theme/changeTheme';
import { createBrandingObj } from '../foundation/theme/createBrandingObj';
import { defaultTheme } from '../foundation/theme/defaultTheme';
import { themeApply } from '../foundation/theme/themeApply';
import { themeFromAnswer } from '../server/brandingService';
import { noteWindowsKeysChange } from '../updates/windowsKeysChange';

type StoredBranding = Branding & { appearance?: { branding_ui_hash?: Record<string, string> } | null };

/** An application that was updated since its last run says so. */
export const noteAppVersion =
  (stored: string | null, running: string): AppThunk =>
  (dispatch) => {
    // A first run has no stored version and therefore shows no notice.
    if (stored && compareSemver(running, stored) === 1) dispatch(updatedNoticeShown(running));
  };

/** An update must not lose the start at login; a first run offers it. */
export async function keepStartAtLogin(stored: string | null, running: string): Promise<void> {
  if (!stored) {
    platform.ipc.send('set-login-item-setting', { openAtLogin: true, firstRun: true });
    return;
  }
  // Any difference counts, so a step back to an older version goes through the same path.
  if (stored === running) return;
  try {
    // Reads the current setting and sends it back unchanged, so a user who turned it off keeps it
    // off. If reading fails, nothing is sent.
    const openAtLogin = (await platform.ipc.invoke('get-login-item-setting', 'openAtLogin')) === true;
    platform.ipc.send('set-login-item-setting', { openAtLogin });
  } catch (failure) {
    log.error('[App] get-login-item-setting', (failure as Error)?.message);
  }
}

/**
 * Gives null when the key is absent, its text is empty or the JSON can't be parsed, so a damaged
 * entry can't stop the start.
 */
function storedRecord<Value>(key: string): Value | null {
  const text = localStorage.getItem(key);
  try {
    return text ? JSON.parse(text) : null;
  } catch {
    log.warn(`[App] the stored ${key} is not valid; using the defaults`);
    return null;
  }
}

/** The tenant's look from the last run, before the server is asked. */
export const applyRememberedBranding = (): AppThunk => (_dispatch, getState) => {
  const branding = storedRecord<StoredBranding>('brandingData');
  const design = storedRecord<ContentDesign>('brandingContentDesignHash');
  const colours = branding?.appearance?.branding_ui_hash;
  // Without stored colours, the default theme is used, but a stored content design still applies.
  // With nothing stored, the theme is left alone.
  if (colours) changeTheme(createBrandingObj(colours), branding, design);
  else if (branding || design) changeTheme(defaultTheme, defaultTheme, design);
  const remembered = selectRememberedBranding(getState());
  if (remembered) themeApply(themeFromAnswer(remembered));
};

export const noteStart = (): AppThunk => (dispatch) => {
  // Must be read before the last line of this function overwrites it; otherwise each start would
  // look like one without an update.
  const stored = AppNav.Get().KM_Version;
  const running = getAppVersion();
  dispatch(noteAppVersion(stored, running));
  dispatch(noteWindowsKeysChange(stored));
  // Not awaited, so the start doesn't wait for the host. It has its own copy of both versions, so
  // storing the new one meanwhile doesn't affect it.
  void keepStartAtLogin(stored, running);
  dispatch(applyRememberedBranding());
  AppNav.Set('KM_Version', running);
};
