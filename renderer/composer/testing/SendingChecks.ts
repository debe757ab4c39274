import { draftsOf } from '../../../tenant/chat/drafts';
import type { Company } from '../../../tenant/company/Company';
import type { Message, Room } from '../../../tenant/company/records';
import { pass, type Scenario, type SentMessage } from './Scenario';
import type { SimulatedNetwork } from './SimulatedNetwork';
import { type SimulatedPage, textOf } from './SimulatedPage';
import type { SimulatedUser } from './SimulatedUser';

type Report = (fault: string) => void;
type ShownChat = ReturnType<SendingChecks['readChat']>;

/**
 * True when the server has stored a message twice with the same files. Copies without the files are ignored, because a
 * failed upload can cause them.
 */
const isTwice = (messages: Message[], { files: expected }: SentMessage) => {
  const whole = messages.filter(({ files }) => files.length > 0 || expected.length === 0);
  return new Set(whole.map(({ files }) => String(files.map(({ name }) => name)))).size < whole.length;
};

const fileNames = (messages: Message[]) => messages.flatMap(({ files }) => files.map(({ name }) => name));

/**
 * Compares what the user has done with the server and the page. Whatever the user has written must be in exactly one
 * place: on the server, in the composer, or marked as failed.
 */
export class SendingChecks {
  constructor(
    private readonly scenario: Scenario,
    private readonly company: Company,
    private readonly network: SimulatedNetwork,
    private readonly page: SimulatedPage,
    private readonly user: SimulatedUser,
  ) {}

  /** Checks all chats and threads. `when` is part of the reported faults. */
  async checkPlaces(when: string): Promise<void> {
    for (const chatId of this.page.chatIds) await this.checkChat(when, chatId);
    for (const rootId of this.page.rootIds) await this.checkThread(when, rootId);
  }

  private async checkChat(when: string, chatId: string): Promise<void> {
    this.user.openChat(chatId);
    await pass(8000);
    // If the chat shows older messages, the latest ones are only loaded when the user scrolls down.
    if (this.page.chat(chatId)?.isBottomScroll) {
      void this.page.app.dispatch(this.page.app.refreshChatHistory());
      await pass(8000);
    }
    const chat = this.readChat(chatId);
    const report = (fault: string) => this.scenario.wrong.push(`${when}, ${chatId}: ${fault}`);
    for (const message of chat.shown) {
      if (message?.messageStatus === 'sending') report(`"${message.message}" is still being sent`);
    }
    for (const each of this.scenario.sent) if (each.chatId === chatId) this.checkMessage(each, chat, report);
    const scheduled = await this.readScheduled(chat.room);
    for (const text of new Set(this.scenario.scheduled)) {
      if (scheduled.filter((each) => each === text).length > 1) report(`"${text}" is planned twice`);
    }
    this.checkLines(chat, scheduled, report);
    this.checkFiles(chat, report);
  }

  /** Returns what the page shows of a chat. */
  private readChat(chatId: string) {
    const state = this.page.app.getState();
    const chat = this.page.chat(chatId);
    return {
      chatId,
      room: this.page.roomOf(chatId),
      shown: (chat?.messageIds ?? []).map((key) => state.messages.byId.get(key)),
      draft: textOf(this.page.draftOf(chatId)),
      /** Names of the files in the composer. */
      picked: (chat?.multimediaMessageBody ?? []).map(({ fileObj }) => fileObj.name),
      failed: state.failedMessages.failedMessagesChats[chatId] ?? [],
    };
  }

  private async readScheduled(room: Room): Promise<string[]> {
    const { app } = this.page;
    const list = app.listScheduledMessages(app.getState().auth.sessionId, room.id);
    await pass(5000);
    return ((await list)?.scheduled_messages ?? []).map(({ body }) => String(body));
  }

  /** Each sent message must be on the server once, or else be shown as failed or stand in the composer. */
  private checkMessage(sent: SentMessage, { room, shown, draft, failed }: ShownChat, report: Report): void {
    const { text, isGivenUp, isTakenBack } = sent;
    if (this.scenario.sentElsewhere.includes(text)) return;
    const there = room.messages.filter((message) => message.text === text);
    const here = shown.filter((message) => message?.message === text);
    const inFailed = failed.filter(({ msgObj }) => msgObj.message === text);
    const isInDraft = draft.includes(text);
    const places = `on the server ${there.length}, here ${here.length}, failed ${inFailed.length}, in the draft ${isInDraft}`;
    const isAllShown = here.length === there.length + inFailed.length;
    if (isGivenUp || isTakenBack) {
      if (isTwice(there, sent) || !isAllShown) report(`"${text}" was given up: ${places}`);
      return;
    }
    // A message with files may appear twice: once as sent without its files, and once as failed with them.
    const isPartial = sent.files.length > 0 && there.length === 1 && there[0]?.files.length === 0;
    if (isPartial && isAllShown) return;
    if (isTwice(there, sent)) report(`"${text}" stands twice: ${places}`);
    else if (there.length > 1 && here.length === there.length) return;
    else if (there.length === 1 && (here.length !== 1 || !here[0]?.serverId || inFailed.length > 0)) {
      report(`"${text}" was sent: ${places}`);
    } else if (there.length === 0) {
      const mayBeInDraftToo = here.length > 0 && this.scenario.isHeldElsewhere(text);
      if (here.length + Number(isInDraft && !mayBeInDraftToo) !== 1) report(`"${text}" was not sent: ${places}`);
      else if (here.length === 1 && !(here[0]?.isSendFailed && inFailed.length === 1))
        report(`"${text}" is not marked as failed: ${places}`);
    }
  }

  /** A typed line must be sent or stand in the composer, but not both. A deleted line must not return. */
  private checkLines({ chatId, room, draft, failed }: ShownChat, scheduled: string[], report: Report): void {
    const { scenario } = this;
    const texts = [
      ...room.messages.map(({ text }) => text),
      ...failed.map(({ msgObj }) => msgObj.message),
      ...scheduled,
    ];
    for (const { line } of scenario.typed.filter((each) => each.chatId === chatId && !each.isGivenUp)) {
      const isSent = texts.some((text) => text.includes(line));
      const isGivenUp = scenario.sent.some(
        (each) => (each.isGivenUp || each.isTakenBack || each.isSentAnew) && each.text.includes(line),
      );
      if (!isSent && !draft.includes(line)) report(`"${line}" has vanished; the draft is "${draft}"`);
      if (isSent && !isGivenUp && !scenario.isHeldElsewhere(line) && draft.includes(line))
        report(`"${line}" was sent, and stands in the composer again`);
    }
    for (const { line } of scenario.deleted.filter((each) => each.chatId === chatId)) {
      const isElsewhere = scenario.isHeldElsewhere(line) || scenario.sent.some((each) => each.text.includes(line));
      if (draft.includes(line) && !isElsewhere) report(`"${line}" was taken out, and stands there again`);
    }
  }

  /**
   * No file may be lost. A file that failed to upload returns to the composer and may be sent with another message, so
   * the files of all messages are searched.
   */
  private checkFiles({ chatId, room, picked, failed }: ShownChat, report: Report): void {
    // If the user was removed from the room, only the texts of unsent messages are kept, not their files.
    if (this.scenario.wasRemoved && room === this.page.group) return;
    const kept = failed.flatMap(({ funcArgs }) => (funcArgs.attachments ?? []).map(({ name }) => name));
    const found = new Set([...fileNames(room.messages), ...kept, ...picked]);
    for (const name of this.filesSentTo(chatId)) if (!found.has(name)) report(`${name} has vanished`);
  }

  private filesSentTo(chatId: string): string[] {
    return this.scenario.sent.flatMap((each) => (each.chatId === chatId ? each.files : []));
  }

  /** Each reply must be on the server once, or else stand in the reply box. */
  private async checkThread(when: string, rootId: number): Promise<void> {
    const { page, scenario } = this;
    this.user.openThread(rootId);
    await pass(8000);
    const { threads, sendBar } = page.app.getState();
    const report = (fault: string) => scenario.wrong.push(`${when}, thread ${rootId}: ${fault}`);
    const place = { roomId: page.channel.id, rootServerId: rootId };
    for (const { message } of page.app.pendingReplies(sendBar.pendingSends, place, undefined)) {
      report(`"${message}" is still being sent`);
    }
    const there = page.channel.messages.filter(({ inThread, parent }) => inThread && parent?.id === rootId);
    const draft = page.replyOf(rootId);
    const key = `thread:${page.replyKeyOf(rootId)}`;
    for (const each of scenario.sent.filter(({ chatId }) => chatId === key)) {
      const { text, isGivenUp } = each;
      const onServer = there.filter((message) => message.text === text);
      const here = threads.panel?.replies.filter(({ message }) => message === text);
      const isLost = !isGivenUp && onServer.length === 0 && !draft.includes(text);
      if (isTwice(onServer, each) || onServer.length !== here?.length || isLost)
        report(`"${text}": on the server ${onServer.length}, here ${here?.length}, in the box ${draft.includes(text)}`);
    }
    for (const { line } of scenario.replies.filter((each) => each.rootId === rootId)) {
      const isSent = there.some(({ text }) => text.includes(line));
      if (!isSent && !draft.includes(line)) report(`"${line}" has vanished; the box is "${draft}"`);
    }
    const found = [...fileNames(there), ...page.replyFilesOf(rootId).map(({ fileObj }) => fileObj.name)];
    for (const name of this.filesSentTo(key)) if (!found.includes(name)) report(`${name} has vanished`);
  }

  /** No poll may be posted twice. */
  checkPolls(when: string): void {
    for (const question of this.scenario.polls) {
      const count = this.messages.filter(({ text }) => text === question).length;
      if (count > 1) this.scenario.wrong.push(`${when}: ${question} was posted ${count} times`);
    }
  }

  /** The latest poll must have been posted. */
  checkLastPoll(): void {
    const last = this.scenario.polls.at(-1);
    if (!this.messages.some(({ text }) => text === last)) this.scenario.wrong.push(`${last} was not posted`);
  }

  /** The message that the user has edited must have the latest text on the server and on the page. */
  checkEdits(when: string): void {
    const { ownMessage, app } = this.page;
    const rows = [...app.getState().messages.byId.rows()];
    const shown = rows.find(({ serverId }) => serverId === ownMessage.id)?.message;
    const last = this.scenario.edits.at(-1)?.text ?? ownMessage.text;
    if (last !== ownMessage.text || (shown ?? last) !== last)
      this.scenario.wrong.push(`${when}: "${last}" is "${ownMessage.text}" on the server and "${shown}" here`);
  }

  /** A sent message must not remain a draft on another device, where it could be sent again. */
  checkDraftsElsewhere(): void {
    const { page, scenario } = this;
    for (const [room, { body }] of draftsOf(this.company, page.user)) {
      const isSent = (line: string) => room.messages.some(({ text }) => text.includes(line));
      for (const { line, chatId, isGivenUp } of scenario.typed) {
        if (isGivenUp || chatId !== page.chatIdOf(room) || !body.includes(line) || scenario.isHeldElsewhere(line))
          continue;
        if (isSent(line) && !page.draftOf(chatId).includes(line))
          scenario.wrong.push(`"${line}" was sent, and is a draft elsewhere`);
      }
    }
  }

  /** Messages that one page has sent to the same chat or thread must arrive in the order in which they were written. */
  checkOrder(): void {
    const { sent, sentElsewhere, wrong } = this.scenario;
    const all = this.messages;
    const placeOf = ({ text }: SentMessage) => all.findIndex((message) => message.text === text);
    // `delayed` contains JSON, so the text is escaped before it is compared.
    const isDelayed = (text: string) =>
      this.network.delayed.some((body) => body.includes(JSON.stringify(text).slice(1, -1)));
    const isFree = ({ text }: SentMessage) => isDelayed(text) || sentElsewhere.includes(text);
    const ordered = sent.filter((each) => each.app && placeOf(each) >= 0 && !isFree(each));
    for (const [index, each] of ordered.entries()) {
      const next = ordered.slice(index + 1).find(({ chatId, app }) => chatId === each.chatId && app === each.app);
      if (next && placeOf(next) < placeOf(each)) wrong.push(`"${next.text}" has overtaken "${each.text}"`);
    }
  }

  /** All messages on the server. */
  private get messages(): Message[] {
    return this.page.rooms.flatMap(({ messages }) => messages);
  }
}
