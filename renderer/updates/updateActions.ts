import { platform } from '../foundation/platform/platform';
import type { AppThunk } from '../foundation/store/store';
import { onlineChangelogLoaded, onlineChangelogLoading, whatsNewOpened, whatsNewSeen } from './appUpdateSlice';
import { selectCurrentRelease, selectWhatsNew } from './updateSelectors';

const forward =
  <Values extends unknown[]>(tell: (...values: Values) => void) =>
  (...values: Values): AppThunk =>
  () =>
    tell(...values);

export const requestUpdateCheck = forward(platform.updates.check);
export const reportUpdateBusy = forward(platform.updates.setBusy);
export const reportUpdateRecording = forward(platform.updates.setRecording);
export const requestUpdateRestart = forward(platform.updates.restart);
export const requestUpdateDownload = forward(platform.updates.openDownload);
export const requestUpdateAllow = forward(platform.updates.allow);

const markWhatsNewSeen = (): AppThunk => (dispatch, getState) => {
  const version = selectCurrentRelease(getState())?.version;
  if (!version || version === selectWhatsNew(getState()).seenVersion) return;
  dispatch(whatsNewSeen(version));
  try {
    localStorage.setItem('whatsNewSeenVersion', version);
  } catch {
    // If `setItem` fails, the release notes of this version count as unread again after a restart.
  }
};

/**
 * Opens the dialog with the built-in release notes immediately. The online release notes appear as soon as they are
 * loaded.
 */
export const openWhatsNew =
  (focusVersion: string | null = null): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    dispatch(whatsNewOpened({ focusVersion }));
    dispatch(markWhatsNewSeen());
    if (selectWhatsNew(getState()).onlineStatus === 'loading') return;
    dispatch(onlineChangelogLoading());
    const document = await platform.updates.getChangelog();
    dispatch(onlineChangelogLoaded(document ? [...document.releases] : null));
    if (selectWhatsNew(getState()).open) dispatch(markWhatsNewSeen());
  };
