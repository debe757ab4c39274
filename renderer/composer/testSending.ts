import { IDBFactory } from 'fake-indexeddb';
import Pusher from 'pusher-js';
import { vi } from 'vitest';
import type { RoomSeed } from '../../tenant/CompanySeed';
import { sendMessage } from '../../tenant/chat/changeMessages';
import { removeMember } from '../../tenant/chat/changeRooms';
import { draftsOf } from '../../tenant/chat/drafts';
import { tellPerson } from '../../tenant/chat/events';
import { queueSends } from '../../tenant/chat/sendQueue';
import type { Membership, Message, Person, Room } from '../../tenant/company/records';
import { MEMORY_HOST, MemoryTenant } from '../../tenant/testing/memoryTenant';
import { randomFrom } from '../../tenant/testing/randomFrom';
import type { AttachmentItem } from '../server/chatAdapters/records';

/** Replaces `File`. The content can be read synchronously and survives a simulated restart. */
class PlainFile {
  readonly content: string;
  readonly size: number;
  readonly type: string;
  readonly lastModified = 0;
  constructor(
    parts: (string | { content: string })[],
    readonly name: string,
    { type = '' } = {},
  ) {
    this.content = parts.map((part) => (typeof part === 'string' ? part : part.content)).join('');
    this.size = this.content.length;
    this.type = type;
  }
}

const seededRooms: RoomSeed[] = [
  {
    kind: 'channel',
    name: 'launch',
    members: ['ann', 'ben'],
    messages: [
      { from: 'ben', ago: '4h', text: 'Hello' },
      { from: 'ben', ago: '3h', text: 'Hello again' },
    ],
  },
  { kind: 'direct', members: ['ben', 'ann'], messages: [{ from: 'ben', ago: '2h', text: 'Hello' }] },
  { kind: 'group', name: 'short', members: ['ann', 'ben'], messages: [{ from: 'ann', ago: '1h', text: 'Hello' }] },
];

/**
 * Functions that remove the event listeners of a simulated page when it ends. Otherwise, old pages would still react to
 * events.
 */
const listeners: (() => void)[] = [];
for (const target of [window, document]) {
  const listen: typeof target.addEventListener = target.addEventListener.bind(target);
  target.addEventListener = (type: string, listener: EventListener, options?: AddEventListenerOptions) => {
    listeners.push(() => target.removeEventListener(type, listener, options));
    listen(type, listener, options);
  };
}

/** Simulates a restart: all modules are loaded again, and only data that is stored on the device remains. */
async function loadPage() {
  vi.resetModules();
  const { KV } = await import('../foundation/KV');
  // The new page takes over `KV` from the previous one, but must start without `KV.api`, the bridge to the host, like
  // the first page.
  Object.assign(KV, { api: undefined, logger: quiet });
  await import('../app/lateBoundBundles');
  const { store } = await import('../foundation/store/store');
  const { authSliceActions } = await import('../auth/authSlice');
  const { bootstrapUnsupported } = await import('../bootstrap/desktopBootstrapSlice');
  const { endSession, whileSignedIn } = await import('../foundation/session/sessionLife');
  const { tarnisPusher } = await import('../realtime/pusher/tarnisPusher');
  const { TarnisRealtimeActions } = await import('../realtime/TarnisRealtimeActions');
  const { commonActions } = await import('../server/connectivity/commonActions');
  const { loadChatNavigationPanelDataAsync } = await import('../chats/rooms/loadRoomList');
  const { selectChatId } = await import('../navigation/selectChatId');
  const { refreshChatHistory } = await import('../conversation/history/loadHistory');
  const { keepUnsent } = await import('./kept/keepUnsent');
  const { draftHtmlOf, keepTyped, stopKeepingDrafts, writeTyped } = await import('./kept/keptDrafts');
  const { isAskingAbout, sendWritten } = await import('./send/sendWritten');
  const { addMultimediaMsg, clearDraft, setMessageBody } = await import('./send/draftActions');
  const { returnDraft } = await import('./drafts/handBackDraft');
  const { leftRooms, placeOfRoom } = await import('./drafts/leftRooms');
  const { readServerDraftAsync, resetDraftSync, scheduleDraftSave } = await import('./drafts/serverDrafts');
  const { editText } = await import('../conversation/changes/editMessageAsyncTarnis');
  const { takeBackFailedMessage } = await import('./send/takeBackFailedMessage');
  const { selectChatMediaProgress } = await import('./uploads/chatMediaUploadSlice');
  const { cancelUploadsOf } = await import('./uploads/uploadChatMediaAsync');
  const { answerComposerConfirm } = await import('./confirm/composerConfirm');
  const { confirmedActionByKind } = await import('../app/modals/confirmedActionByKind');
  const { closeConfirmDialog } = await import('../foundation/dialogs/confirmDialogSlice');
  const { closeThreadPanel, openThreadPanel } = await import('../threads/openThreadPanel');
  const { saveReplyDraft, setReplyFiles } = await import('../threads/replyDrafts');
  const { sendThreadReplyAsync } = await import('../threads/sendThreadReplyAsync');
  const { readThreadDrafts } = await import('../threads/threadDrafts');
  const { selectReplyBox } = await import('../threads/threadsSelectors');
  const { threadsActions } = await import('../threads/threadsSlice');
  const { pendingReplies } = await import('../threads/useShownThread');
  const { closePollDialog, createPollAsync, openPollDialog } = await import('./polls/pollActions');
  const { scheduleDraft } = await import('./scheduled/scheduleDraft');
  await import('../threads/joinRealtime');
  await import('./joinRealtime');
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
    keepUnsent,
    draftHtmlOf,
    keepTyped,
    stopKeepingDrafts,
    writeTyped,
    isAskingAbout,
    sendWritten,
    addMultimediaMsg,
    clearDraft,
    setMessageBody,
    returnDraft,
    leftRooms,
    placeOfRoom,
    editText,
    readServerDraftAsync,
    resetDraftSync,
    scheduleDraftSave,
    takeBackFailedMessage,
    selectChatMediaProgress,
    cancelUploadsOf,
    answerComposerConfirm,
    confirmedActionByKind,
    closeConfirmDialog,
    closeThreadPanel,
    openThreadPanel,
    saveReplyDraft,
    setReplyFiles,
    sendThreadReplyAsync,
    readThreadDrafts,
    selectReplyBox,
    threadsActions,
    pendingReplies,
    closePollDialog,
    createPollAsync,
    openPollDialog,
    scheduleDraft,
  };
}

type Page = Awaited<ReturnType<typeof loadPage>>;

/** A message that the user has sent. */
interface Written {
  text: string;
  /** ID of the chat, or key of the thread. */
  chatId: string;
  files: string[];
  /**
   * True when the text returned to the composer, and the user then deleted or replaced it there. The server may have
   * the message nevertheless, but not twice.
   */
  isGivenUp?: true;
  /** True while the text is back in the composer. The server may have received the message nevertheless. */
  isTakenBack?: boolean;
  /**
   * True when the user has sent the message again after it returned to the composer. The first attempt may still
   * arrive, even if the second one fails.
   */
  isSentAnew?: true;
  /**
   * The simulated page that sent the message. `checkOrder` only compares messages of the same page. Undefined when the
   * user has sent the message again.
   */
  page?: object;
}

const ipc = { send() {}, invoke: async () => null, on: () => () => {} };
const quiet = { error() {}, warn() {}, info() {}, debug() {} };

/** HTTP status for a message that the server has accepted but will store later. */
const PUT_OFF = 202;
const TIMEOUT = () => new DOMException('The operation timed out.', 'TimeoutError');

/**
 * Simulates a user who sends messages while requests fail in many ways. Returns the faults found at the end, for
 * example lost messages.
 */
export async function playSending(number: number, log: (line: string) => void = () => {}): Promise<string[]> {
  const random = randomFrom(number);
  const below = (limit: number) => Math.floor(random() * limit);
  const pick = <Item>(items: readonly Item[]): Item => items[below(items.length)] as Item;
  const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms);
  vi.spyOn(Math, 'random').mockImplementation(random);
  vi.stubGlobal('indexedDB', new IDBFactory());
  vi.stubGlobal('File', PlainFile);
  // `AbortSignal.timeout` is replaced, because fake timers don't affect it.
  vi.spyOn(AbortSignal, 'timeout').mockImplementation((ms) => {
    const end = new AbortController();
    setTimeout(() => end.abort(TIMEOUT()), ms);
    return end.signal;
  });
  localStorage.clear();
  vi.setSystemTime(Date.parse('2024-06-01T12:00:00Z'));

  const tenant = new MemoryTenant({ rooms: seededRooms, delayMs: () => 5 + below(pick([20, 100, 800])) });
  const { company } = tenant;
  const wrong: string[] = [];
  const [ann] = [...company.people.values()] as [Person];
  const userId = ann.id;
  vi.spyOn(Pusher.Runtime, 'createWebSocket').mockImplementation(() => tenant.openSocket());

  /**
   * The user's edits of a sent message. The list is cleared when the server refuses an edit, because the expected text
   * is then uncertain.
   */
  const corrections: { text: string; at: number }[] = [];
  /** Simulated errors for the next requests that change data, one for each request. */
  let faults: string[] = [];
  const isChange = (address: string, method: string) =>
    method !== 'GET' && /\/(?:messages|media|draft|storage)(?:$|[/?])/.test(address);
  const isNameless = (address: string, method: string) =>
    method === 'POST' && /\/(?:polls|scheduled_messages)(?:$|\?)/.test(address);
  /** Bodies of requests that may reach the server late. The order of their messages isn't checked. */
  const delayed: string[] = [];
  /** Messages that were unsent when the computer went to sleep, keyed by UUID. The app must not send them by itself. */
  const overslept = new Map<string, string>();
  /** UUIDs of messages whose request has already left the computer and can't be stopped. */
  const onItsWay = new Set<string>();
  const notePost = (address: string, { method, body }: RequestInit): string => {
    if (method !== 'POST' || !/\/messages(?:$|\?)/.test(address)) return '';
    const { client_uuid: uuid } = JSON.parse(String(body ?? '{}'));
    if (overslept.has(uuid)) wrong.push(`"${overslept.get(uuid)}" went out by itself after a sleep`);
    onItsWay.add(uuid);
    return uuid;
  };
  const hang = () => new Promise<never>(() => {});
  const failure = (status: number) => {
    const body = { error: { code: status < 500 ? 'refused' : 'server_error', message: 'No.' } };
    const text = JSON.stringify(body);
    return { ok: false, status, headers: new Headers(), text: async () => text } as Response;
  };
  const reach = async (address: string, init: RequestInit): Promise<Response> => {
    const method = init.method ?? 'GET';
    const next = isChange(address, method) || isNameless(address, method) ? faults.shift() : undefined;
    // In this test, polls, scheduled messages and edits never reach the server late. The app couldn't recognise a late
    // poll or scheduled message, and a late edit would overwrite newer ones.
    const isPrompt = isNameless(address, method) || method === 'PUT';
    const fault = next?.startsWith('arrives') && isPrompt ? 'loses its answer' : next;
    if (fault) log(`      ${method} ${new URL(address).pathname}: ${fault}`);
    const carryOut = async () => {
      const response = await tenant.fetch(address, init).catch((lost) => {
        // The response was lost, but the server may still store the message later.
        delayed.push(String(init.body));
        throw lost;
      });
      if (response.status === PUT_OFF) delayed.push(String(init.body));
      return response;
    };
    if (address.includes('/mention_audience')) {
      await carryOut();
      const text = JSON.stringify({ count: 99, allowed: true, confirm_above: 10 });
      return { ok: true, status: 200, headers: new Headers(), text: async () => text } as Response;
    }
    switch (fault) {
      case 'is lost on the way':
        throw new TypeError('Failed to fetch');
      case 'loses its answer':
        await carryOut();
        throw new TypeError('Failed to fetch');
      case 'gets no answer':
        void carryOut().catch(() => {});
        return hang();
      case 'arrives when nobody waits any more':
        delayed.push(String(init.body));
        setTimeout(() => void carryOut().catch(() => {}), 60_000 + below(60_000));
        return hang();
      case 'is answered late': {
        const response = await carryOut();
        await new Promise((resolve) => setTimeout(resolve, below(70_000)));
        return response;
      }
      case 'arrives twice':
        void carryOut().catch(() => {});
        return carryOut();
      case 'is refused once it is stored':
        // If the connection breaks, the browser may send a request twice. The server can then store a draft, but refuse
        // the repeated request. It recognises repeated messages by their UUIDs.
        if (address.endsWith('/draft')) await carryOut();
        else if (method === 'PUT') corrections.length = 0;
        return failure(pick([422, 429]));
      case 'is refused':
        if (method === 'PUT') corrections.length = 0;
        return failure(pick([403, 413, 422, 429]));
      case 'meets a broken server':
        return failure(pick([500, 502, 503, 504]));
      case 'breaks the server once it is stored':
        await carryOut();
        return failure(pick([500, 502, 504]));
      default:
        return carryOut();
    }
  };
  const fetchOrAbort = (address: string | URL, init: RequestInit = {}) =>
    new Promise<Response>((resolve, reject) => {
      init.signal?.addEventListener('abort', () => reject(init.signal?.reason));
      const uuid = notePost(String(address), init);
      const end = () => onItsWay.delete(uuid);
      reach(String(address), init).finally(end).then(resolve, reject);
    });
  vi.stubGlobal('fetch', fetchOrAbort);
  vi.stubGlobal(
    'XMLHttpRequest',
    class {
      status = 0;
      upload: { onprogress?: (event: object) => void } = {};
      onload?: () => void;
      onerror?: () => void;
      onabort?: () => void;
      private readonly ended: (() => void)[] = [];
      private readonly end = new AbortController();
      private address = '';
      private headers: Record<string, string> = {};
      open(_method: string, address: string) {
        this.address = address;
      }
      setRequestHeader(name: string, value: string) {
        this.headers[name] = value;
      }
      addEventListener(_name: string, listener: () => void) {
        this.ended.push(listener);
      }
      send(file: PlainFile) {
        const init = { method: 'PUT', headers: this.headers, body: file.content, signal: this.end.signal };
        const finish = (tell?: () => void) => {
          tell?.();
          for (const listener of this.ended) listener();
        };
        fetchOrAbort(this.address, init).then(
          ({ status }) => {
            this.status = status;
            finish(this.onload);
          },
          () => finish(this.end.signal.aborted ? this.onabort : this.onerror),
        );
      }
      abort() {
        this.end.abort();
      }
    },
  );

  let page = undefined as never as Page;
  const signIn = async () => {
    const { dispatch, KV, authSliceActions } = page;
    KV.api = { ipc, webUtils: { getPathForFile: () => '' } } as never;
    Object.assign(KV, { isOnFocus: true, isServerDown: false });
    const { access_token: sessionId, refresh_token: RefreshToken } = company.sessions.open(ann);
    const session = { domain: MEMORY_HOST, SessionId: sessionId, RefreshToken, UserID: String(userId) };
    for (const [key, value] of Object.entries(session)) localStorage.setItem(key, value);
    KV.AppConf = undefined;
    const credentials = { sessionId, isLoggedIn: true, sessionExpired: false, currentUserId: userId };
    dispatch(authSliceActions.setCredentials({ ...credentials, domain: MEMORY_HOST }));
    dispatch(page.bootstrapUnsupported());
    void dispatch(page.keepUnsent());
    void dispatch(page.loadChatNavigationPanelDataAsync());
    void dispatch(page.TarnisRealtimeActions.bootstrap());
    await pass(below(4000));
  };
  const startPage = async () => {
    page = await loadPage();
    await signIn();
  };
  /**
   * Simulates the end of a page, for example by a reload. `isKilled` means a crash, in which the latest text is lost.
   */
  const endPage = (isKilled: boolean) => {
    leavePlans();
    if (!isKilled) page.dispatch(page.writeTyped());
    // Stops the old page from saving drafts and receiving realtime events.
    page.stopKeepingDrafts();
    page.resetDraftSync();
    page.tarnisPusher.disconnect();
    // Removes the user ID, because `endSession` would otherwise delete stored drafts, as at a sign-out.
    localStorage.removeItem('UserID');
    page.KV.AppConf = undefined;
    page.endSession();
    for (const forget of listeners.splice(0)) forget();
  };

  const chatIdOf = (room: Room) => (room.kind === 'direct' ? 'P2' : `G${room.id}`);
  const chatIds = [...company.rooms.values()].map(chatIdOf);
  const roomOf = (chatId: string) => [...company.rooms.values()].find((room) => chatIdOf(room) === chatId) as Room;
  const openChatId = () => page.getState().navigation.selectedChatId;
  const boxOf = (chatId: string) => page.draftHtmlOf(page.getState(), chatId);
  const inMarkup = (html: string) => html.replaceAll('<br>', '\n').trim();
  /** Changes the text of a chat's composer, as if the user had typed it. */
  const write = (chatId: string, html: string) => {
    const roomId = page.getState().chats.byId.get(chatId)?.teamId;
    page.dispatch(page.keepTyped(chatId, html));
    page.dispatch(page.scheduleDraftSave({ chatId, roomId, html }));
  };
  /**
   * If the user was removed from a room and is now back, moves the unsent text from the drafts view to the composer.
   */
  const takeReturned = (chatId: string) => {
    const roomId = page.getState().chats.byId.get(chatId)?.teamId;
    const left = roomId && page.leftRooms.read(`${MEMORY_HOST}|${userId}`, page.placeOfRoom(roomId));
    if (!left) return;
    log(`      ${chatId} has "${left.body}" again`);
    for (const each of sent) if (each.chatId === chatId && left.body.includes(each.text)) each.isTakenBack = true;
    page.dispatch(page.returnDraft(chatId, roomId));
  };
  /** Loads drafts from other devices, as the composer does when a chat is opened or the window gets focus. */
  const readDraft = () => {
    const { dispatch, getState, setMessageBody } = page;
    const chatId = openChatId();
    takeReturned(chatId);
    const reading = dispatch(page.readServerDraftAsync(getState().chats.byId.get(chatId)?.teamId));
    void reading.then((found) => {
      if (found === null) return;
      log(`      ${chatId} shows "${found}", with what was written elsewhere`);
      dispatch(setMessageBody(found, chatId));
    });
  };
  const open = (chatId: string) => {
    if (!roomOf(chatId).members.has(userId)) return;
    const left = openChatId();
    if (left && left !== chatId) page.dispatch(page.setMessageBody(boxOf(left), left));
    page.dispatch(page.selectChatId(chatId));
    readDraft();
  };

  /** True when Enter has no effect, because files are uploading or the user must first confirm a message. */
  const isBusy = (placeKey: string) =>
    page.selectChatMediaProgress(page.getState(), placeKey).isUploading || page.isAskingAbout(placeKey);

  let count = 0;
  const sent: Written[] = [];
  /** Typed lines that the user has not deleted. `at` is the time of typing, because a crash loses the latest lines. */
  const typed: { line: string; chatId: string; at: number; isGivenUp?: true }[] = [];
  const type = () => {
    const chatId = openChatId();
    if (!page.getState().chats.byId.get(chatId)?.teamId) return;
    count += 1;
    const line = `Line ${number}-${count}.${chatId.startsWith('G') && random() < 0.1 ? ' @here' : ''}`;
    log(`      "${line}" in ${chatId}`);
    typed.push({ line, chatId, at: Date.now() });
    const box = boxOf(chatId);
    write(chatId, box ? `${box}<br>${line}` : line);
  };
  /** Lines that the user has deleted from a composer. */
  const takenOut: typeof typed = [];
  const takeOut = () => {
    const chatId = openChatId();
    const lines = boxOf(chatId).split('<br>');
    const each = pick(typed.filter(({ line, isGivenUp }) => !isGivenUp && lines.includes(line)));
    if (!each) return;
    log(`      "${each.line}" out of ${chatId}`);
    typed.splice(typed.indexOf(each), 1);
    takenOut.push({ ...each, at: Date.now() });
    // The line may belong to a message that had returned to the composer. By deleting the line, the user gives up this
    // message.
    for (const one of sent) if (one.chatId === chatId && one.text.includes(each.line)) one.isGivenUp = true;
    write(chatId, lines.filter((line) => line !== each.line).join('<br>'));
  };
  const isOtherThan = (text: string, files: string[]) =>
    sent.some((each) => each.text === text && String(each.files) !== String(files));
  const noteSent = (text: string, chatId: string, files: string[]) => {
    const earlier = sent.filter((each) => text.includes(each.text) && !each.isGivenUp);
    const [same] = earlier.length === 1 ? earlier : [];
    if (same?.text === text && String(same.files) === String(files)) {
      if (same.isTakenBack) same.isSentAnew = true;
      same.isTakenBack = false;
      same.page = undefined;
    } else {
      for (const each of earlier) each.isGivenUp = true;
      sent.push({ text, chatId, files, page });
    }
    for (const [uuid, message] of overslept) if (message === text) overslept.delete(uuid);
    log(`      "${text}" ${files.join(' ')} to ${chatId}`);
  };
  const send = () => {
    const chatId = openChatId();
    const chat = page.getState().chats.byId.get(chatId);
    if (!chat?.teamId || isBusy(chatId)) return;
    if (!boxOf(chatId)) type();
    const { multimediaMessageBody: picked, teamId, isGroupChat } = chat;
    const files = picked.map(({ fileObj }) => fileObj.name);
    // The checks find messages by their text, so two messages with different files must not have the same text.
    if (isOtherThan(inMarkup(boxOf(chatId)), files)) type();
    const text = inMarkup(boxOf(chatId));
    noteSent(text, chatId, files);
    const author = { fromUserId: userId, fromUserName: 'Ann' };
    void page.dispatch(page.sendWritten({ ...author, chatId, teamId, isGroupChat, message: text, items: picked }));
    if (chat.isBottomScroll) void page.dispatch(page.refreshChatHistory());
    write(chatId, '');
    page.dispatch(page.clearDraft(chatId));
  };
  const pickFile = (chatId: string) => {
    count += 1;
    const fileObj = new File([`Content ${count}`], `file-${number}-${count}.txt`, { type: 'text/plain' });
    const item: AttachmentItem = { type: 'filePathOther', id: String(count), fileObj };
    page.dispatch(page.addMultimediaMsg(item, chatId));
  };

  const [channel] = [...company.rooms.values()] as [Room];
  const roots = channel.messages.map(({ id }) => id);
  const draftKeyOf = (rootId: number) => `${channel.id}:${rootId}`;
  const replyFilesOf = (rootId: number) => page.selectReplyBox(page.getState(), draftKeyOf(rootId)).files;
  /** The text in the reply box of a thread, whether or not the thread is open. */
  const replyBoxOf = (rootId: number) =>
    page.readThreadDrafts(`${MEMORY_HOST}|${userId}`, Date.now())[draftKeyOf(rootId)]?.body ?? '';
  const openThread = (rootId: number) => {
    const chatId = chatIdOf(channel);
    if (openChatId() !== chatId) open(chatId);
    void page.dispatch(page.openThreadPanel({ chatId, roomId: channel.id, messageServerId: rootId }));
  };
  const typeReply = (rootId: number) => {
    count += 1;
    const line = `Reply ${number}-${count}.${random() < 0.2 ? ' @here' : ''}`;
    log(`      "${line}" to thread ${rootId}`);
    replies.push({ line, rootId });
    const draftKey = draftKeyOf(rootId);
    page.dispatch(page.threadsActions.boxTextTaken(draftKey));
    page.dispatch(page.saveReplyDraft(draftKey, [replyBoxOf(rootId), line].filter(Boolean).join('\n')));
  };
  const replies: { line: string; rootId: number }[] = [];
  const sendReply = ({ isEmptyAllowed = true } = {}) => {
    const { panel } = page.getState().threads;
    if (!panel || !roots.includes(panel.rootServerId)) return;
    const { rootServerId: rootId } = panel;
    const key = `thread:${draftKeyOf(rootId)}`;
    if (isBusy(key)) return;
    const files = replyFilesOf(rootId).map(({ fileObj }) => fileObj.name);
    if (!replyBoxOf(rootId)) {
      if (!isEmptyAllowed) return;
      typeReply(rootId);
    }
    if (isOtherThan(replyBoxOf(rootId), files)) typeReply(rootId);
    const text = replyBoxOf(rootId);
    noteSent(text, key, files);
    page.dispatch(page.threadsActions.boxTextTaken(draftKeyOf(rootId)));
    if (random() < 0.2) page.dispatch(page.threadsActions.alsoSendChanged(true));
    void page.dispatch(page.sendThreadReplyAsync(panel, { text }));
  };

  const polls: string[] = [];
  const postPoll = async () => {
    const { poll } = page.getState().composer;
    if (!poll || poll.submitting) return;
    const question = polls.at(-1) as string;
    log(`      ${question}`);
    void page.dispatch(page.createPollAsync({ question, options: ['Yes', 'No'] }));
  };
  const planned: string[] = [];
  /** Texts that are being scheduled. If the page ends before the server responds, they return to the composer. */
  const underWay = new Set<string>();
  const leavePlans = () => {
    heldElsewhere.push(...underWay);
    underWay.clear();
  };
  const schedule = () => {
    const chatId = openChatId();
    const roomId = page.getState().chats.byId.get(chatId)?.teamId;
    const text = inMarkup(boxOf(chatId));
    if (!roomId || !text || page.getState().chats.byId.get(chatId)?.multimediaMessageBody.length) return;
    for (const each of sent) if (text.includes(each.text)) each.isGivenUp = true;
    log(`      "${text}" for later to ${chatId}`);
    planned.push(text);
    const onTaken = () => write(chatId, '');
    const draft = { chatId, roomId, html: boxOf(chatId), sendAtMs: Date.now() + 36_000_000, onTaken };
    underWay.add(text);
    void page.dispatch(page.scheduleDraft(draft)).then((isPlanned) => {
      underWay.delete(text);
      // If the connection breaks, the text returns to the composer, although the server may have scheduled it. The
      // checks accept this duplicate.
      const isCutOff = page.getState().common.serverDown || !tenant.isReachable;
      if (!isPlanned && isCutOff) heldElsewhere.push(text);
    });
  };

  /**
   * Texts that the server may still have as a draft or a scheduled message. They can return to the composer after they
   * were sent, and the checks allow this.
   */
  const heldElsewhere: string[] = [];
  const sentElsewhere: string[] = [];
  const isHeldElsewhere = (text: string) => heldElsewhere.some((body) => body.includes(text));
  /** Simulates a change of a room's draft on another device, which saves it on the server. */
  const writeElsewhere = (change: (body: string, room: Room) => string) => {
    const room = pick([...company.rooms.values()]);
    const chatId = chatIdOf(room);
    const drafts = draftsOf(company, ann);
    const draft = drafts.get(room);
    const before = draft?.body ?? '';
    const now = change(before, room);
    log(`      ${chatId}: "${before}" becomes "${now}"`);
    heldElsewhere.push(before);
    if (now) drafts.set(room, { body: now, mention_user_ids: [], updated_at: '' });
    // When the other device has emptied the draft, it deletes the draft from the server a little later.
    else setTimeout(() => drafts.get(room) === draft && drafts.delete(room), 1000);
    // If the user has deleted a text on the other device, it may disappear from the composer on this device, so the
    // checks must not expect it there.
    if (now.includes(before)) return;
    const box = inMarkup(boxOf(chatId));
    const isSeen = before.includes(box);
    const isSent = (line: string) => sent.some(({ text, isTakenBack }) => !isTakenBack && text.includes(line));
    for (const each of typed) {
      const isGone = box.includes(each.line) ? isSeen : !isSent(each.line);
      if (each.chatId === chatId && before.includes(each.line) && isGone) each.isGivenUp = true;
    }
    for (const each of sent) {
      if (box && isSeen && each.chatId === chatId && before.includes(each.text)) each.isGivenUp = true;
    }
  };

  const signOutAndIn = async () => {
    leavePlans();
    page.dispatch(page.TarnisRealtimeActions.teardown());
    page.dispatch(page.authSliceActions.logout());
    page.dispatch({ type: 'navigation/resetStates' });
    await pass(below(3000));
    await signIn();
  };

  const group = [...company.rooms.values()].at(-1) as Room;
  const membership = group.members.get(userId) as Membership;
  let hasBeenOut = false;
  const letIn = () => {
    if (group.members.has(userId)) return;
    group.members.set(userId, membership);
    tellPerson(company, ann, 'room:restored', { room_id: group.id });
  };
  const ownMessage = group.messages[0] as Message;
  const correct = async () => {
    if (!group.members.has(userId)) return;
    const correction = { text: `Corrected ${number}-${++count}.`, at: Date.now() };
    log(`      "${correction.text}"`);
    corrections.push(correction);
    const { editText, dispatch, getState } = page;
    const isSignedIn = page.whileSignedIn(getState);
    const edit = { roomId: group.id, serverId: ownMessage.id, body: correction.text };
    const isTaken = await dispatch(editText(edit));
    if (!isTaken && isSignedIn()) corrections.length = 0;
  };

  const happenings: Record<string, () => unknown> = {
    'is taken out of a room': () => {
      corrections.length = 0;
      if (group.members.has(userId)) removeMember(company, group, membership);
      hasBeenOut = true;
    },
    'is let into that room again': letIn,
    'corrects a message': () => void correct(),
    'corrects it again': () => void correct(),
    'opens a chat': () => open(pick(chatIds)),
    'opens another chat': () => open(pick(chatIds)),
    types: type,
    'types more': type,
    'takes out a line': takeOut,
    'goes on writing on another device': () =>
      writeElsewhere((body) => `${body}\nElsewhere ${number}-${++count}.`.trim()),
    'writes something else on another device': () => writeElsewhere(() => `Elsewhere ${number}-${++count}.`),
    'sends the draft on another device': () =>
      writeElsewhere((text, room) => {
        if (text) sendMessage(company, room, ann, { text });
        sentElsewhere.push(text);
        return '';
      }),
    'comes back to the window': () => openChatId() && readDraft(),
    'sends a message': send,
    'sends another message': send,
    'sends one more': send,
    'sends line after line': async () => {
      for (let line = 0; line < 4; line += 1) {
        send();
        await pass(below(600));
      }
    },
    'picks a file': () => pickFile(openChatId() || pick(chatIds)),
    'picks and sends a file': () => {
      pickFile(openChatId());
      send();
    },
    'reloads the page while a file is sent': async () => {
      pickFile(openChatId());
      send();
      await pass(below(2000));
      endPage(false);
      await startPage();
    },
    'presses Enter twice': () => {
      send();
      if (boxOf(openChatId())) send();
    },
    'opens a thread': () => openThread(pick(roots)),
    'opens another thread': () => openThread(pick(roots)),
    'closes the thread': () => page.dispatch(page.closeThreadPanel()),
    'writes a reply': () =>
      page.getState().threads.panel && typeReply(page.getState().threads.panel?.rootServerId ?? 0),
    replies: sendReply,
    'replies again': sendReply,
    'replies with Enter pressed twice': () => {
      sendReply();
      sendReply({ isEmptyAllowed: false });
    },
    'replies with a file': () => {
      const rootId = page.getState().threads.panel?.rootServerId;
      if (!rootId || !roots.includes(rootId)) return;
      const fileObj = new File([`Content ${++count}`], `file-${number}-${count}.txt`, { type: 'text/plain' });
      const item: AttachmentItem = { type: 'filePathOther', id: String(count), fileObj };
      page.dispatch(page.setReplyFiles(draftKeyOf(rootId), [...replyFilesOf(rootId), item]));
      sendReply();
    },
    'answers a question': () => page.dispatch(page.answerComposerConfirm(random() < 0.7)),
    'posts a poll': () => {
      const chatId = openChatId();
      const roomId = page.getState().chats.byId.get(chatId)?.teamId;
      if (!page.getState().composer.poll) {
        page.dispatch(page.openPollDialog({ chatId, roomId }));
        polls.push(`Poll ${number}-${++count}?`);
      }
      return postPoll();
    },
    'clicks "Post poll" again': postPoll,
    'schedules the draft': schedule,
    'schedules with a double click': () => {
      schedule();
      schedule();
    },
    'cancels the upload': () => page.dispatch(page.cancelUploadsOf(openChatId())),
    'takes back what failed': () => {
      const [chatId, entries] = pick(Object.entries(page.getState().failedMessages.failedMessagesChats)) ?? [];
      if (!chatId || !entries?.length) return;
      const { msgObj } = pick(entries);
      for (const each of sent) if (each.text === msgObj.message) each.isTakenBack = true;
      log(`      "${msgObj.message}" of ${chatId}`);
      return page.dispatch(page.takeBackFailedMessage(chatId, msgObj.id));
    },
    'loses the push connection': () => tenant.dropPushConnections(),
    'loses the network': () => {
      tenant.isReachable = false;
      tenant.dropPushConnections();
    },
    'has the network back': () => {
      tenant.isReachable = true;
    },
    'marks the server down': () => page.dispatch(page.commonActions.setServerDown()),
    'marks the server up': () => page.dispatch(page.commonActions.setServerUP()),
    'has messages put off': () => queueSends(company, { times: 1 + below(2), delayMs: below(200_000) }),
    'has a message put off for ever': () => queueSends(company, { times: 1 }),
    'closes the lid right after sending': async () => {
      faults = Array(4).fill('is lost on the way');
      send();
      await pass(below(1000));
      for (const { clientUuid, status, args } of Object.values(page.getState().sendBar.pendingSends)) {
        if (status === 'sending' && !onItsWay.has(clientUuid)) overslept.set(clientUuid, args.message ?? '');
      }
      vi.setSystemTime(Date.now() + 1_800_000);
    },
    'reloads the page': async () => {
      endPage(false);
      await startPage();
    },
    'signs out and in again': signOutAndIn,
    'is signed out by the server, and signs in again': async () => {
      page.dispatch(page.authSliceActions.markSessionExpired());
      await signOutAndIn();
    },
    'is killed': async () => {
      // Text that was typed just before a crash is lost, so the checks must not expect it.
      const isKept = ({ at }: { at: number }) => at < Date.now() - 260;
      for (const lines of [typed, takenOut]) lines.push(...lines.splice(0).filter(isKept));
      if (!corrections.every(isKept)) corrections.length = 0;
      endPage(true);
      await startPage();
    },
  };
  const faultNames = [
    'is lost on the way',
    'is refused once it is stored',
    'loses its answer',
    'gets no answer',
    'arrives when nobody waits any more',
    'is answered late',
    'arrives twice',
    'is refused',
    'meets a broken server',
    'breaks the server once it is stored',
  ];

  const plannedIn = async (room: Room): Promise<string[]> => {
    const { listScheduledMessages } = await import('../server/chatService/composerExtras');
    const list = listScheduledMessages(page.getState().auth.sessionId, room.id);
    await pass(5000);
    return ((await list)?.scheduled_messages ?? []).map(({ body }) => String(body));
  };

  /**
   * True when the server has stored a message twice with the same files. Copies without the files are ignored, because
   * a failed upload can cause them.
   */
  const isTwice = (messages: Message[], { files: meant }: Written) => {
    const whole = messages.filter(({ files }) => files.length > 0 || meant.length === 0);
    return new Set(whole.map(({ files }) => String(files.map(({ name }) => name)))).size < whole.length;
  };

  const checkThread = async (when: string, rootId: number) => {
    openThread(rootId);
    await pass(8000);
    const { threads, sendBar } = page.getState();
    const fault = (text: string) => wrong.push(`${when}, thread ${rootId}: ${text}`);
    const place = { roomId: channel.id, rootServerId: rootId };
    for (const { message } of page.pendingReplies(sendBar.pendingSends, place, undefined)) {
      fault(`"${message}" is still being sent`);
    }
    const there = channel.messages.filter(({ inThread, parent }) => inThread && parent?.id === rootId);
    const box = replyBoxOf(rootId);
    const key = `thread:${draftKeyOf(rootId)}`;
    for (const each of sent.filter((one) => one.chatId === key)) {
      const { text, isGivenUp } = each;
      const isIt = (message: { text?: string; message?: string }) => (message.text ?? message.message) === text;
      const places = `on the server ${there.filter(isIt).length}, here ${threads.panel?.replies.filter(isIt).length}`;
      const isMissing = there.filter(isIt).length !== threads.panel?.replies.filter(isIt).length;
      const isLost = !isGivenUp && there.filter(isIt).length === 0 && !box.includes(text);
      if (isTwice(there.filter(isIt), each) || isMissing || isLost)
        fault(`"${text}": ${places}, in the box ${box.includes(text)}`);
    }
    for (const { line } of replies.filter((each) => each.rootId === rootId)) {
      const isSent = there.some(({ text }) => text.includes(line));
      if (!isSent && !box.includes(line)) fault(`"${line}" has vanished; the box is "${box}"`);
    }
    const found = [
      ...there.flatMap(({ files }) => files.map(({ name }) => name)),
      ...replyFilesOf(rootId).map(({ fileObj }) => fileObj.name),
    ];
    for (const name of sent.flatMap((each) => (each.chatId === key ? each.files : []))) {
      if (!found.includes(name)) fault(`${name} has vanished`);
    }
  };
  const checkPolls = (when: string) => {
    for (const question of polls) {
      const there = [...company.rooms.values()].flatMap(({ messages }) =>
        messages.filter(({ text }) => text === question),
      );
      if (there.length > 1) wrong.push(`${when}: ${question} was posted ${there.length} times`);
    }
  };
  /** A sent message must not remain a draft on another device, where it could be sent again. */
  const checkDraftsElsewhere = () => {
    for (const [room, { body }] of draftsOf(company, ann)) {
      const isSent = (line: string) => room.messages.some(({ text }) => text.includes(line));
      for (const { line, chatId, isGivenUp } of typed) {
        if (isGivenUp || chatId !== chatIdOf(room) || !body.includes(line) || isHeldElsewhere(line)) continue;
        if (isSent(line) && !boxOf(chatId).includes(line)) wrong.push(`"${line}" was sent, and is a draft elsewhere`);
      }
    }
  };
  /** Messages that one page has sent to the same chat or thread must arrive in the order in which they were written. */
  const checkOrder = () => {
    const all = [...company.rooms.values()].flatMap(({ messages }) => messages);
    const placeOf = ({ text }: Written) => all.findIndex((message) => message.text === text);
    // `delayed` contains JSON, so the text is escaped before it is compared.
    const isDelayed = (text: string) => delayed.some((body) => body.includes(JSON.stringify(text).slice(1, -1)));
    const isFree = ({ text }: Written) => isDelayed(text) || sentElsewhere.includes(text);
    const ordered = sent.filter((each) => each.page && placeOf(each) >= 0 && !isFree(each));
    for (const [index, each] of ordered.entries()) {
      const next = ordered.slice(index + 1).find(({ chatId, page: by }) => chatId === each.chatId && by === each.page);
      if (next && placeOf(next) < placeOf(each)) wrong.push(`"${next.text}" has overtaken "${each.text}"`);
    }
  };
  const checkCorrections = (when: string) => {
    const state = page.getState();
    const shown = [...state.messages.byId.rows()].find(({ serverId }) => serverId === ownMessage.id)?.message;
    const last = corrections.at(-1)?.text ?? ownMessage.text;
    if (last !== ownMessage.text || (shown ?? last) !== last)
      wrong.push(`${when}: "${last}" is "${ownMessage.text}" on the server and "${shown}" here`);
  };
  const check = async (when: string) => {
    for (const chatId of chatIds) {
      open(chatId);
      await pass(8000);
      // If the chat shows older messages, the latest ones are only loaded when the user scrolls down.
      if (page.getState().chats.byId.get(chatId)?.isBottomScroll) {
        void page.dispatch(page.refreshChatHistory());
        await pass(8000);
      }
      const state = page.getState();
      const chat = state.chats.byId.get(chatId);
      const shown = (chat?.messageIds ?? []).map((key) => state.messages.byId.get(key));
      const draft = inMarkup(page.draftHtmlOf(state, chatId));
      const picked = (chat?.multimediaMessageBody ?? []).map(({ fileObj }) => fileObj.name);
      const failed = state.failedMessages.failedMessagesChats[chatId] ?? [];
      const fault = (text: string) => wrong.push(`${when}, ${chatId}: ${text}`);
      for (const message of shown) {
        if (message?.messageStatus === 'sending') fault(`"${message.message}" is still being sent`);
      }
      for (const each of sent.filter((one) => one.chatId === chatId)) {
        const { text, isGivenUp, isTakenBack } = each;
        const there = roomOf(chatId).messages.filter((message) => message.text === text);
        const here = shown.filter((message) => message?.message === text);
        const inFailed = failed.filter(({ msgObj }) => msgObj.message === text);
        const isInDraft = draft.includes(text);
        const places = `on the server ${there.length}, here ${here.length}, failed ${inFailed.length}, in the draft ${isInDraft}`;
        if (sentElsewhere.includes(text)) continue;
        const mayStandTwice = here.length > 0 && isHeldElsewhere(text);
        if (isGivenUp || isTakenBack) {
          if (isTwice(there, each) || here.length !== there.length + inFailed.length)
            fault(`"${text}" was given up: ${places}`);
          continue;
        }
        // A message with files may appear twice: once as sent without its files, and once as failed with them.
        const isPartial = each.files.length > 0 && there.length === 1 && there[0]?.files.length === 0;
        if (isPartial && here.length === there.length + inFailed.length) continue;
        if (isTwice(there, each)) fault(`"${text}" stands twice: ${places}`);
        else if (there.length > 1 && here.length === there.length) continue;
        else if (there.length === 1 && (here.length !== 1 || !here[0]?.serverId || inFailed.length > 0)) {
          fault(`"${text}" was sent: ${places}`);
        } else if (there.length === 0 && here.length + Number(isInDraft && !mayStandTwice) !== 1)
          fault(`"${text}" was not sent: ${places}`);
        else if (there.length === 0 && here.length === 1 && !(here[0]?.isSendFailed && inFailed.length === 1)) {
          fault(`"${text}" is not marked as failed: ${places}`);
        }
      }
      const later = await plannedIn(roomOf(chatId));
      const texts = [
        ...roomOf(chatId).messages.map(({ text }) => text),
        ...failed.map(({ msgObj }) => msgObj.message),
        ...later,
      ];
      for (const text of new Set(planned)) {
        if (later.filter((each) => each === text).length > 1) fault(`"${text}" is planned twice`);
      }
      for (const { line } of typed.filter((each) => each.chatId === chatId && !each.isGivenUp)) {
        const isSent = texts.some((text) => text.includes(line));
        const isGivenUp = sent.some(
          (each) => (each.isGivenUp || each.isTakenBack || each.isSentAnew) && each.text.includes(line),
        );
        if (!isSent && !draft.includes(line)) fault(`"${line}" has vanished; the draft is "${draft}"`);
        if (isSent && !isGivenUp && !isHeldElsewhere(line) && draft.includes(line))
          fault(`"${line}" was sent, and stands in the composer again`);
      }
      for (const { line } of takenOut.filter((each) => each.chatId === chatId)) {
        const isElsewhere = isHeldElsewhere(line) || sent.some((each) => each.text.includes(line));
        if (draft.includes(line) && !isElsewhere) fault(`"${line}" was taken out, and stands there again`);
      }
      // A file that failed to upload returns to the composer and may be sent with another message, so the files of all
      // messages are searched.
      const there = roomOf(chatId).messages.flatMap((message) => message.files.map(({ name }) => name));
      const kept = failed.flatMap(({ funcArgs }) => (funcArgs.attachments ?? []).map(({ name }) => name));
      const found = new Set([...there, ...kept, ...picked]);
      // If the user was removed from the room, only the texts of unsent messages are kept, not their files.
      const isWhole = !hasBeenOut || chatId !== chatIdOf(group);
      for (const name of sent.flatMap((each) => (each.chatId === chatId ? each.files : []))) {
        if (isWhole && !found.has(name)) fault(`${name} has vanished`);
      }
    }
  };

  try {
    await startPage();
    for (let left = 10 + below(30); left > 0; left -= 1) {
      const [name, happen] = pick(Object.entries(happenings));
      if (random() < 0.4) faults = Array.from({ length: 1 + below(3) }, () => pick(faultNames));
      log(`${Date.now() % 10_000_000} ${name}`);
      await happen();
      await pass(below(pick([10, 200, 200, 3000, 60_000])));
    }
    await happenings['closes the lid right after sending']?.();
    await pass(below(60_000));
    log(`${Date.now() % 10_000_000} all is well again`);
    faults = [];
    letIn();
    tenant.isReachable = true;
    page.dispatch(page.commonActions.setServerUP());
    type();
    await pass(3000);
    // The request that deletes the draft of the sent message fails. The app must repeat this request even if the user
    // types nothing more.
    faults = ['', pick(['is lost on the way', 'meets a broken server'])];
    send();
    for (let asked = 0; asked < 5; asked += 1) {
      page.dispatch(page.answerComposerConfirm(true));
      await pass(10_000);
    }
    faults = [];
    await pass(700_000);
    checkDraftsElsewhere();
    // Sends the replies again that returned to their reply boxes after a failure. The server may already have them.
    for (const rootId of roots) {
      openThread(rootId);
      await pass(8000);
      sendReply({ isEmptyAllowed: false });
      await pass(8000);
      page.dispatch(page.answerComposerConfirm(true));
      await pass(20_000);
    }
    // Waits until the app has given up messages that the server has accepted but never stored.
    await pass(700_000);
    const hadPoll = page.getState().composer.poll !== null;
    await postPoll();
    await pass(20_000);
    const last = polls.at(-1);
    const isPosted = [...company.rooms.values()].some(({ messages }) => messages.some(({ text }) => text === last));
    if (hadPoll && !isPosted) wrong.push(`${last} was not posted`);
    await check('at the end');
    for (const rootId of roots) await checkThread('at the end', rootId);
    checkPolls('at the end');
    checkCorrections('at the end');
    checkOrder();
    if (wrong.length === 0) {
      endPage(random() < 0.5);
      await startPage();
      await pass(20_000);
      await check('after one more start');
      for (const rootId of roots) await checkThread('after one more start', rootId);
    }
    return wrong;
  } finally {
    endPage(true);
    await pass(2000);
    vi.clearAllTimers();
    // Mocks keep their calls in memory, and with them the whole simulated page.
    vi.resetAllMocks();
    vi.restoreAllMocks();
  }
}
