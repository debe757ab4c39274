/*
 * Loads a fresh copy of the app for each simulated page and undoes what the previous page attached
 * to `window` and `document`. On import, it wraps `addEventListener` of both targets, so that
 * later registrations are recorded in a shared list. `SimulatedPage` calls `removeListeners` when
 * a page ends and then `loadApp` for the next one. The order matters: listeners that the new
 * modules add while loading go into the same list, and a later cleanup would remove them too.
 */
import { vi } from 'vitest';

const quiet = { error() {}, warn() {}, info() {}, debug() {} };

/** Functions that remove the event listeners of the current page. */
const listeners: (() => void)[] = [];
// Runs once, before `loadApp` imports any app module, so listeners that those modules add on
// loading are recorded as well. Listeners on other targets, such as single elements, are not.
for (const target of [window, document]) {
  // Keeps the original method, bound to its target. The replacement below would call itself
  // endlessly if it used `target.addEventListener`.
  const listen: typeof target.addEventListener = target.addEventListener.bind(target);
  target.addEventListener = (type: string, listener: EventListener, options?: AddEventListenerOptions) => {
    // `removeEventListener` finds a listener by type, function and capture flag, so the same three
    // arguments are kept. Removing a listener that is already gone has no effect.
    listeners.push(() => target.removeEventListener(type, listener, options));
    listen(type, listener, options);
  };
}

/** Removes the event listeners of a page that ends. Otherwise, the old page would still react to events. */
export function removeListeners(): void {
  // `splice(0)` empties the list while handing over its entries, so the next page starts with none
  // and a second call does nothing.
  for (const remove of listeners.splice(0)) remove();
}

/** Simulates a restart: all modules are loaded again, and only data that is stored on the device remains. */
export async function loadApp() {
  // Must come before the imports, which would otherwise return the modules of the previous page
  // with their old state. They are dynamic for the same reason: a static import would run only
  // once. Old modules that are still referenced live on, with their timers.
  vi.resetModules();
  const { KV } = await import('../../foundation/KV');
  // The new page takes over `KV` from the previous one, but must start without `KV.api`, the bridge to the host, like
  // the first page.
  Object.assign(KV, { api: undefined, logger: quiet });
  // Imported only for what it does on loading, and after `KV` has been reset.
  await import('../../app/lateBoundBundles');
  const { store } = await import('../../foundation/store/store');
  const { authSliceActions } = await import('../../auth/authSlice');
  const { bootstrapUnsupported } = await import('../../bootstrap/desktopBootstrapSlice');
  const { endSession, whileSignedIn } = await import('../../foundation/session/sessionLife');
  const { tarnisPusher } = await import('../../realtime/pusher/tarnisPusher');
  const { TarnisRealtimeActions } = await import('../../realtime/TarnisRealtimeActions');
  const { commonActions } = await import('../../server/connectivity/commonActions');
  const { loadChatNavigationPanelDataAsync } = await import('../../chats/rooms/loadRoomList');
  const { selectChatId } = await import('../../navigation/selectChatId');
  const { refreshChatHistory } = await import('../../conversation/history/loadHistory');
  const { startSavingUnsent } = await import('../unsent/startSavingUnsent');
  const { draftHtmlOf, saveTypedSoon, stopSavingDrafts, saveTypedDrafts } = await import('../unsent/savedDrafts');
  const { isUserConfirming, sendWritten } = await import('../send/sendWritten');
  const { addMultimediaMsg, clearDraft, setMessageBody } = await import('../send/draftActions');
  const { restoreLeftRoomDraft } = await import('../drafts/saveLeftRoomDraft');
  const { leftRooms, leftRoomKey } = await import('../drafts/leftRooms');
  const { readServerDraftAsync, resetDraftSync, scheduleDraftSave } = await import('../drafts/serverDrafts');
  const { editText } = await import('../../conversation/changes/editMessageAsyncTarnis');
  const { returnFailedMessage } = await import('../send/returnFailedMessage');
  const { selectChatMediaProgress } = await import('../uploads/chatMediaUploadSlice');
  const { cancelUploadsOf } = await import('../uploads/uploadChatMediaAsync');
  const { answerComposerConfirm } = await import('../confirm/composerConfirm');
  const { closeThreadPanel, openThreadPanel } = await import('../../threads/openThreadPanel');
  const { saveReplyDraft, setReplyFiles } = await import('../../threads/replyDrafts');
  const { sendThreadReplyAsync } = await import('../../threads/sendThreadReplyAsync');
  const { readThreadDrafts } = await import('../../threads/threadDrafts');
  const { selectReplyBox } = await import('../../threads/threadsSelectors');
  const { threadsActions } = await import('../../threads/threadsSlice');
  const { pendingReplies } = await import('../../threads/useShownThread');
  const { createPollAsync, openPollDialog } = await import('../polls/pollActions');
  const { scheduleDraft } = await import('../scheduled/scheduleDraft');
  const { listScheduledMessages } = await import('../../server/chatService/composerExtras');
  // These two are also loaded for their effects alone, which are in place before the caller
  // dispatches anything.
  await import('../../threads/joinRealtime');
  await import('../joinRealtime');
  // Spreading the store lets callers write `app.dispatch` and `app.getState`. These belong to this
  // load, so a caller must take the new object after a restart.
  return {
    ...store,
    KV,
    authSliceActions,
    bootstrapUnsupported,
    endSession,
    whileSignedIn,
    tarnisPusher,
    TarnisRealtimeActions,
    commonActions,
    loadChatNavigationPanelDataAsync,
    selectChatId,
    refreshChatHistory,
    startSavingUnsent,
    draftHtmlOf,
    saveTypedSoon,
    stopSavingDrafts,
    saveTypedDrafts,
    isUserConfirming,
    sendWritten,
    addMultimediaMsg,
    clearDraft,
    setMessageBody,
    restoreLeftRoomDraft,
    leftRooms,
    leftRoomKey,
    editText,
    readServerDraftAsync,
    resetDraftSync,
    scheduleDraftSave,
    returnFailedMessage,
    selectChatMediaProgress,
    cancelUploadsOf,
    answerComposerConfirm,
    closeThreadPanel,
    openThreadPanel,
    saveReplyDraft,
    setReplyFiles,
    sendThreadReplyAsync,
    readThreadDrafts,
    selectReplyBox,
    threadsActions,
    pendingReplies,
    createPollAsync,
    openPollDialog,
    scheduleDraft,
    listScheduledMessages,
  };
}

/**
 * Derived from the returned object, so a function added there is available to the simulated page
 * and user without a separate declaration.
 */
export type App = Awaited<ReturnType<typeof loadApp>>;
