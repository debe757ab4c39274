import type { Company } from '../../../../tenant/company/Company';
import type { Person, Room } from '../../../../tenant/company/records';
import { MEMORY_HOST } from '../../../../tenant/testing/memoryTenant';
import { authSliceActions } from '../../../auth/authSlice';
import { bootstrapUnsupported } from '../../../bootstrap/desktopBootstrapSlice';
import '../../../chats/lifecycle/ChatsActions';
import { updateChat } from '../../../chats/lifecycle/chatUpdates';
import { loadChatNavigationPanelDataAsync } from '../../../chats/rooms/loadRoomList';
import { findChatByRoomId } from '../../../chats/store/findChatByRoomId';
import { KV } from '../../../foundation/KV';
import { AppNav } from '../../../foundation/session/AppNav';
import { store } from '../../../foundation/store/store';
import { selectChatId } from '../../../navigation/selectChatId';
import { TarnisRealtimeActions } from '../../../realtime/TarnisRealtimeActions';
import type { Chat } from '../../../server/chatAdapters/records';
import '../../../threads/joinRealtime';
import '../../reading/joinRealtime';
import { newestLoadedServerId } from '../../reading/hasNewest';
import { flushRoomRead, markRoomReadAsync } from '../../reading/readMarking';

const { dispatch, getState } = store;

/** The user's page. Its message list isn't rendered, so this class marks messages as read in its place. */
export class SessionPage {
  /** ID of the newest message that the user has seen in each room, keyed by room ID. */
  readonly shownUpTo = new Map<number, number>();
  /** The room whose newest messages are on the screen. */
  private shownRoomId: number | null | undefined;
  /** The chat that was last marked as read, and the number of its messages at that time. */
  private marked = '';
  private stopWatching = () => {};

  constructor(
    private readonly company: Company,
    readonly user: Person,
    private readonly log: (line: string) => void,
  ) {}

  start(): void {
    localStorage.clear();
    KV.api = { ipc: { send() {}, invoke: async () => null, on: () => () => {} } } as never;
    Object.assign(KV, { isOnFocus: true, isServerDown: false });
    dispatch({ type: 'navigation/resetStates' });
    AppNav.Set('domain', MEMORY_HOST);
    this.stopWatching = store.subscribe(this.markShownRoom);
    this.signIn();
  }

  stop(): void {
    this.stopWatching();
    dispatch(TarnisRealtimeActions.teardown());
  }

  private signIn(): void {
    const { access_token: sessionId } = this.company.sessions.open(this.user);
    const credentials = { sessionId, currentUserId: this.user.id, isLoggedIn: true, domain: MEMORY_HOST };
    dispatch(authSliceActions.setCredentials(credentials));
    dispatch(bootstrapUnsupported());
    void dispatch(loadChatNavigationPanelDataAsync());
    dispatch(TarnisRealtimeActions.bootstrap());
  }

  signOutAndIn(): void {
    dispatch(TarnisRealtimeActions.teardown());
    dispatch({ type: 'navigation/resetStates' });
    this.signIn();
  }

  get openChat(): Chat | undefined {
    return getState().chats.byId.get(getState().navigation.selectedChatId);
  }

  get openRoom(): Room | undefined {
    return this.company.rooms.get(Number(this.openChat?.teamId));
  }

  open(room: Room): void {
    this.log(`  opens ${room.id}`);
    this.click();
    dispatch(selectChatId(findChatByRoomId(getState(), room.id)?.id ?? ''));
  }

  /** Imitates a click, which also gives the window the focus. */
  click(): void {
    if (!KV.isOnFocus) this.focus(true);
  }

  /** Gives the window the focus, or takes it away. */
  focus(isOnFocus: boolean): void {
    KV.isOnFocus = isOnFocus;
    this.recordShown();
    dispatch((isOnFocus ? markRoomReadAsync : flushRoomRead)(this.openChat?.teamId));
  }

  /** The open chat if its newest messages are loaded. */
  private get chatAtEnd(): Chat | undefined {
    const chat = this.openChat;
    return chat && chat.messageIds.length > 0 && !chat.isBottomScroll && !chat.isDirty ? chat : undefined;
  }

  private recordShown(): void {
    const roomId = this.chatAtEnd?.teamId;
    if (!roomId || !KV.isOnFocus) return;
    const newest = newestLoadedServerId(getState(), roomId) ?? 0;
    this.shownUpTo.set(roomId, Math.max(newest, this.shownUpTo.get(roomId) ?? 0));
  }

  /** Called after each change of the store. Marks the open room as read when it shows new messages. */
  private readonly markShownRoom = (): void => {
    this.recordShown();
    const chat = this.chatAtEnd;
    if (chat?.teamId !== this.shownRoomId) {
      const leftRoomId = this.shownRoomId;
      this.shownRoomId = chat?.teamId;
      dispatch(flushRoomRead(leftRoomId));
    }
    if (chat?.isShowNewMessageText) dispatch(updateChat({ id: chat.id, isShowNewMessageText: false }));
    const shown = chat ? `${chat.id} ${chat.messageIds.length}` : '';
    if (shown === this.marked) return;
    this.marked = shown;
    if (chat) dispatch(markRoomReadAsync(chat.teamId));
  };
}
