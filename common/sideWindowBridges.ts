/*
 * Describes how the pages of side windows talk to the host, with one group of functions per kind
 * of window. Methods that take a handler carry data from the host to the page, and most others
 * report a user's action or a size to the host. These are types only, so nothing here checks at
 * run time that a global variable exists or that its data fits.
 */
import type {
  Area,
  CaptureDialogAnswer,
  CaptureDialogRequest,
  MicrophoneLevel,
  RecordingCommand,
  ScrollCommand,
  ScrollStatus,
  UploadToastView,
  WindowSourceInfo,
} from './captureRecords';
import type { AppThemeBridge, ClipsEditorBridge } from './editorBridge';
import type { QuickNotePageData, QuickNoteTheme } from './quickNotes';
import type { ToastTexts } from './zozuri/toastTextKeys';
import type { CaptureBarView, ToastContext, ToastTheme } from './zozuri/zozuriRecords';

/** The host's APIs for the pages of the side windows, keyed by the name of the global variable. */
export interface SideWindowBridges {
  areaOverlay: { complete(selection: Area): void; cancel(): void };
  cameraBubble: { reportSize(width: number, height: number): void };
  captureBar: {
    onView(handler: (view: CaptureBarView) => void): void;
    onLook(handler: (look: ToastTheme) => void): void;
    /**
     * `addLine` returns nothing, so its outcome arrives here. The result carries no id that links
     * it to a particular line.
     */
    onLineResult(handler: (result: { ok: boolean; text: string }) => void): void;
    addLine(text: string): void;
    command(name: 'pause-toggle' | 'stop' | 'keep-recording' | 'open-note' | 'more'): void;
    /**
     * Takes its kinds from the warnings in the view, so a kind added there is accepted here as
     * well.
     */
    fix(kind: CaptureBarView['warnings'][number]['kind']): void;
    drag(phase: 'start' | 'move' | 'end', dx: number, dy: number): void;
    height(value: number): void;
  };
  captureDialog: {
    getPayload(): Promise<CaptureDialogRequest>;
    /**
     * Delivers requests of the same type that `getPayload` returns, so a page can handle both with
     * the same code.
     */
    onPayloadUpdated(handler: (request: CaptureDialogRequest) => void): () => void;
    listWindows(): Promise<WindowSourceInfo[]>;
    submit(answer: CaptureDialogAnswer): void;
  };
  /** Available in the capture dialog and the clips editor. */
  appTheme: AppThemeBridge;
  clipsEditor: ClipsEditorBridge;
  meetingToast: {
    /** Both `strings` and `context` return null when the host doesn't respond. */
    strings(): Partial<ToastTexts> | null;
    /**
     * Returns its value directly, not as a promise, so the page can use it at once but must handle
     * null.
     */
    context(app: string): ToastContext | null;
    onTheme(handler: (theme: ToastTheme) => void): void;
    height(pixels: number): void;
    clicked(): void;
    dismissed(): void;
  };
  quickNote: {
    onShow(handler: (show: QuickNotePageData) => void): void;
    onReset(handler: () => void): void;
    onTheme(handler: (look: { dark: boolean; theme: QuickNoteTheme }) => void): void;
    /**
     * This method, `close` and `openInNotepad` each take the full title and body, so none of them
     * relies on an earlier draft for the text.
     */
    draft(title: string, body: string): void;
    close(title: string, body: string): void;
    openInNotepad(title: string, body: string): void;
    keepOnScreen(on: boolean): void;
  };
  recordingBar: {
    sendPause(): void;
    sendResume(): void;
    sendStop(): void;
    sendCancelConfirmed(): void;
    /** Never called: the host closes the bar itself. */
    onClose(handler: () => void): () => void;
    /**
     * Passes a bare boolean, while `onState` of the recording overlay wraps it in an object. A
     * handler can't be shared between the two unchanged.
     */
    onStateChange(handler: (isRunning: boolean) => void): () => void;
    onMicLevel(handler: (level: MicrophoneLevel) => void): () => void;
  };
  recordingOverlay: {
    /**
     * One method takes the command's name here, whereas the recording bar has a separate method
     * for each command.
     */
    action(name: RecordingCommand | 'start' | 'cancel'): void;
    onState(handler: (state: { isRunning: boolean }) => void): () => void;
    onMicLevel(handler: (level: MicrophoneLevel) => void): () => void;
  };
  scrollControl: { action(name: ScrollCommand): void; onStatus(handler: (status: ScrollStatus) => void): void };
  uploadToast: { onUpdate(handler: (view: UploadToastView) => void): void; click(): void };
}
