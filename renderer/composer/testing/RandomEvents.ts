/*
 * Drives the simulated user, page, network and tenant through a table of named events, each a
 * closure that takes no arguments. Random choices come from the shared `Scenario`, and waits run
 * on simulated time. Events that act behind the page's back also write to the scenario what they
 * did, for example texts held or sent on another device, removal from a room, or messages caught
 * by sleep. `SendingChecks` reads those records later to decide which states of the server and
 * composer are acceptable, so an event that changes the tenant without recording it can cause
 * false faults.
 */
import { vi } from 'vitest';
import { sendMessage } from '../../../tenant/chat/changeMessages';
import { removeMember } from '../../../tenant/chat/changeRooms';
import { draftsOf } from '../../../tenant/chat/drafts';
import { notifyPerson } from '../../../tenant/chat/events';
import { delaySends } from '../../../tenant/chat/sendQueue';
import type { Membership, Room } from '../../../tenant/company/records';
import type { MemoryTenant } from '../../../tenant/testing/memoryTenant';
import { pass, type Scenario } from './Scenario';
import type { SimulatedNetwork } from './SimulatedNetwork';
import { type SimulatedPage, textOf } from './SimulatedPage';
import type { SimulatedUser } from './SimulatedUser';

/** What can happen in a scenario: actions of the user here and on another device, and failures of all kinds. */
export class RandomEvents {
  /**
   * Kept from the start because `returnToGroup` needs the record after the room's member map has
   * lost it.
   */
  private readonly membership: Membership;

  constructor(
    private readonly scenario: Scenario,
    private readonly tenant: MemoryTenant,
    private readonly network: SimulatedNetwork,
    private readonly page: SimulatedPage,
    private readonly user: SimulatedUser,
  ) {
    // The cast holds only if the user is already a member of the group when this object is
    // constructed.
    this.membership = page.group.members.get(page.user.id) as Membership;
  }

  /** All events, keyed by their names in the log. Frequent ones have several names. */
  readonly byName: Record<string, () => unknown> = {
    'is taken out of a room': () => this.removeFromGroup(),
    'is let into that room again': () => this.returnToGroup(),
    'corrects a message': () => void this.user.editMessage(),
    'corrects it again': () => void this.user.editMessage(),
    'opens a chat': () => this.user.openChat(this.pick(this.page.chatIds)),
    'opens another chat': () => this.user.openChat(this.pick(this.page.chatIds)),
    types: () => this.user.type(),
    'types more': () => this.user.type(),
    'takes out a line': () => this.user.deleteLine(),
    'goes on writing on another device': () =>
      this.writeElsewhere((body) => `${body}\nElsewhere ${this.scenario.nextNumber()}.`.trim()),
    'writes something else on another device': () =>
      this.writeElsewhere(() => `Elsewhere ${this.scenario.nextNumber()}.`),
    'sends the draft on another device': () => this.writeElsewhere((body, room) => this.sendElsewhere(body, room)),
    'comes back to the window': () => this.page.openChatId && this.user.loadDraft(),
    'sends a message': () => this.user.send(),
    'sends another message': () => this.user.send(),
    'sends one more': () => this.user.send(),
    'sends line after line': () => this.sendLineAfterLine(),
    'picks a file': () => this.user.pickFile(this.page.openChatId || this.pick(this.page.chatIds)),
    'picks and sends a file': () => this.sendFile(),
    'reloads the page while a file is sent': async () => {
      this.sendFile();
      // `sendFile` does not wait for the upload, so this random pause decides how far the sending
      // has come when the page restarts.
      await pass(this.below(2000));
      await this.page.restart();
    },
    'presses Enter twice': () => {
      this.user.send();
      // The second press happens only if the first one left text in the composer.
      if (this.page.draftOf(this.page.openChatId)) this.user.send();
    },
    'opens a thread': () => this.user.openThread(this.pick(this.page.rootIds)),
    'opens another thread': () => this.user.openThread(this.pick(this.page.rootIds)),
    'closes the thread': () => this.app.dispatch(this.app.closeThreadPanel()),
    'writes a reply': () => this.user.typeReply(),
    replies: () => this.user.reply(),
    'replies again': () => this.user.reply(),
    'replies with Enter pressed twice': () => {
      this.user.reply();
      this.user.reply({ canType: false });
    },
    'replies with a file': () => this.user.replyWithFile(),
    'answers a question': () => this.user.confirm(this.scenario.chance.next() < 0.7),
    'posts a poll': () => this.user.createPoll(),
    'clicks "Post poll" again': () => this.user.postPoll(),
    'schedules the draft': () => this.user.schedule(),
    'schedules with a double click': () => {
      this.user.schedule();
      this.user.schedule();
    },
    'cancels the upload': () => this.app.dispatch(this.app.cancelUploadsOf(this.page.openChatId)),
    'takes back what failed': () => this.user.takeBackFailed(),
    'loses the push connection': () => this.tenant.dropPushConnections(),
    'loses the network': () => {
      this.tenant.isReachable = false;
      // The tenant is already unreachable when the connections drop, so an attempt to reconnect
      // fails too.
      this.tenant.dropPushConnections();
    },
    'has the network back': () => {
      // Only reachability returns here. The dropped push connections are not restored by this
      // event.
      this.tenant.isReachable = true;
    },
    'marks the server down': () => this.app.dispatch(this.app.commonActions.setServerDown()),
    'marks the server up': () => this.app.dispatch(this.app.commonActions.setServerUP()),
    'has messages put off': () =>
      delaySends(this.tenant.company, { times: 1 + this.below(2), delayMs: this.below(200_000) }),
    'has a message put off for ever': () => delaySends(this.tenant.company, { times: 1 }),
    'closes the lid right after sending': () => this.sleepAfterSending(),
    'reloads the page': () => this.page.restart(),
    'signs out and in again': () => this.page.signOutAndIn(),
    'is signed out by the server, and signs in again': () => {
      this.app.dispatch(this.app.authSliceActions.markSessionExpired());
      return this.page.signOutAndIn();
    },
    'is killed': () => this.page.crash(),
  };

  private get app() {
    return this.page.app;
  }

  /**
   * Random numbers must come from the scenario's seeded source, because a run could not be
   * repeated from its seed otherwise.
   */
  private below(limit: number): number {
    return this.scenario.chance.below(limit);
  }

  private pick<Item>(items: readonly Item[]): Item {
    return this.scenario.chance.pick(items);
  }

  private removeFromGroup(): void {
    const { group, user } = this.page;
    // With no edits recorded, `checkEdits` takes the text on the server as the expected one.
    this.scenario.edits.length = 0;
    if (group.members.has(user.id)) removeMember(this.tenant.company, group, this.membership);
    // Stays true after the user returns, and makes `checkFiles` skip this room.
    this.scenario.wasRemoved = true;
  }

  returnToGroup(): void {
    const { group, user } = this.page;
    // This event can come up without an earlier removal, and then there is nobody to let in or
    // notify.
    if (group.members.has(user.id)) return;
    // The membership is back before the notification goes out, so a page that reacts to it finds
    // the user in the room.
    group.members.set(user.id, this.membership);
    notifyPerson(this.tenant.company, user, 'room:restored', { room_id: group.id });
  }

  /** Simulates a change of a room's draft on another device, which saves it on the server. */
  private writeElsewhere(change: (body: string, room: Room) => string): void {
    const { page, scenario } = this;
    const room = this.pick(page.rooms);
    const chatId = page.chatIdOf(room);
    const drafts = draftsOf(this.tenant.company, page.user);
    const draft = drafts.get(room);
    const before = draft?.body ?? '';
    // Call `change` only once: it may use up a number or really send a message.
    const now = change(before, room);
    scenario.log(`      ${chatId}: "${before}" becomes "${now}"`);
    scenario.heldElsewhere.push(before);
    // Saving stores a new object. The delayed deletion below compares identities, so a draft saved
    // within that second survives.
    if (now) drafts.set(room, { body: now, mention_user_ids: [], updated_at: '' });
    // When the other device has emptied the draft, it deletes the draft from the server a little later.
    else setTimeout(() => drafts.get(room) === draft && drafts.delete(room), 1000);
    // Going from "A" to "A\nElsewhere 7-3." keeps the old text, so nothing is recorded. Going from
    // "A" to "Elsewhere 7-3." drops it, and the checks must no longer expect "A" in the composer.
    if (!now.includes(before)) scenario.recordDeletedElsewhere(before, chatId, textOf(page.draftOf(chatId)));
  }

  /** Sends the draft of a room on another device. Returns the rest of the draft, which is empty. */
  private sendElsewhere(text: string, room: Room): string {
    if (text) sendMessage(this.tenant.company, room, this.page.user, { text });
    // `checkMessage` and `checkOrder` leave out texts listed here, since the page did not send
    // them alone.
    this.scenario.sentElsewhere.push(text);
    return '';
  }

  private async sendLineAfterLine(): Promise<void> {
    for (let line = 0; line < 4; line += 1) {
      this.user.send();
      // The short random gaps let a send start while earlier ones may be unfinished, which puts
      // the order tested by `checkOrder` at risk.
      await pass(this.below(600));
    }
  }

  private sendFile(): void {
    this.user.pickFile(this.page.openChatId);
    this.user.send();
  }

  /** Closes the lid of the computer, which sleeps for half an hour. */
  async sleepAfterSending(): Promise<void> {
    // The faults are set before the send so that its requests meet them. The assignment replaces
    // any faults still queued.
    this.network.faults = Array(4).fill('is lost on the way');
    this.user.send();
    await pass(this.below(1000));
    for (const { clientUuid, status, args } of Object.values(this.app.getState().sendBar.pendingSends)) {
      // A message whose request is still under way may yet arrive, so only those waiting without a
      // request are recorded as overslept.
      if (status === 'sending' && !this.network.onItsWay.has(clientUuid))
        this.scenario.overslept.set(clientUuid, args.message ?? '');
    }
    // Moves the clock by 1,800,000 ms, which is 30 minutes, without running the timers in between,
    // as on a sleeping computer. `pass` would fire them all.
    vi.setSystemTime(Date.now() + 1_800_000);
  }
}
