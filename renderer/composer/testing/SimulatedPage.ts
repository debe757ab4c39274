import type { Message, Person, Room } from '../../../tenant/company/records';
import { MEMORY_HOST, type MemoryTenant } from '../../../tenant/testing/memoryTenant';
import { type App, loadApp, removeListeners } from './loadApp';
import { pass, type Scenario } from './Scenario';

const ipc = { send() {}, invoke: async () => null, on: () => () => {} };

/** Returns the text of a draft, which is stored as HTML. */
export const textOf = (html: string) => html.replaceAll('<br>', '\n').trim();

/** The user's page: its start and end, and what its composers contain. */
export class SimulatedPage {
  app = undefined as never as App;
  readonly rooms: Room[];
  readonly chatIds: string[];
  /** The channel with the threads. */
  readonly channel: Room;
  /** Server IDs of the messages whose threads the user opens. */
  readonly rootIds: number[];
  /** The group from which the user is removed at times. */
  readonly group: Room;
  /** A message of the user in this group, which they edit. */
  readonly ownMessage: Message;

  constructor(
    private readonly scenario: Scenario,
    private readonly tenant: MemoryTenant,
    readonly user: Person,
  ) {
    this.rooms = [...tenant.company.rooms.values()];
    this.chatIds = this.rooms.map(this.chatIdOf);
    this.channel = this.rooms[0] as Room;
    this.rootIds = this.channel.messages.map(({ id }) => id);
    this.group = this.rooms.at(-1) as Room;
    this.ownMessage = this.group.messages[0] as Message;
  }

  async start(): Promise<void> {
    this.app = await loadApp();
    await this.signIn();
  }

  /**
   * Simulates the end of a page, for example by a reload. `isKilled` means a crash, in which the latest text is lost.
   */
  end({ isKilled = false } = {}): void {
    const { app } = this;
    this.scenario.recordEndOfPage();
    if (!isKilled) app.dispatch(app.saveTypedDrafts());
    // Stops the old page from saving drafts and receiving realtime events.
    app.stopSavingDrafts();
    app.resetDraftSync();
    app.tarnisPusher.disconnect();
    // Removes the user ID, because `endSession` would otherwise delete stored drafts, as at a sign-out.
    localStorage.removeItem('UserID');
    app.KV.AppConf = undefined;
    app.endSession();
    removeListeners();
  }

  async restart(): Promise<void> {
    this.end();
    await this.start();
  }

  async crash(): Promise<void> {
    this.scenario.recordCrash();
    this.end({ isKilled: true });
    await this.start();
  }

  private async signIn(): Promise<void> {
    const { dispatch, KV, authSliceActions, ...app } = this.app;
    const userId = this.user.id;
    KV.api = { ipc, webUtils: { getPathForFile: () => '' } } as never;
    Object.assign(KV, { isOnFocus: true, isServerDown: false });
    const { access_token: sessionId, refresh_token: RefreshToken } = this.tenant.company.sessions.open(this.user);
    const session = { domain: MEMORY_HOST, SessionId: sessionId, RefreshToken, UserID: String(userId) };
    for (const [key, value] of Object.entries(session)) localStorage.setItem(key, value);
    KV.AppConf = undefined;
    const credentials = { sessionId, isLoggedIn: true, sessionExpired: false, currentUserId: userId };
    dispatch(authSliceActions.setCredentials({ ...credentials, domain: MEMORY_HOST }));
    dispatch(app.bootstrapUnsupported());
    void dispatch(app.startSavingUnsent());
    void dispatch(app.loadChatNavigationPanelDataAsync());
    void dispatch(app.TarnisRealtimeActions.bootstrap());
    await pass(this.scenario.chance.below(4000));
  }

  async signOutAndIn(): Promise<void> {
    const { app } = this;
    this.scenario.recordEndOfPage();
    app.dispatch(app.TarnisRealtimeActions.teardown());
    app.dispatch(app.authSliceActions.logout());
    app.dispatch({ type: 'navigation/resetStates' });
    await pass(this.scenario.chance.below(3000));
    await this.signIn();
  }

  /**
   * Signs in again if the app has ended the session. This can happen when the computer sleeps while the app is renewing
   * its session token.
   */
  async signInIfEnded(): Promise<void> {
    if (!this.app.getState().auth.isLoggedIn) await this.signOutAndIn();
  }

  /** True when the page can't reach the server, or believes so. */
  get isCutOff(): boolean {
    return this.app.getState().common.serverDown || !this.tenant.isReachable;
  }

  readonly chatIdOf = (room: Room) => (room.kind === 'direct' ? 'P2' : `G${room.id}`);

  roomOf(chatId: string): Room {
    return this.rooms.find((room) => this.chatIdOf(room) === chatId) as Room;
  }

  /** ID of the open chat, or an empty string. */
  get openChatId(): string {
    return this.app.getState().navigation.selectedChatId;
  }

  chat(chatId: string) {
    return this.app.getState().chats.byId.get(chatId);
  }

  /** Returns the HTML in the composer of a chat, whether or not the chat is open. */
  draftOf(chatId: string): string {
    return this.app.draftHtmlOf(this.app.getState(), chatId);
  }

  /** Changes the text of a chat's composer, as if the user had typed it. */
  write(chatId: string, html: string): void {
    const { app } = this;
    const roomId = this.chat(chatId)?.teamId;
    app.dispatch(app.saveTypedSoon(chatId, html));
    app.dispatch(app.scheduleDraftSave({ chatId, roomId, html }));
  }

  /**
   * True when Enter has no effect, because files are uploading or the user must first confirm a message. `placeKey` is
   * the ID of a chat or the key of a thread.
   */
  isBusy(placeKey: string): boolean {
    const { app } = this;
    return app.selectChatMediaProgress(app.getState(), placeKey).isUploading || app.isUserConfirming(placeKey);
  }

  /** Key of a thread's draft. */
  replyKeyOf(rootId: number): string {
    return `${this.channel.id}:${rootId}`;
  }

  /** Returns the text in the reply box of a thread, whether or not the thread is open. */
  replyOf(rootId: number): string {
    const drafts = this.app.readThreadDrafts(`${MEMORY_HOST}|${this.user.id}`, Date.now());
    return drafts[this.replyKeyOf(rootId)]?.body ?? '';
  }

  replyFilesOf(rootId: number) {
    return this.app.selectReplyBox(this.app.getState(), this.replyKeyOf(rootId)).files;
  }
}
