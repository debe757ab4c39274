/*
 * Drives a simulated chat session by chance: a caller looks up an entry of `byName` and runs it.
 * Actions of somebody else change the tenant's company directly, so the app learns of them only
 * through its connection to the server. Actions of the user go through the app's store or the
 * page, as clicks in the app would. Failures are queued on the session network, which uses them up
 * as matching requests arrive. Targets are picked from the state at that moment, and an action
 * that finds no suitable one does nothing. Sent texts and faults are collected for a later check.
 */
import {
  addReaction,
  deleteMessage,
  editMessage,
  removeReaction,
  sendMessage,
} from '../../../../tenant/chat/changeMessages';
import type { Message, Person, Room } from '../../../../tenant/company/records';
import type { Chance } from '../../../../tenant/demoData/chance';
import type { MemoryTenant } from '../../../../tenant/testing/memoryTenant';
import { subscribeHoveredRoom } from '../../../chats/rows/subscribeHoveredRoom';
import { findChatByRoomId } from '../../../chats/store/findChatByRoomId';
import { sendWritten } from '../../../composer/send/sendWritten';
import { whileSignedIn } from '../../../foundation/session/sessionLife';
import { store } from '../../../foundation/store/store';
import { commonActions } from '../../../server/connectivity/commonActions';
import { openThreadPanel } from '../../../threads/openThreadPanel';
import {
  deleteThreadMessageAsync,
  editThreadMessageAsync,
  toggleThreadReactionAsync,
} from '../../../threads/threadMessageThunks';
import { deleteMessageAsyncTarnis } from '../../changes/deleteMessagesAsync';
import { editMessageAsyncTarnis } from '../../changes/editMessageAsyncTarnis';
import { openRoomAtMessage } from '../../links/openRoomAtMessage';
import { hasReacted } from '../../reactions/hasReacted';
import { addReactionAsyncTarnis, removeReactionAsyncTarnis } from '../../reactions/messageReactions';
import { markAllConvsAsRead } from '../../reading/markConversationsRead';
import { markUnreadAsync } from '../../reading/markUnreadAsync';
import { jumpToServerMessageInChat } from '../jumpToMessage';
import { loadMoreHistoryDataAsync, refreshChatHistory } from '../loadHistory';
import type { SessionNetwork } from './SessionNetwork';
import type { SessionPage } from './SessionPage';

const { dispatch, getState } = store;

/** What can happen in a session: actions of the user and of somebody else, and network failures. */
export class SessionActions {
  /** Texts that the user has sent in the open chat. They must stay visible. */
  sentTexts: string[] = [];
  private readonly rooms: readonly Room[];
  /** The room with the threads. */
  private readonly channel: Room;

  constructor(
    private readonly chance: Chance,
    private readonly tenant: MemoryTenant,
    private readonly somebody: Person,
    private readonly network: SessionNetwork,
    private readonly page: SessionPage,
    private readonly faults: string[],
  ) {
    // The list of rooms is fixed here, but its entries are the tenant's own room objects, so later
    // messages are visible through them.
    this.rooms = [...tenant.company.rooms.values()];
    // The cast presumes a tenant with at least one room. The first is the one that was added to
    // the map first.
    this.channel = this.rooms[0] as Room;
  }

  /** All actions, keyed by their names in the log. Frequent ones have several names. */
  readonly byName: Record<string, () => unknown> = {
    writes: () => this.receiveMessages(1 + this.below(3)),
    'writes again': () => this.receiveMessages(1),
    sends: () => this.send(),
    'writes a lot': () => this.receiveMessages(40 + this.below(80)),
    // An edited message no longer starts with `Said `, so this can also take a message out of
    // `threadRoots`.
    edits: () => this.changeAnyMessage((message) => editMessage(this.company, message, `Edited ${this.below(1000)}`)),
    deletes: () => this.changeAnyMessage((message) => deleteMessage(this.company, message)),
    points: () => this.pointAtRoom(),
    clicks: () => this.page.open(this.pick(this.rooms)),
    'clicks again': () => this.page.open(this.pick(this.rooms)),
    'scrolls up': () => dispatch(loadMoreHistoryDataAsync()),
    'scrolls down': () => dispatch(loadMoreHistoryDataAsync(true)),
    jumps: () => this.jump(),
    'follows a link': () => this.followLink(),
    'marks unread': () => this.markUnread(),
    'edits own': () => this.editOwn(this.pickOwnKey(), 'Mine'),
    'deletes own': () => this.deleteOwn(),
    'is refused a reading': () => this.planLoadErrors(),
    'corrects twice': () => {
      // The key is picked once, so that both edits hit the same message. Neither is awaited: the
      // second starts while the first may still be under way, which tests that their order is
      // kept.
      const key = this.pickOwnKey();
      for (const text of ['Once', 'Twice']) void this.editOwn(key, text);
    },
    reacts: () => this.react(),
    'somebody reacts': () =>
      this.changeAnyMessage((message) => {
        // A draw of 0.59 adds the reaction, one of 0.6 removes it.
        const change = this.chance.next() < 0.6 ? addReaction : removeReaction;
        change(this.company, message, this.somebody, this.pick(['👍', '🎉']));
      }),
    'opens a thread': () => this.openThread(),
    'somebody replies': () => this.receiveReply(),
    'somebody changes a reply': () => this.changeAnyReply(),
    'changes a reply': () => this.changeOwnReply(),
    'has a change go wrong': () => {
      const count = 1 + this.below(3);
      // Replaces failures that are still queued. `lost` stands twice in the list of five, which
      // gives it more weight than any one status code.
      this.network.changeErrors = Array.from({ length: count }, () => this.pick(['lost', 'lost', 403, 429, 503]));
    },
    'marks all read': () => dispatch(markAllConvsAsRead()),
    'signs out and in again': () => this.chance.next() >= 0.7 && this.page.signOutAndIn(),
    'looks away': () => this.page.focus(false),
    'looks back': () => this.page.focus(true),
    'loses the push connection': () => this.tenant.dropPushConnections(),
    'finds the server busy after a loss': () => {
      // The failures are queued before the connections drop, so that the requests the app makes in
      // response already meet them.
      this.planLoadErrors();
      this.tenant.dropPushConnections();
    },
    'loses the network': () => {
      // Set before the drop, so that whatever reacts to the lost connection already finds the
      // tenant unreachable.
      this.tenant.isReachable = false;
      this.tenant.dropPushConnections();
    },
    'has the network back': () => {
      this.tenant.isReachable = true;
    },
    'marks the server down': () => dispatch(commonActions.setServerDown()),
    'marks the server up': () => dispatch(commonActions.setServerUP()),
  };

  private get company() {
    return this.tenant.company;
  }

  private below(limit: number): number {
    return this.chance.below(limit);
  }

  /**
   * The return type doesn't show the case of an empty list, so callers that may pass one check the
   * result before they use it.
   */
  private pick<Item>(items: readonly Item[]): Item {
    return this.chance.pick(items);
  }

  /** Prefers the latest messages, which the app has usually loaded. */
  private pickMessage(room: Room): Message | undefined {
    // The index runs from -1 to -8. In a room with three messages, -5 finds nothing, and the
    // caller gets undefined.
    return this.chance.next() < 0.7 ? room.messages.at(-1 - this.below(8)) : this.pick(room.messages);
  }

  /** Returns the key of one of the user's latest messages in the open chat. */
  private pickOwnKey(): string | undefined {
    const keys = this.page.openChat?.messageIds.slice(-6) ?? [];
    // Filters after the cut to six keys, so there may be no own message left, even if the chat has
    // older ones.
    return this.pick(keys.filter((key) => getState().messages.byId.get(key)?.userId === this.page.user.id));
  }

  /** Somebody writes messages in a room. */
  private receiveMessages(count: number): void {
    // Picked once for the whole batch, so that all its messages land in the same room.
    const room = this.pick(this.rooms);
    for (let left = count; left > 0; left -= 1) {
      sendMessage(this.company, room, this.somebody, { text: `New ${this.below(1000)}` });
    }
  }

  /** Changes any message on the server. */
  private changeAnyMessage(change: (message: Message) => void): void {
    const message = this.pickMessage(this.pick(this.rooms));
    if (message) change(message);
  }

  private send(): void {
    const { id: chatId, teamId, isGroupChat, isBottomScroll } = this.page.openChat ?? {};
    if (!chatId || !teamId) return;
    const message = `Sent ${this.below(1_000_000)}`;
    // Recorded whether or not the send succeeds. `vanishedFaults` only reports texts that the
    // server has, so a failed send does no harm here.
    this.sentTexts.push(message);
    dispatch(sendWritten({ fromUserId: this.page.user.id, chatId, teamId, isGroupChat, message, items: [] }));
    // The flag was read before the send. It means that the newest messages aren't loaded, so the
    // history is refreshed to bring the chat to its end, where the sent message belongs.
    if (isBottomScroll) dispatch(refreshChatHistory());
  }

  private pointAtRoom(): void {
    const chat = findChatByRoomId(getState(), this.pick(this.rooms).id);
    if (chat) subscribeHoveredRoom(chat);
  }

  private jump(): void {
    const { openChat, openRoom } = this.page;
    const message = openRoom && this.pickMessage(openRoom);
    if (openChat && message) dispatch(jumpToServerMessageInChat(openChat.id, message.id));
  }

  private followLink(): void {
    const room = this.pick(this.rooms);
    // The click comes first, so that the window has the focus by the time the room opens.
    this.page.click();
    dispatch(openRoomAtMessage({ roomId: room.id, messageId: this.pickMessage(room)?.id, logTag: '' }));
  }

  private markUnread(): void {
    const room = this.pick(this.rooms);
    // Takes the newest message by somebody else outside threads. Authors are compared as objects,
    // so `somebody` must be the tenant's own record.
    const message = room.messages.findLast(({ author, threadOnly }) => author === this.somebody && !threadOnly);
    if (message) dispatch(markUnreadAsync({ roomId: room.id, serverId: message.id }));
  }

  /** Reports a fault if the app gives up the edit because the server is busy. */
  private async editOwn(messageId: string | undefined, text: string): Promise<void> {
    const body = `${text} ${this.below(1000)}`;
    // A message without a server ID isn't known to be on the server yet, so there is nothing to
    // edit there.
    if (!messageId || !getState().messages.byId.get(messageId)?.serverId) return;
    // Taken before the await, so that an edit cut short by signing out isn't reported as a fault.
    const isSignedIn = whileSignedIn(getState);
    // Also read before the await, since the user may open another chat in the meantime.
    const roomId = this.page.openChat?.teamId as number;
    const isTaken = await dispatch(editMessageAsyncTarnis({ messageId, roomId, body }));
    // Example: a 429 puts the request's body into the network's set, and a repeat that gets any
    // other outcome takes it out. The text is thus still found only if the app stopped after a
    // 429. An edit refused with 403 is no fault.
    if (!isTaken && this.network.isRejectedAsBusy(body) && isSignedIn()) {
      this.faults.push(`${body} was given up, since the server was busy`);
    }
  }

  private deleteOwn(): void {
    const messageId = this.pickOwnKey();
    const roomId = this.page.openChat?.teamId as number;
    // Unlike `editOwn`, this doesn't ask for a server ID, so a message that exists only in the app
    // can be deleted too.
    if (messageId) dispatch(deleteMessageAsyncTarnis({ messageId, roomId }));
  }

  /** Lets the next one to five requests for messages fail. */
  private planLoadErrors(): void {
    const count = 1 + this.below(5);
    // One entry is used up by each GET request for messages, from the front. A new plan replaces
    // what is left of the old one.
    this.network.loadErrors = Array.from({ length: count }, () => this.pick([429, 500, 503]));
  }

  /** The user clicks one to three times on a reaction. Each click adds the reaction, or removes it again. */
  private react(): void {
    const { openChat, user } = this.page;
    const messageId = this.pick(openChat?.messageIds.slice(-6) ?? []);
    const reaction = this.pick(['👍', '🎉']);
    const request = { messageId, reaction, userId: user.id, roomId: openChat?.teamId as number };
    for (let clicks = 1 + this.below(3); clicks > 0; clicks -= 1) {
      // Read anew for each click, because the click before may have changed the store. If changes
      // show at once, three clicks on a new reaction add, remove and add it.
      const isMine = hasReacted(getState().messages.byId.get(messageId)?.reactions ?? [], reaction, user.id);
      if (messageId) dispatch((isMine ? removeReactionAsyncTarnis : addReactionAsyncTarnis)(request));
    }
  }

  /** The last two messages that were there from the start and have not been edited. Only their threads are used. */
  private get threadRoots(): Message[] {
    // Worked out at each use: with `Said 1`, `Said 2` and `Said 3` the roots are 2 and 3, but once
    // 3 is edited they are 1 and 2. Replies start with `Reply ` and never match.
    return this.channel.messages.filter(({ text }) => text.startsWith('Said ')).slice(-2);
  }

  private openThread(): void {
    const { id: roomId } = this.channel;
    // Both IDs are empty while the app is still loading the rooms. The thread is opened then, too.
    const chatId = findChatByRoomId(getState(), roomId)?.id ?? '';
    if (getState().navigation.selectedChatId !== chatId) return;
    const root = this.threadRoots[this.below(2)];
    if (root) dispatch(openThreadPanel({ chatId, roomId, messageServerId: root.id }));
  }

  /** One of the two people replies in a thread. If it is the user, they do so on another device. */
  private receiveReply(): void {
    const root = this.threadRoots[this.below(2)];
    // `threadOnly` keeps the reply out of the room's main list, which `roomFaults` compares
    // without such messages.
    const draft = { text: `Reply ${this.below(1000)}`, parent: root, inThread: true, threadOnly: true };
    if (root) sendMessage(this.company, this.channel, this.pick([this.page.user, this.somebody]), draft);
  }

  private changeAnyReply(): void {
    // Only the older of the two roots is used here, so replies to the other one stay as they were
    // sent.
    const reply = this.pick(this.threadRoots[0]?.replies ?? []);
    if (!reply) return;
    if (this.chance.next() < 0.5) deleteMessage(this.company, reply);
    else editMessage(this.company, reply, `Edited ${this.below(1000)}`);
  }

  private changeOwnReply(): void {
    const { panel } = getState().threads;
    // Picks from the replies in the open panel, not from the server's, so the user can only change
    // what the app has loaded.
    const reply = this.pick(panel?.replies.filter(({ userId }) => userId === this.page.user.id) ?? []);
    const serverId = reply?.serverId;
    if (!panel || !serverId) return;
    const change = this.below(3);
    if (change === 0) dispatch(deleteThreadMessageAsync({ serverId }));
    else if (change === 1) dispatch(toggleThreadReactionAsync({ serverId, emoji: '👍' }));
    else dispatch(editThreadMessageAsync({ roomId: panel.roomId, serverId, body: `Mine ${this.below(1000)}` }));
  }
}
