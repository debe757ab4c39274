import { once } from 'node:events';
import { basename } from 'node:path';
import { BrowserWindow, dialog, screen, type WebContents } from 'electron';
import type { EditorPayload, ImageEditorRequest, VideoEditorRequest } from '../../../common/captureRecords';
import { guarded } from '../../guarded';
import { hostLog } from '../../hostLog';
import { hostTranslator } from '../../hostTranslator';
import { signedInUserKey } from '../../signedInUserKey';
import { hostState } from '../../startup/hostState';
import { addClipboardOwner, isOnClipboard } from '../captureClipboard';
import { captureBeganOnScreen } from '../focus/captureFocus';
import { frontmostIsSelf } from '../focus/frontmostApp';
import type { OnPlace } from '../saving/saveCaptures';
import { cloudRecordingIdFor } from '../uploads/recorderIndex';
import { isPreloaded } from '../windows/PreloadedWindows';
import { raiseWindow } from '../windows/raiseWindow';
import { createEditorWindow, SMALLEST } from './createEditorWindow';
import type { EditorSession } from './EditorSession';
import { type CloseQuestion, closeQuestion, willRefreshClipboard } from './editorClose';
import { imagePayload, videoPayload } from './editorPayloads';
import { returnFromEditors } from './returnFromEditors';
import { isStaged, stageRecording } from './stageRecording';
import { syncClipboard } from './syncClipboard';
import { type SavedEditor, UnsavedWork } from './UnsavedWork';

/** Pixels by which each new editor is shifted right and down from the previous one. */
const STEP = 28;

/** Opens an editor window for each capture, and makes sure that no unsaved content is lost when a window closes. */
export class EditorWindowManager {
  /** The sessions of the open editors, keyed by page ID, oldest window first. */
  private readonly sessions = new Map<number, EditorSession>();
  /** True when the main window must come back after the last editor has closed. */
  private restoreOwed = false;
  /**
   * Editors that are asking the user whether to discard their content. A second attempt to close such a window must not
   * ask again.
   */
  private readonly asked = new Set<EditorSession>();
  /** Pages of preloaded windows that wait for a capture to edit, keyed by page ID. */
  private readonly waitingPages = new Map<number, (payload: EditorPayload) => void>();
  /** Resolves when no editor of a signed-out user is closing and no save is running. Only then can editors reopen. */
  private putAway: Promise<unknown> = Promise.resolve();
  getMainWindow: () => BrowserWindow | null = () => null;

  liveSessions = (): EditorSession[] => [...this.sessions.values()].filter(({ window }) => !window.isDestroyed());
  getWindow = (): BrowserWindow | null => this.liveSessions().at(-1)?.window ?? null;
  openEditorCount = (): number => this.liveSessions().length;
  hasWindow = (): boolean => this.openEditorCount() > 0;
  getPayloadFor = (pageId: number): EditorPayload | null => this.sessions.get(pageId)?.payload ?? null;
  getFocusedSession = (): EditorSession | null => this.liveSessions().find(({ window }) => window.isFocused()) ?? null;
  capturedOnScreen = (pageId: number): boolean | null => this.sessions.get(pageId)?.restoreAppOnClose ?? null;
  hasUnsavedWork = (): boolean => this.liveSessions().some(isUnsaved);

  /** Returns the content that a page should edit. The page of a preloaded window waits until there is a capture. */
  payloadFor(page: WebContents): EditorPayload | null | Promise<EditorPayload> {
    const payload = this.getPayloadFor(page.id);
    const window = BrowserWindow.fromWebContents(page);
    if (payload || !window || !isPreloaded(window)) return payload;
    page.once('destroyed', () => this.waitingPages.delete(page.id));
    return new Promise((resolve) => this.waitingPages.set(page.id, resolve));
  }

  markSaved(pageId: number): void {
    const session = this.sessions.get(pageId);
    if (!session) return;
    session.hasUnsavedCapture = false;
    session.hasUnsavedEdits = false;
    // The window still plays its recording, so the recording and its RECORD file are deleted only when the window
    // closes.
    if (!session.stagedTempPath) session.unsavedWork.forget();
  }

  /**
   * Saves a capture for an editor's page. If a sign-out or a quit closes the editor during the save, the save
   * continues.
   */
  save<Saved extends { savedPath: string | null }>(
    pageId: number,
    write: (onPlace: OnPlace) => Promise<Saved>,
  ): Promise<Saved> {
    const session = this.sessions.get(pageId);
    const saving: Promise<Saved> = write(async (path) => {
      await session?.unsavedWork.beginSave(path);
      UnsavedWork.settleAfter(saving);
    }).then(
      (saved) => {
        // `savedPath` is null when the recording could not be trimmed. Nothing was saved in this case, so the unsaved
        // recording must be kept.
        if (saved.savedPath && session?.window.isDestroyed()) session.unsavedWork.forget(session.stagedTempPath);
        return saved;
      },
      (failure) => {
        session?.unsavedWork.endFailedSave();
        throw failure;
      },
    );
    this.awaitBeforeReopening(saving);
    return saving;
  }

  private awaitBeforeReopening(end: Promise<unknown>): void {
    this.putAway = Promise.allSettled([this.putAway, end]).then(() => {});
  }

  markDirty(pageId: number, dirty: boolean): void {
    const session = this.sessions.get(pageId);
    // While a page loads its draft, it reports that there are no changes. That must not delete the draft.
    if (!session || (session.isDraftOpening && !dirty)) return;
    session.isDraftOpening = false;
    session.hasUnsavedEdits = dirty;
    if (!isUnsaved(session)) session.unsavedWork.forget();
    else if (!dirty) session.unsavedWork.forgetDraft();
  }

  markHandedToApp(pageId: number): void {
    const session = this.sessions.get(pageId);
    if (session) session.handedToApp = true;
  }

  /** Keeps the page's edits on disk, so that they are restored after a quit or a crash. */
  keepDraft(pageId: number, draft: unknown): void {
    const session = this.sessions.get(pageId);
    if (!session || !isUnsaved(session)) return;
    session.unsavedWork.keep(toSavedEditor(session));
    session.unsavedWork.keepDraft(draft);
  }

  /**
   * Opens an image in an editor. If `person` has signed out since the capture began, an unsaved image opens when they
   * sign in again.
   */
  async openImage(request: ImageEditorRequest, person = signedInUserKey()): Promise<void> {
    const restoreAppOnClose = await this.owesRestore();
    const { cloudRecordingId, savedPath, alreadySaved } = request;
    const cloudId = cloudRecordingId ?? (savedPath ? await cloudRecordingIdFor(savedPath) : null);
    const payload = imagePayload(request, cloudId);
    const isSaved = alreadySaved === true;
    if (person && person !== signedInUserKey())
      return saveForNextSignIn(person, { payload, alreadySaved: isSaved, stagedTempPath: null });
    const open = this.liveSessions().find((session) => !session.isPutAway && savesTheSame(session.payload, payload));
    if (open) return raiseWindow(open.window);
    const { window } = this.createWindow(payload, { alreadySaved: isSaved, restoreAppOnClose });
    if (payload.copyOnSave && !isSaved) addClipboardOwner(window.webContents.id);
  }

  async openVideo(request: VideoEditorRequest, person = signedInUserKey()): Promise<void> {
    const restoreAppOnClose = await this.owesRestore();
    const { buffer, mimeType = '', alreadySaved } = request;
    const path = request.path || (buffer ? await stageRecording(buffer, mimeType) : '');
    if (!path) throw new Error('openVideo: neither path nor buffer supplied');
    const stagedTempPath = isStaged(path) ? path : null;
    const payload = videoPayload(request, path);
    const isSaved = alreadySaved === true || !stagedTempPath;
    if (person && person !== signedInUserKey())
      return saveForNextSignIn(person, { payload, alreadySaved: isSaved, stagedTempPath });
    const session = this.createWindow(payload, { alreadySaved: isSaved, stagedTempPath, restoreAppOnClose });
    // When this method has returned, the page forgets the recording. So its RECORD file must be on the disk first.
    await session.unsavedWork.settled();
  }

  /**
   * Called after a sign-in or a sign-out. Closes the editors of the previous user, and reopens the unsaved work of the
   * new one.
   */
  async changePerson(person: string | null): Promise<void> {
    const changedMs = Date.now();
    for (const session of this.liveSessions()) {
      const { unsavedWork } = session;
      if (person && unsavedWork.person === null) unsavedWork.giveTo(person);
      if (session.isPutAway || unsavedWork.person === person) continue;
      // Work that is still being written isn't safe yet, because writing may fail, for example on a full disk.
      const isKept = !isAtRisk(session) && !unsavedWork.isBeingWritten();
      const isGone = isKept ? putAway(session) : this.closeAtRisk(session);
      this.awaitBeforeReopening(isGone);
    }
    // If the same user signs in again quickly, their old windows may still be closing, so this waits for them.
    await this.putAway;
    if (person && person === signedInUserKey()) await this.reopenUnsaved(person, changedMs);
  }

  /**
   * Closes a window whose content is not safely on the disk yet. Tries once more to write it, and asks the user if that
   * fails.
   */
  private async closeAtRisk(session: EditorSession): Promise<void> {
    await session.unsavedWork.tryAgain();
    if (session.window.isDestroyed()) return;
    if (isAtRisk(session)) session.window.close();
    else await putAway(session);
  }

  /** Delays a quit until the content of all editors is on the disk, or the user has agreed to lose it. */
  async holdQuit(event: { preventDefault(): void }, quit: () => void): Promise<void> {
    const held = this.liveSessions().filter((session) => isAtRisk(session) || session.unsavedWork.isBeingWritten());
    if (held.length === 0) return;
    event.preventDefault();
    for (const session of held) {
      await session.unsavedWork.tryAgain();
      if (this.asked.has(session)) return;
      const question = isAtRisk(session) && closeQuestion(session, false);
      if (!question) continue;
      raiseWindow(session.window);
      await this.askToDiscard(session, question);
      if (!session.discardConfirmed) return;
    }
    quit();
  }

  /** Called when a quit is cancelled. Reopens the editors that the quit has closed. */
  async reopenAfterQuit(): Promise<void> {
    // Waits until all files are up to date. Otherwise, a capture that was just saved or discarded could reopen.
    await Promise.all([this.putAway, UnsavedWork.allSettled()]);
    const person = signedInUserKey();
    if (person) await this.reopenUnsaved(person, 0);
  }

  private async reopenUnsaved(person: string, signedInMs: number): Promise<void> {
    const isOpen = (file: string) =>
      this.liveSessions().some(
        ({ unsavedWork, stagedTempPath }) =>
          file.startsWith(unsavedWork.name) || (stagedTempPath !== null && file.startsWith(basename(stagedTempPath))),
      );
    const left = await UnsavedWork.left(person, isOpen, signedInMs);
    if (signedInUserKey() !== person) return;
    for (const { editor, work } of left) {
      const { payload, alreadySaved, stagedTempPath } = editor;
      // An editor for this capture may have opened while the files were read. The capture must not open twice.
      if (isOpen(work.name) || (stagedTempPath && isOpen(basename(stagedTempPath)))) continue;
      hostLog.info('[screencapture:editor] opening unsaved work', { kind: payload.kind });
      this.createWindow(payload, { alreadySaved, stagedTempPath, restoreAppOnClose: true }, work);
    }
  }

  /**
   * True when this app was in front when the capture began, and still is. The user then returns to this app after
   * closing the editor.
   */
  private async owesRestore(): Promise<boolean> {
    const beganOnScreen = captureBeganOnScreen();
    const appFrontmost = await frontmostIsSelf(() => true);
    hostLog.info('[screencapture:editor] opening', { appFrontmost, pid: process.pid });
    return appFrontmost && beganOnScreen;
  }

  /**
   * Returns a position slightly right of and below the newest editor. Null when too little of the window would be
   * visible there.
   */
  nextPosition(): { x: number; y: number } | null {
    const newest = this.getWindow()?.getBounds();
    if (!newest) return null;
    const { workArea } = screen.getDisplayMatching(newest);
    const [x, y] = [newest.x + STEP, newest.y + STEP];
    const isInSight =
      x + SMALLEST.width <= workArea.x + workArea.width && y + SMALLEST.height <= workArea.y + workArea.height;
    return isInSight ? { x, y } : null;
  }

  private createWindow(
    payload: EditorPayload,
    {
      alreadySaved,
      stagedTempPath = null,
      restoreAppOnClose,
    }: { alreadySaved: boolean; stagedTempPath?: string | null; restoreAppOnClose: boolean },
    unsavedWork = new UnsavedWork(signedInUserKey()),
  ): EditorSession {
    const window = createEditorWindow(this.nextPosition());
    const session: EditorSession = {
      window,
      isPutAway: false,
      payload,
      hasUnsavedCapture: !alreadySaved,
      hasUnsavedEdits: payload.draft !== undefined,
      isDraftOpening: payload.draft !== undefined,
      discardConfirmed: false,
      closedBy: null,
      clipboardSynced: false,
      stagedTempPath,
      restoreAppOnClose,
      handedToApp: false,
      unsavedWork,
    };
    const pageId = window.webContents.id;
    this.sessions.set(pageId, session);
    this.waitingPages.get(pageId)?.(payload);
    this.waitingPages.delete(pageId);
    if (!alreadySaved) unsavedWork.keep(toSavedEditor(session));
    hostLog.info('[screencapture:editor] opening', { pageId, kind: payload.kind, open: this.openEditorCount() });
    window.on(
      'close',
      guarded('[screencapture:editor] close', (event: Electron.Event) => this.onClose(session, event)),
    );
    window.once(
      'closed',
      guarded('[screencapture:editor] closed', () => this.onClosed(session, pageId)),
    );
    return session;
  }

  private onClose(session: EditorSession, event: Electron.Event): void {
    // Stores why the window closes, because `isQuitting` is false again if the quit is cancelled before the window has
    // closed.
    session.closedBy = session.isPutAway ? 'sign-out' : hostState.isQuitting ? 'quit' : 'hand';
    const quitting = session.closedBy !== 'hand';
    const question = closeQuestion(session, quitting);
    if (question) {
      event.preventDefault();
      if (!this.asked.has(session)) void this.askToDiscard(session, question);
    } else if (willRefreshClipboard(session, quitting) && !session.window.isDestroyed()) {
      event.preventDefault();
      void refreshAndClose(session);
    }
    if (event.defaultPrevented) session.closedBy = null;
  }

  private async askToDiscard(session: EditorSession, { title, detail }: CloseQuestion): Promise<void> {
    const { window } = session;
    this.asked.add(session);
    try {
      const staysCopied =
        willRefreshClipboard(session, false) && (await isOnClipboard(window.webContents.id).catch(() => false));
      if (window.isDestroyed()) return;
      const [question = '', ...details] = [title, detail, ...(staysCopied ? ['editor_stays_copied'] : [])].map((key) =>
        hostTranslator.__(key),
      );
      const { response } = await dialog.showMessageBox(window, {
        type: 'warning',
        buttons: [hostTranslator.__('cancel_word'), hostTranslator.__('recording_bar_discard')],
        defaultId: 0,
        cancelId: 0,
        title: question,
        message: question,
        detail: details.join(' '),
      });
      if (response !== 1 || window.isDestroyed()) return;
      session.discardConfirmed = true;
      if (willRefreshClipboard(session, hostState.isQuitting)) await refreshAndClose(session);
      else window.close();
    } catch (error) {
      hostLog.error('[screencapture:editor] discard prompt failed; closing', error);
      // The user hasn't agreed to lose the content, so it stays on the disk, and the editor reopens later.
      await this.closeAtRisk(session);
    } finally {
      this.asked.delete(session);
    }
  }

  private onClosed(session: EditorSession, pageId: number): void {
    this.sessions.delete(pageId);
    // A quit or a sign-out closes the window without asking the user. Unsaved content then stays on the disk, and the
    // editor reopens later.
    const staysKept = session.closedBy !== 'hand' && isUnsaved(session) && !session.discardConfirmed;
    if (!staysKept) session.unsavedWork.forget(session.stagedTempPath);
    else if (session.closedBy === 'quit' && !hostState.isQuitting) void this.reopenAfterQuit();
    const open = this.openEditorCount();
    hostLog.info('[screencapture:editor] closed', { pageId, open });
    this.restoreOwed ||= session.restoreAppOnClose || session.handedToApp;
    if (open > 0) return;
    const owed = this.restoreOwed;
    this.restoreOwed = false;
    if (session.closedBy === 'hand') returnFromEditors(owed, this.getMainWindow());
  }
}

const isAtRisk = (session: EditorSession): boolean =>
  isUnsaved(session) && !session.discardConfirmed && session.unsavedWork.isAtRisk();

const isUnsaved = ({ hasUnsavedCapture, hasUnsavedEdits }: EditorSession): boolean =>
  hasUnsavedCapture || hasUnsavedEdits;

/** True when both editors would save to the same file or cloud recording, and would overwrite each other's changes. */
function savesTheSame(one: EditorPayload, other: EditorPayload): boolean {
  if (one.kind !== 'image' || other.kind !== 'image') return false;
  const isOneFile = one.savedPath !== undefined && one.savedPath === other.savedPath;
  return isOneFile || (one.cloudRecordingId !== undefined && one.cloudRecordingId === other.cloudRecordingId);
}

/** Closes the window because of a sign-out. Resolves when its content is on the disk. */
async function putAway(session: EditorSession): Promise<void> {
  const { window, unsavedWork } = session;
  session.isPutAway = true;
  const isGone = once(window, 'closed');
  window.close();
  await isGone;
  await unsavedWork.settled();
}

/**
 * Stores an unsaved capture on the disk without opening a window, because its user has signed out. It opens when they
 * sign in again.
 */
async function saveForNextSignIn(person: string, editor: SavedEditor): Promise<void> {
  if (editor.alreadySaved) return;
  const work = new UnsavedWork(person);
  work.keep(editor);
  await work.settled();
}

const toSavedEditor = ({ payload, hasUnsavedCapture, stagedTempPath }: EditorSession): SavedEditor => ({
  payload,
  alreadySaved: !hasUnsavedCapture,
  stagedTempPath,
});

/** Lets the page copy the edited image to the clipboard, and then closes the window. */
async function refreshAndClose(session: EditorSession): Promise<void> {
  session.clipboardSynced = true;
  try {
    await syncClipboard(session.window);
  } catch (error) {
    hostLog.error('[screencapture:editor] clipboard refresh failed', error);
  }
  if (!session.window.isDestroyed()) session.window.close();
}
