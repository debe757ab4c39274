import type { IpcHandler } from '../../../common/bridgeApi';
import { setDomainUrlAsync } from '../../auth/actions/setDomainUrlAsync';
import { trySSOLogin } from '../../auth/actions/signIn';
import { logout, signOutAsync } from '../../auth/actions/signOut';
import { twofaSuccess } from '../../auth/actions/twofaSuccess';
import { carriesToken, type HandedOverSession } from '../../auth/session/oneTimeToken';
import { selectIsTwoFactorPending } from '../../auth/twoFactorStep';
import { openAddress } from '../../conversation/links/useOpenUrl';
import { resolveCompanyDomain } from '../../discovery/discoveryThunks';
import { unfinishedUploadsText } from '../../drive/transfers/unfinishedUploads';
import { openConfirmDialog } from '../../foundation/dialogs/confirmDialogSlice';
import { noticeActions } from '../../foundation/dialogs/noticeActions';
import { handleOpenFromOutside } from '../../foundation/inputGuard/openedFromOutside';
import { undoInField } from '../../foundation/inputGuard/undoInField';
import { KV } from '../../foundation/KV';
import { log } from '../../foundation/log/log';
import { platform } from '../../foundation/platform/platform';
import { AppNav } from '../../foundation/session/AppNav';
import { store } from '../../foundation/store/store';
import { toMessageId } from '../../foundation/utils/chatIds';
import { showToast } from '../../foundation/utils/showToast';
import { downloadFromNewAddress } from '../../media/downloadAttachment';
import { fileDownloadProgress } from '../../media/fileDownloadsSlice';
import { focusRoomFromIpc } from '../../notifications/focusRoomFromIpc';
import { togglePreferenceModal } from '../../preferences/preferenceActions';
import { tarnisPusher } from '../../realtime/pusher/tarnisPusher';
import { recordPageCrash } from '../../reportIssue/diagnostics/pageCrashes';
import type { SavedCaptureNotice } from '../../screencapture/captureSavedToast';
import { runClipsShortcut } from '../../screencapture/requests/runClipsShortcut';
import { retryConnectivityNow } from '../retryConnectivityNow';
import { onScreenLock, onWindowBlur, onWindowFocus } from '../windowFocus';
import { macNotificationHandlers, onNotificationExeData } from './notificationEvents';

const { dispatch, getState } = store;
const AFTER_WAKE_MS = 2100;

/**
 * Uses the address of the company's server that was set in advance, by an administrator or by an installer made for
 * this company. Does nothing while a user is signed in.
 */
function takePrefilledDomain(domain: unknown): void {
  const address = typeof domain === 'string' ? domain.trim() : '';
  if (!address || getState().auth.isLoggedIn) return;
  AppNav.Set('domain', address);
  dispatch(setDomainUrlAsync(address));
  if (!getState().discovery.tenant) void dispatch(resolveCompanyDomain(address));
}

/**
 * Resolves when the sign-out has finished. A new sign-in must wait for this, because the sign-out resets the store at
 * its end and would delete the new session.
 */
const signOutFinished = (): Promise<void> =>
  new Promise((resolve) => {
    const stop = store.subscribe(() => {
      if (getState().auth.logoutInProgress) return;
      stop();
      resolve();
    });
  });

/**
 * Asks before signing in with the account of a link. Otherwise, an attacker could send a link that signs the user in to
 * the attacker's account.
 */
function takeHandedOverSession(session: Omit<HandedOverSession, 'domain'>): void {
  log.info('[registerAppIpcListeners] trySSOLogin received');
  const { domain, isLoggedIn, sessionId } = getState().auth;
  const account = String(session.userName || session.userID || '');
  if (!domain || !account || !carriesToken(session)) {
    log.info('[registerAppIpcListeners] the link signs nobody in');
    return;
  }
  const onSwitch = async () => {
    // Does nothing if the user has signed in or out while the confirmation dialog was open.
    if (getState().auth.isLoggedIn !== isLoggedIn) return;
    // Also ends a sign-in that is still waiting for its two-factor check. It already has a `sessionId`, but
    // `isLoggedIn` is still false.
    if (sessionId) {
      dispatch(logout());
      await signOutFinished();
    }
    void dispatch(trySSOLogin(session));
  };
  const losses = unfinishedUploadsText(getState());
  dispatch(openConfirmDialog({ kind: 'switchAccount', email: account, isLoggedIn, losses, onSwitch }));
}

/** Signs out when the two-factor check of a sign-in has failed or was cancelled. */
function giveUpSecondStep(words = ''): void {
  if (!selectIsTwoFactorPending(getState())) return;
  KV.showAlert = words;
  dispatch(logout());
}

function onSystemSleep(sleeps: unknown): void {
  log.info(sleeps ? '[App] SYSTEM SUSPENDED' : '[App] SYSTEM RESUMED');
  if (sleeps) return;
  const socketId = tarnisPusher.getSocketId();
  setTimeout(() => {
    log.info('[App] RETRY CONNECTION TRIGGERED');
    retryConnectivityNow();
    if (socketId && socketId === tarnisPusher.getSocketId()) tarnisPusher.reconnect();
  }, AFTER_WAKE_MS);
}

/**
 * Translation keys of the error messages for failed downloads, keyed by the HTTP status or by the host's error code.
 */
const downloadErrorKeys: Record<string, string | undefined> = {
  404: 'file_is_being_virus_scanned_please_try_again_later',
  'disk-full': 'media_download_disk_full',
};

interface FocusedRoom {
  roomId: string | null;
  chatId: string | null;
  createdAt: string | number | null;
  messageId: string | null;
}

const handlers: Record<string, IpcHandler> = {
  'edit:history': (step: unknown) => {
    if (step === 'undo' || step === 'redo') undoInField(step);
  },
  mainProcessError(title: string, message: string) {
    log.error('[mainProcessError] in renderer', title, message);
    dispatch(noticeActions.dialogue({ title, message }));
  },
  setPrefilledURL: takePrefilledDomain,
  trySSOLogin: takeHandedOverSession,
  notificationExeData: onNotificationExeData,
  forceLogout: () => void dispatch(signOutAsync()),
  openSettings() {
    if (getState().navigation.isOnline) dispatch(togglePreferenceModal(true));
  },
  twofaFailed(error: unknown) {
    log.error('[App]: Recieved Twofa Error:', error);
    giveUpSecondStep(String(error));
  },
  twofaSuccess() {
    log.info('[App]: Recieved Twofa Success');
    dispatch(twofaSuccess());
  },
  twofaClosed() {
    log.info('[App]: Recieved Twofa Closed');
    giveUpSecondStep();
  },
  ...macNotificationHandlers,
  'focus-room'({ roomId, chatId, createdAt, messageId }: FocusedRoom) {
    handleOpenFromOutside();
    const message = messageId ?? (roomId && createdAt ? toMessageId(roomId, createdAt) : null);
    dispatch(focusRoomFromIpc({ roomId, chatId, messageId: message }));
  },
  'app:open-link'(address: string) {
    handleOpenFromOutside();
    dispatch(openAddress(address));
  },
  downloadFileProgress: (id: string, percent: number, fileId?: string) =>
    dispatch(fileDownloadProgress({ id, fileId, percent })),
  downloadFileError(reason: unknown, name?: string) {
    if (name) return void dispatch(downloadFromNewAddress(name));
    // A large file takes minutes, so the user may be looking at another program when its download fails.
    showToast(downloadErrorKeys[String(reason)] ?? 'downloading_failed_please_try_again_later', 'error', {
      autoClose: false,
    });
  },
  'clips:hotkey'(request: { action?: unknown } | null) {
    if (typeof request?.action === 'string') dispatch(runClipsShortcut(request.action));
  },
  async 'dictation:hotkey'() {
    const { dictationHotkey } = await import('../../aiNotepad/capture/voiceNotes');
    dispatch(dictationHotkey());
  },
  async 'clips:capture-saved'(notice: SavedCaptureNotice) {
    const { captureSavedToast } = await import('../../screencapture/captureSavedToast');
    captureSavedToast(notice);
  },
  async 'recorder:upload-requested'(request: unknown) {
    const { handleUploadRequest } = await import('../../recorder/hostRequests');
    await dispatch(handleUploadRequest(request));
  },
  async 'recorder:send-to-chat-requested'(request: unknown) {
    const { handleSendRequest } = await import('../../recorder/hostRequests');
    await dispatch(handleSendRequest(request));
  },
  suspendsystem: onSystemSleep,
  screenlock: (isLocked: unknown) => onScreenLock(isLocked === true),
  renderProcessCrash: recordPageCrash,
  focus() {
    log.info('[Webcontents] App focus');
    onWindowFocus();
  },
  blur() {
    log.info('[Webcontents] App blur');
    onWindowBlur();
  },
};

/** Handles the host's messages. Returns functions that stop listening. */
export const registerAppIpcListeners = (): Array<() => void> =>
  Object.entries(handlers).map(([channel, handler]) => platform.ipc.on(channel, handler));
