import { useEffect } from 'react';
import { shallowEqual, useDispatch, useSelector } from 'react-redux';
import {
  type DriveSession,
  type DriveSnapshot,
  MAX_DRIVE_BYTES,
  type TransferRow,
} from '../../../common/driveHostRecords';
import { currentDomain } from '../../foundation/addresses';
import { urlScheme } from '../../foundation/identity/appIdentity';
import { isDesktopBuild } from '../../foundation/identity/buildKind';
import { log } from '../../foundation/log/log';
import { AppNav } from '../../foundation/session/AppNav';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import { sleep } from '../../foundation/utils/timing';
import { loadDriveLocationAsync } from '../browsing/loadDriveLocationAsync';
import { watchDriveUploads } from '../duplicates/uploadCopies';
import { getDriveConfig } from '../service/driveService';
import { driveActions } from '../state/driveSlice';
import type { DriveConfig, DriveState } from '../state/driveState';
import { showFailedUploads, showLostUploads } from '../transfers/unfinishedUploads';
import { driveNative } from './driveNative';

const TAG = '[Drive/native]';
const MEGABYTE = 1024 * 1024;

const toSession = (
  { settings, capabilities }: DriveConfig,
  person: Pick<DriveSession, 'origin' | 'accountId' | 'sessionId'>,
): DriveSession => ({
  ...person,
  // The host rejects a session whose upload limit is above `MAX_DRIVE_BYTES`. No file could then be uploaded.
  maxBytes: Math.min(settings.max_upload_mb * MEGABYTE, MAX_DRIVE_BYTES),
  canWrite: capabilities.write,
  canEdit: capabilities.edit && AppNav.Get().useDriveEdit,
});

/**
 * Milliseconds between two reloads of the listing. A reload interrupts the loading of further pages, which would never
 * end without this pause.
 */
const LIST_PAUSE_MS = 1000;

/** Returns a function that runs `work`. Any number of calls during a run cause only one more run. */
function oneAfterTheOther(work: () => Promise<unknown>): () => Promise<void> {
  let isRunning = false;
  let isWanted = false;
  return async () => {
    isWanted = true;
    if (isRunning) return;
    isRunning = true;
    while (isWanted) {
      isWanted = false;
      await work();
      await sleep(LIST_PAUSE_MS);
    }
    isRunning = false;
  };
}

function withChanges(transfers: TransferRow[], changed: TransferRow[]): TransferRow[] {
  const byId = new Map(transfers.map((row) => [row.id, row]));
  for (const row of changed) byId.set(row.id, row);
  return [...byId.values()];
}

/** True when an upload has just finished and its file may be missing in the current listing. */
function hasArrivedIn({ location, transfers }: DriveState, reported: TransferRow[]): boolean {
  const isHere = ({ driveId }: TransferRow) =>
    location.kind === 'recent' || (location.kind === 'folder' && location.driveId === driveId);
  const complete = reported.filter((row) => row.status === 'complete' && isHere(row));
  if (complete.length === 0) return false;
  const known = new Set(transfers.filter(({ status }) => status === 'complete').map(({ id }) => id));
  return complete.some(({ id }) => !known.has(id));
}

/** True when the user can't use the drive. Still false while the drive's settings are loading. */
const isOff = ({ gate, config }: DriveState) => gate === 'denied' || config?.enabled === false;

/** Tells the host which user is signed in, and updates the list of uploads when the host reports a change. */
export function useDriveBinding(): void {
  const dispatch = useDispatch<AppDispatch>();
  const bound = useSelector(
    ({ auth, drive }: RootState) => ({
      token: auth.sessionId,
      userId: auth.currentUserId,
      config: drive.config,
      account: drive.account,
      isClosed: isOff(drive),
    }),
    shallowEqual,
  );

  useEffect(() => {
    if (!isDesktopBuild) return undefined;
    const { token, userId, config, account, isClosed } = bound;
    if (!token || !userId || isClosed) {
      driveNative.signout(false).catch(() => {});
      return undefined;
    }
    // While the drive's settings are loading, the host stays signed in. It may still be uploading files that were
    // chosen before the page was reloaded.
    if (!config) return undefined;

    const { origin } = new URL(`${urlScheme}://${currentDomain()}`);
    const accountId = String(userId);
    let hasEnded = false;
    /**
     * True when the host has returned its full state. Earlier reports are ignored, because they only contain changes.
     */
    let isBound = false;
    const isOwn = (snapshot: DriveSnapshot) =>
      !hasEnded && snapshot.accountId === accountId && snapshot.origin === origin;
    // While a large folder is being uploaded, the host sends a report for every few files. The listing must not be
    // reloaded for each report.
    const listAnew = oneAfterTheOther(() => dispatch(loadDriveLocationAsync()));
    const show = (snapshot: DriveSnapshot) => {
      const isListOld = dispatch((_dispatch, getState) => hasArrivedIn(getState().drive, snapshot.transfers));
      dispatch(showFailedUploads(snapshot.transfers));
      dispatch(driveActions.nativeChanged(snapshot));
      dispatch(watchDriveUploads(snapshot.transfers));
      if (isListOld) void listAnew();
    };

    const renewSession = async () => {
      try {
        // If the session has expired, this request renews it. This effect then runs again, and sends the new token to
        // the host.
        const renewed = await dispatch((_dispatch, getState) => getDriveConfig(getState().auth.sessionId));
        if (!hasEnded) dispatch(driveActions.configLoaded({ account, config: renewed }));
      } catch {
        log.warn(TAG, 'Session refresh is waiting for connectivity');
      }
    };
    const stopAuth = driveNative.onAuthNeeded(() => void renewSession());
    const stopSnapshots = driveNative.onSnapshot((report) => {
      if (!isBound || !isOwn(report)) return;
      const transfers = dispatch((_dispatch, getState) => withChanges(getState().drive.transfers, report.transfers));
      show({ ...report, transfers });
    });
    driveNative.session(toSession(config, { origin, accountId, sessionId: token })).then(
      (snapshot) => {
        isBound = true;
        if (snapshot && isOwn(snapshot)) show(snapshot);
        if (!hasEnded) dispatch(showLostUploads());
      },
      () => log.warn(TAG, 'Native file operations are unavailable'),
    );
    return () => {
      hasEnded = true;
      stopAuth();
      stopSnapshots();
    };
  }, [dispatch, bound]);
}
