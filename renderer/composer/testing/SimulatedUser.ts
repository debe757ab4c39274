import { MEMORY_HOST } from '../../../tenant/testing/memoryTenant';
import type { AttachmentItem } from '../../server/chatAdapters/records';
import type { Scenario } from './Scenario';
import { type SimulatedPage, textOf } from './SimulatedPage';

/** What the user does on the page: writes in chats and threads, sends, schedules and posts polls. */
export class SimulatedUser {
  constructor(
    private readonly scenario: Scenario,
    private readonly page: SimulatedPage,
  ) {}

  private get app() {
    return this.page.app;
  }

  openChat(chatId: string): void {
    const { app, page } = this;
    if (!page.roomOf(chatId).members.has(page.user.id)) return;
    const left = page.openChatId;
    if (left && left !== chatId) app.dispatch(app.setMessageBody(page.draftOf(left), left));
    app.dispatch(app.selectChatId(chatId));
    this.loadDraft();
  }

  /** Loads drafts from other devices, as the composer does when a chat is opened or the window gets focus. */
  loadDraft(): void {
    const { app, page } = this;
    const chatId = page.openChatId;
    this.takeReturned(chatId);
    const reading = app.dispatch(app.readServerDraftAsync(page.chat(chatId)?.teamId));
    void reading.then((found) => {
      if (found === null) return;
      this.scenario.log(`      ${chatId} shows "${found}", with what was written elsewhere`);
      app.dispatch(app.setMessageBody(found, chatId));
    });
  }

  /**
   * If the user was removed from a room and is now back, moves the unsent text from the drafts view to the composer.
   */
  private takeReturned(chatId: string): void {
    const { app, page, scenario } = this;
    const roomId = page.chat(chatId)?.teamId;
    const left = roomId && app.leftRooms.read(`${MEMORY_HOST}|${page.user.id}`, app.leftRoomKey(roomId));
    if (!left) return;
    scenario.log(`      ${chatId} has "${left.body}" again`);
    for (const each of scenario.sent) {
      if (each.chatId === chatId && left.body.includes(each.text)) each.isTakenBack = true;
    }
    app.dispatch(app.restoreLeftRoomDraft(chatId, roomId));
  }

  /** Types one more line in the open chat. */
  type(): void {
    const { page, scenario } = this;
    const chatId = page.openChatId;
    if (!page.chat(chatId)?.teamId) return;
    const number = scenario.nextNumber();
    const line = `Line ${number}.${chatId.startsWith('G') && scenario.chance.next() < 0.1 ? ' @here' : ''}`;
    scenario.log(`      "${line}" in ${chatId}`);
    scenario.typed.push({ line, chatId, at: Date.now() });
    const draft = page.draftOf(chatId);
    page.write(chatId, draft ? `${draft}<br>${line}` : line);
  }

  deleteLine(): void {
    const { page, scenario } = this;
    const chatId = page.openChatId;
    const lines = page.draftOf(chatId).split('<br>');
    const each = scenario.chance.pick(
      scenario.typed.filter(({ line, isGivenUp }) => !isGivenUp && lines.includes(line)),
    );
    if (!each) return;
    scenario.log(`      "${each.line}" out of ${chatId}`);
    scenario.typed.splice(scenario.typed.indexOf(each), 1);
    scenario.deleted.push({ ...each, at: Date.now() });
    // The line may belong to a message that had returned to the composer. By deleting the line, the user gives up this
    // message.
    for (const one of scenario.sent) if (one.chatId === chatId && one.text.includes(each.line)) one.isGivenUp = true;
    page.write(chatId, lines.filter((line) => line !== each.line).join('<br>'));
  }

  /** Sends what is in the composer of the open chat. If it is empty, types a line first. */
  send(): void {
    const { app, page, scenario } = this;
    const chatId = page.openChatId;
    const chat = page.chat(chatId);
    if (!chat?.teamId || page.isBusy(chatId)) return;
    if (!page.draftOf(chatId)) this.type();
    const { multimediaMessageBody: items, teamId, isGroupChat } = chat;
    const files = items.map(({ fileObj }) => fileObj.name);
    if (scenario.isSentWithOtherFiles(textOf(page.draftOf(chatId)), files)) this.type();
    const message = textOf(page.draftOf(chatId));
    scenario.recordSent(message, chatId, files, app);
    const author = { fromUserId: page.user.id, fromUserName: 'Ann' };
    void app.dispatch(app.sendWritten({ ...author, chatId, teamId, isGroupChat, message, items }));
    if (chat.isBottomScroll) void app.dispatch(app.refreshChatHistory());
    page.write(chatId, '');
    app.dispatch(app.clearDraft(chatId));
  }

  private newFile(): AttachmentItem {
    const number = this.scenario.nextNumber();
    const fileObj = new File([`Content ${number}`], `file-${number}.txt`, { type: 'text/plain' });
    return { type: 'filePathOther', id: number, fileObj };
  }

  pickFile(chatId: string): void {
    this.app.dispatch(this.app.addMultimediaMsg(this.newFile(), chatId));
  }

  /** Moves a random message that couldn't be sent back to its composer. */
  takeBackFailed(): unknown {
    const { app, scenario } = this;
    const { failedMessagesChats } = app.getState().failedMessages;
    const [chatId, entries] = scenario.chance.pick(Object.entries(failedMessagesChats)) ?? [];
    if (!chatId || !entries?.length) return undefined;
    const { msgObj } = scenario.chance.pick(entries);
    for (const each of scenario.sent) if (each.text === msgObj.message) each.isTakenBack = true;
    scenario.log(`      "${msgObj.message}" of ${chatId}`);
    return app.dispatch(app.returnFailedMessage(chatId, msgObj.id));
  }

  /** Schedules what is in the composer of the open chat. */
  schedule(): void {
    const { app, page, scenario } = this;
    const chatId = page.openChatId;
    const roomId = page.chat(chatId)?.teamId;
    const html = page.draftOf(chatId);
    const text = textOf(html);
    if (!roomId || !text || page.chat(chatId)?.multimediaMessageBody.length) return;
    for (const each of scenario.sent) if (text.includes(each.text)) each.isGivenUp = true;
    scenario.log(`      "${text}" for later to ${chatId}`);
    scenario.scheduled.push(text);
    const onTaken = () => page.write(chatId, '');
    scenario.beingScheduled.add(text);
    const draft = { chatId, roomId, html, sendAtMs: Date.now() + 36_000_000, onTaken };
    void app.dispatch(app.scheduleDraft(draft)).then((isScheduled) => {
      scenario.beingScheduled.delete(text);
      // If the connection breaks, the text returns to the composer, although the server may have scheduled it. The
      // checks accept this duplicate.
      if (!isScheduled && page.isCutOff) scenario.heldElsewhere.push(text);
    });
  }

  openThread(rootId: number): void {
    const { app, page } = this;
    const chatId = page.chatIdOf(page.channel);
    if (page.openChatId !== chatId) this.openChat(chatId);
    void app.dispatch(app.openThreadPanel({ chatId, roomId: page.channel.id, messageServerId: rootId }));
  }

  /** Types one more line in the reply box of the open thread. */
  typeReply(): void {
    const { panel } = this.app.getState().threads;
    if (panel) this.typeReplyTo(panel.rootServerId);
  }

  private typeReplyTo(rootId: number): void {
    const { app, page, scenario } = this;
    const line = `Reply ${scenario.nextNumber()}.${scenario.chance.next() < 0.2 ? ' @here' : ''}`;
    scenario.log(`      "${line}" to thread ${rootId}`);
    scenario.replies.push({ line, rootId });
    const key = page.replyKeyOf(rootId);
    app.dispatch(app.threadsActions.boxTextTaken(key));
    app.dispatch(app.saveReplyDraft(key, [page.replyOf(rootId), line].filter(Boolean).join('\n')));
  }

  /** Sends what is in the reply box of the open thread. If it is empty, types a line first when `canType` is true. */
  reply({ canType = true } = {}): void {
    const { app, page, scenario } = this;
    const { panel } = app.getState().threads;
    if (!panel || !page.rootIds.includes(panel.rootServerId)) return;
    const { rootServerId: rootId } = panel;
    const key = `thread:${page.replyKeyOf(rootId)}`;
    if (page.isBusy(key)) return;
    const files = page.replyFilesOf(rootId).map(({ fileObj }) => fileObj.name);
    if (!page.replyOf(rootId)) {
      if (!canType) return;
      this.typeReplyTo(rootId);
    }
    if (scenario.isSentWithOtherFiles(page.replyOf(rootId), files)) this.typeReplyTo(rootId);
    const text = page.replyOf(rootId);
    scenario.recordSent(text, key, files, app);
    app.dispatch(app.threadsActions.boxTextTaken(page.replyKeyOf(rootId)));
    if (scenario.chance.next() < 0.2) app.dispatch(app.threadsActions.alsoSendChanged(true));
    void app.dispatch(app.sendThreadReplyAsync(panel, { text }));
  }

  replyWithFile(): void {
    const { app, page } = this;
    const rootId = app.getState().threads.panel?.rootServerId;
    if (!rootId || !page.rootIds.includes(rootId)) return;
    const files = [...page.replyFilesOf(rootId), this.newFile()];
    app.dispatch(app.setReplyFiles(page.replyKeyOf(rootId), files));
    this.reply();
  }

  /** Opens the dialog for a new poll, unless it is open already, and posts the poll. */
  createPoll(): void {
    const { app, page, scenario } = this;
    const chatId = page.openChatId;
    if (!app.getState().composer.poll) {
      app.dispatch(app.openPollDialog({ chatId, roomId: page.chat(chatId)?.teamId }));
      scenario.polls.push(`Poll ${scenario.nextNumber()}?`);
    }
    this.postPoll();
  }

  /** Clicks "Post poll" in the open dialog. */
  postPoll(): void {
    const { app, scenario } = this;
    const { poll } = app.getState().composer;
    if (!poll || poll.submitting) return;
    const question = scenario.polls.at(-1) as string;
    scenario.log(`      ${question}`);
    void app.dispatch(app.createPollAsync({ question, options: ['Yes', 'No'] }));
  }

  /** Answers the question that the app asks before it sends a message to many people. */
  confirm(isYes: boolean): void {
    this.app.dispatch(this.app.answerComposerConfirm(isYes));
  }

  /** Edits a message that was sent earlier. */
  async editMessage(): Promise<void> {
    const { app, page, scenario } = this;
    const { group, ownMessage } = page;
    if (!group.members.has(page.user.id)) return;
    const edit = { text: `Corrected ${scenario.nextNumber()}.`, at: Date.now() };
    scenario.log(`      "${edit.text}"`);
    scenario.edits.push(edit);
    const isSignedIn = app.whileSignedIn(app.getState);
    const isTaken = await app.dispatch(app.editText({ roomId: group.id, serverId: ownMessage.id, body: edit.text }));
    if (!isTaken && isSignedIn()) scenario.edits.length = 0;
  }
}
