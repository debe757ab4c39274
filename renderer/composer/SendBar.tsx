/*
 * Renders the composer of the open chat and turns typing, pasting, picking and Enter into drafts
 * and messages. Typed text goes into a TypedDraft outside the React state, and is stored in the
 * chat on blur or when the chat is left. Sending and the handling of files are passed to helpers
 * that receive this component or its props. The props can name a new chat while the input still
 * holds the text of the previous one, so shownChatId records whose text is displayed. On a change
 * of chat, the old draft has to be left before the new one is opened.
 */
import { Component, createRef } from 'react';
import { flushSync } from 'react-dom';
import { isInDialog } from '../foundation/dialogs/useIsTopDialog';
import { KV } from '../foundation/KV';
import { translateFormat } from '../foundation/text/translateFormat';
import { translator } from '../foundation/text/translator';
import { showToast } from '../foundation/utils/showToast';
import { MAX_UPLOAD_FILES } from '../server/chatService/checkChatUploads';
import { ackRefusalSentence } from './ackRefusalSentence';
import { addPickedFiles } from './attachments/addPickedFiles';
import { handleComposerPaste } from './attachments/handleComposerPaste';
import { UploadProgressBar } from './attachments/UploadProgressBar';
import { composerFiles, uploadsAllowed } from './composerFiles';
import { isDraftTooLong, maxLengthTextBox } from './draftLength';
import { focusTextOnClick } from './focus/focusTextOnClick';
import { GifPicker } from './gif/GifPicker';
import { isWritingElsewhere } from './input/EditableField';
import type { ExtractText, RichTextInputHandle } from './input/RichTextInput';
import type { SendBarProps } from './mapSendBarState';
import { EmojiPickerPanel, type PickedEmoji } from './pieces/EmojiPickerPanel';
import { NewMessageBadge } from './pieces/NewMessageBadge';
import { TypingNamesLine } from './pieces/TypingNamesLine';
import styles from './SendBar.module.css';
import { ServerDraftSync } from './ServerDraftSync';
import { sendFromComposer } from './sendFromComposer';
import { ComposerStrips } from './strips/ComposerStrips';
import { submitDraft } from './submitDraft';
import { TypedDraft } from './TypedDraft';
import { ComposerDictationButton } from './toolbar/ComposerDictationButton';
import { ComposerInputColumn } from './toolbar/ComposerInputColumn';
import { ComposerToolbar } from './toolbar/ComposerToolbar';
import { MainComposerTools } from './toolbar/MainComposerTools';
import { MAIN_ASSIST_PREVIEW, MainPrivateNudge, MainWritingHelp } from './toolbar/MainWritingHelp';
import { logTyping, triggerTarnisTyping } from './typingSignal';

/**
 * Delay before keyboard focus moves to the composer after the user has chosen Reply. The closing menu would otherwise
 * take the focus back.
 */
const REPLY_FOCUS_MS = 100;

/**
 * Holds what the pickers show and a counter. The typed text is not part of it, so a key press
 * needs no setState here.
 */
interface State {
  showEmojiPicker: boolean;
  showTenor: boolean;
  showTenorPreview: boolean;
  /**
   * Address of the chosen GIF, which sendTenor sends. Empty while no GIF is chosen.
   */
  tenorPreview: string;
  /**
   * Increased each time the composer is emptied, for example by sending. Dictation belongs to one message, so it stops
   * when this number changes.
   */
  dictationSendTick: number;
}

/**
 * Resets the three GIF fields together, so that a picker opened later does not start with the
 * preview of an earlier choice.
 */
const closedGifs = { showTenor: false, showTenorPreview: false, tenorPreview: '' };

/** The composer of the open chat. It manages the draft and its files, and sends them on Enter. */
export class SendBar extends Component<SendBarProps, State> {
  override state: State = { showEmojiPicker: false, ...closedGifs, dictationSendTick: 0 };

  readonly fileUploadRef = createRef<HTMLInputElement>();
  readonly richTextInputRef = createRef<RichTextInputHandle>();
  /**
   * The place comes from the draft and not from the props, so the text is saved for the chat in
   * which it was typed. The displayed text in the store is only changed if that chat is still
   * selected, while the save to the server is scheduled in either case.
   */
  readonly draft = new TypedDraft((place, html) => {
    if (place.chatId === this.props.selectedChatId) this.props.setLocalMessageBody(html);
    this.props.scheduleDraftSave({ ...place, html });
  });
  /** The chat whose draft is displayed. While another chat is being opened, this is still the previous one. */
  private shownChatId: string | null = null;
  /**
   * True while showDraft writes into the input. handleTextChange then ignores the change, which
   * would otherwise be stored as if the user had typed it.
   */
  private isShowing = false;
  /**
   * Set when the user opens another chat while a submitted message is still waiting for its mention to be looked up.
   * The message is then sent to the previous chat.
   */
  private sentOnLeaving: ExtractText | null = null;
  /**
   * Position of the caret when the input last lost focus. An emoji is inserted there, because the
   * input may not have focus while the picker is open. Undefined until the first blur.
   */
  private caretPosition: number | undefined;

  override componentDidMount(): void {
    document.addEventListener('click', this.handleOutsideClick);
    // React has set the refs of the children by the time this method runs, so the functions of the
    // input can be shared through KV and the draft can be shown.
    const input = this.richTextInputRef.current;
    Object.assign(KV, {
      KVextractMentionsAndText: input?.extractMentionsAndText,
      KVSetEmoji: input?.setEmoji,
      KVPlaceCaretAtEnd: input?.placeCaretAtEnd,
    });
    this.openDraft();
  }

  override componentWillUnmount(): void {
    document.removeEventListener('click', this.handleOutsideClick);
    // Removes the shared functions, which belong to an input that is about to disappear.
    for (const name of ['KVextractMentionsAndText', 'KVSetEmoji', 'KVPlaceCaretAtEnd']) delete KV[name];
    this.leaveDraft();
  }

  override componentDidUpdate(before: SendBarProps): void {
    const { chat, draftHandoffTick } = this.props;
    // Compares with the displayed chat and not with the previous props. openDraft then records the
    // new chat, so later updates of the same chat skip this block.
    if (chat?.id !== this.shownChatId) {
      // Needs the previous props, because the current ones already describe the new chat. It also
      // has to run before the next steps, while the input and the draft still hold the text of the
      // old chat.
      if (this.sentOnLeaving) submitDraft(this, this.sentOnLeaving, { props: before });
      this.sentOnLeaving = null;
      this.leaveDraft(before);
      // Closes the emoji or GIF picker, because it was opened for the previous chat.
      const { showEmojiPicker, showTenor } = this.state;
      if (showEmojiPicker || showTenor) this.setState({ showEmojiPicker: false, ...closedGifs });
      this.openDraft();
      // The checks below compare two states of one chat. Between two different chats, another
      // reply or other files would look like new content.
      return;
    }
    if (!chat) return;
    // The input does not follow each change of messageBody, since many of them come from its own
    // typing. A new value of this counter, other than zero, asks it to display the stored text
    // again.
    if (draftHandoffTick !== before.draftHandoffTick && draftHandoffTick) this.showDraft(chat.messageBody);
    // Reacts when a reply is added where there was none, not when one quoted message replaces
    // another. Whether another field is in use is checked after the delay, when the user may have
    // moved on.
    if (chat.replyMessageBody && !before.chat?.replyMessageBody) setTimeout(this.focusIfFree, REPLY_FOCUS_MS);

    const files = chat.multimediaMessageBody;
    // Compares the arrays themselves and not their contents, so removing a file counts as a change
    // just as adding one does.
    const haveFilesChanged = files !== before.chat?.multimediaMessageBody;
    // Runs on each update of the same chat, because the settings of the company can change without
    // any change of the chat.
    this.dropRefusedMarks();
    if (haveFilesChanged) this.focusIfFree();
  }

  /**
   * Switches off the "important" and "read receipt" options if the chat or the company doesn't allow them any more.
   * Messages with files can't be important either.
   */
  private dropRefusedMarks(): void {
    const { chat, isImportantMsg, isReadReceipt, importantMessagesEnabled, readReceiptRequestsEnabled } = this.props;
    if (!chat) return;
    const { canSendImportantMsg, canRequestReadReceipt, multimediaMessageBody: files } = chat;
    // Only an explicit false forbids the option. A value that is undefined, for example before the
    // setting is known, leaves it allowed. One attached file is enough to forbid it.
    const mayBeImportant = importantMessagesEnabled !== false && canSendImportantMsg !== false && files.length === 0;
    // Dispatched only while the mark is on. The update that follows finds it off and dispatches
    // nothing, so this cannot go round in a loop.
    if (isImportantMsg && !mayBeImportant) this.props.toggleIsImpMsg(false);
    const mayAskReceipt = readReceiptRequestsEnabled !== false && canRequestReadReceipt !== false;
    if (isReadReceipt && !mayAskReceipt) this.props.toggleIsReadReceipt(false);
  }

  private openDraft(): void {
    const { chat } = this.props;
    // Recorded before anything is shown, because the handlers compare with this id to decide
    // whether an event belongs to the displayed chat.
    this.shownChatId = chat?.id ?? null;
    if (!chat) return;
    this.showDraft(chat.messageBody);
    this.dropRefusedMarks();
    // The composer can load after a dialog has opened. The dialog must then keep keyboard focus.
    if (!isInDialog()) this.focusInput();
  }

  /**
   * Stores the typed text as a draft before another chat is shown. If the user changes the chat with the keyboard,
   * there is no blur event that would store the text.
   */
  private leaveDraft({ chat, sendLiveEvent, setMessageBody }: SendBarProps = this.props): void {
    const { html } = this.draft;
    this.draft.settle();
    // The text in the draft belongs to the displayed chat. If the given props describe another
    // one, storing it would overwrite the draft of the wrong chat.
    if (!chat || chat.id !== this.shownChatId) return;
    if (html !== chat.messageBody) setMessageBody(html, chat.id);
    // Tells the others that the user has stopped typing. This is left out for an empty text, and
    // if the last event of the chat already said so.
    if (html && chat.lastTypingEvent !== 'inactive') {
      sendLiveEvent('inactive', null, chat.teamId, '', false, chat.id);
    }
  }

  private showDraft(html: string): void {
    const { chat, setLocalMessageBody } = this.props;
    const input = this.richTextInputRef.current;
    if (!chat || !input) return;
    // Covers the changes that the input reports while setContent is running. It is switched off
    // directly afterwards, so that real typing counts again.
    this.isShowing = true;
    input.setContent(html);
    this.isShowing = false;
    // The input may change the markup it is given. The draft and the store therefore get what it
    // really contains. Otherwise, the next comparison could find a difference that the user never
    // typed.
    const shown = input.getContent();
    this.draft.show({ chatId: chat.id, roomId: chat.teamId }, shown);
    setLocalMessageBody(shown);
  }

  /**
   * Stores the draft for the chat it was read for. The user may have opened another chat during
   * the read, so the input is only changed if that chat is still displayed.
   */
  handleRestoreServerDraft = (html: string, chatId: string): void => {
    this.props.setMessageBody(html, chatId);
    if (chatId === this.shownChatId) this.showDraft(html);
  };

  /** Clears the composer, for example after its text was sent or scheduled. */
  emptyInput = (): void => {
    this.richTextInputRef.current?.clear();
    // Tells the draft about the empty text and settles it at once, so that no earlier text is
    // waiting to be stored after the message has gone.
    this.draft.type('');
    this.draft.settle();
    // Uses the previous state to count, so two calls in one batch still raise the number by two.
    this.setState(({ dictationSendTick: tick }) => ({ dictationSendTick: tick + 1 }));
  };

  /**
   * The last dictated words can arrive after the user has opened another chat. They are then added to the draft of the
   * previous chat.
   */
  private insertDictation(chatId: string, words: string): void {
    const { current: input } = this.richTextInputRef;
    if (input && chatId === this.shownChatId) input.insertWords(words);
    else this.props.appendToDraft(chatId, words);
  }

  /** Replaces the draft with a suggested text. The user still has to send it. */
  handleAiAssistReplaceDraft = (html: string): void => {
    // Unlike in showDraft, isShowing stays false here. A change reported by the input is therefore
    // treated as typed text, and settling the draft stores it without waiting.
    this.richTextInputRef.current?.setContent(html, true);
    this.draft.settle();
    this.focusInput();
  };

  /** Called when the user has sent the draft as a private question to the assistant, and not to the chat. */
  handleAskedPrivately = (): void => {
    this.emptyInput();
    this.props.clearMessageBody(this.props.chat?.id);
  };

  focusInput = (): void => this.richTextInputRef.current?.placeCaretAtEnd();

  /** Moves keyboard focus to the composer when it gets new content, unless the user is typing in another field. */
  private focusIfFree = (): void => {
    const input = document.getElementById('editableDiv');
    // Does nothing if the input already has focus, because focusInput would move the caret to the
    // end of the text while the user is editing somewhere in the middle.
    if (input && document.activeElement !== input && !isWritingElsewhere(input)) this.focusInput();
  };

  warnDraftTooLong(): void {
    showToast(translateFormat('ai_notepad_paste_too_long', { max: maxLengthTextBox }), 'warning');
  }

  handleSubmit = (extract: ExtractText, awaitedMention?: string): void => {
    // During a change of chat, the props already name the new chat, while the text was written in
    // the old one. It is then kept until componentDidUpdate, which still has the old props and can
    // send it to the right place.
    if (this.props.chat?.id === this.shownChatId) submitDraft(this, extract, { awaitedMention });
    else this.sentOnLeaving = extract;
  };

  handleTextChange = (html: string): void => {
    // Ignores text that showDraft has written itself, and events that leave the text as it was.
    if (this.isShowing || html === this.draft.html) return;
    // Read before the new text replaces the old one. The warning appears only on the step over the
    // limit: with a limit of 4000, going from 4000 to 4001 characters warns, and going on to 4002
    // does not. Once the text is short enough again, the next step over the limit warns anew.
    const wasTooLong = isDraftTooLong(this.draft.html);
    this.draft.type(html);
    if (this.shownChatId) this.props.saveTypedSoon(this.shownChatId, html);
    if (!wasTooLong && isDraftTooLong(html)) this.warnDraftTooLong();
  };

  handleInputBlur = (html: string, caretIndex: number): void => {
    const { chat, setMessageBody } = this.props;
    // Remembered even if nothing is stored below, because addEmoji needs it after the input has
    // lost focus.
    this.caretPosition = caretIndex;
    this.draft.settle();
    // A blur can arrive while another chat is being opened. Its text must then not be stored under
    // the id of the new chat.
    if (chat && chat.id === this.shownChatId && html !== chat.messageBody) setMessageBody(html, chat.id);
  };

  handleTyping = (html: string): void => {
    logTyping();
    const { chat, currentUser, indicatorSetting, typingIndicatorEnabled } = this.props;
    // NONE hides the typing signal everywhere, and PRIVATE hides it in group chats only. So with
    // PRIVATE, the other person in a direct chat still sees it.
    const isHidden = indicatorSetting === 'NONE' || (indicatorSetting === 'PRIVATE' && chat?.isGroupChat);
    // An empty text, for example after everything was deleted, sends no signal. The setting of the
    // company blocks it only if it is explicitly false.
    if (!html || !chat || isHidden || typingIndicatorEnabled === false || chat.isNoteToSelf) return;
    triggerTarnisTyping(chat.teamId, currentUser?.name ?? '');
  };

  /**
   * The file options are built from the props at the time of the paste, so pasted files go to the
   * chat that is open then.
   */
  handlePaste = (event: ClipboardEvent, pasteText: () => void): void =>
    handleComposerPaste(event, pasteText, composerFiles(this.props));

  onChangeSetFileUpload = (event: React.ChangeEvent<HTMLInputElement>): void =>
    addPickedFiles(event, composerFiles(this.props));

  openPreview = (address: string): void => void this.props.toggleImageViewerModal(true, address);

  cancelUpload = (): void => {
    const { selectedChatId, chatMediaProgress, cancelUploadsOf, cancelUploads } = this.props;
    // Follows the same order as render, which shows the chat media upload first if both kinds are
    // running. The button therefore cancels the upload whose progress is displayed.
    if (chatMediaProgress.isUploading) void cancelUploadsOf(selectedChatId);
    else cancelUploads(selectedChatId);
  };

  handleClearReply = (): void => void this.props.clearReplyMessageBody();

  getMentionsSuggestions = (query: string, trigger: '@' | '#'): void =>
    void this.props.getMentionsSuggestionsListAsync(query, this.props.chat?.teamId, trigger);

  handleNewMessageClick = (): void => {
    const { chat, updateChat, refreshChatHistory } = this.props;
    if (!chat) return;
    // The badge must disappear before the list scrolls. Otherwise, the list would also render the new messages before
    // the scroll event, and stop above the last ones because they are higher than estimated.
    flushSync(() => updateChat({ id: chat.id, isShowNewMessageText: false }));
    const list = document.getElementById('scrollbarchatitem');
    // At the bottom of the list, the history is loaded again instead of scrolling. In the other
    // case, the height is read after the badge has gone, so it fits the new layout.
    if (chat.isBottomScroll) void refreshChatHistory();
    else list?.scrollTo(0, list.scrollHeight);
  };

  handleOutsideClick = ({ target }: MouseEvent): void => {
    // The target of an event need not be an element. Anything else counts as outside and closes
    // the open picker.
    const isIn = (places: string) => target instanceof Element && target.closest(places);
    const { showEmojiPicker, showTenor } = this.state;
    if (showEmojiPicker && !isIn('[data-sendbar-emoji]')) this.setState({ showEmojiPicker: false });
    // The button that opens the GIF picker counts as inside. Otherwise, the click that opens the
    // picker could also reach this handler and close it again.
    if (showTenor && !isIn('.tenor-pop, .popover-gif-footer, #sendbar-gif')) this.setState(closedGifs);
  };

  toggleEmojiPicker = (): void => {
    // Closing with the button returns focus to the input, while a click elsewhere only closes the
    // picker and leaves focus where the user has put it.
    if (this.state.showEmojiPicker) this.leaveEmojiPicker();
    else this.setState({ showEmojiPicker: true });
  };

  leaveEmojiPicker = (): void => {
    this.setState({ showEmojiPicker: false });
    this.richTextInputRef.current?.focus();
  };

  addEmoji = ({ native }: PickedEmoji): void => {
    this.setState({ showEmojiPicker: false });
    // Inserts at the position stored on the last blur, so the emoji appears where the user was
    // writing.
    this.richTextInputRef.current?.setEmoji(native, this.caretPosition);
  };

  toggleTenor = (): void => {
    const { isImportantMsg, isReadReceipt, toggleIsImpMsg, toggleIsReadReceipt } = this.props;
    // Both marks are switched off on closing the picker as well as on opening it.
    if (isImportantMsg) toggleIsImpMsg(false);
    if (isReadReceipt) toggleIsReadReceipt(false);
    this.setState(({ showTenor }) => ({ ...closedGifs, showTenor: !showTenor }));
  };

  addTenor = ({ imageUrl = '' }: { imageUrl?: string }): void =>
    this.setState({ showTenorPreview: true, tenorPreview: imageUrl });

  /**
   * Returns from the preview to the selection. The picker itself stays open.
   */
  previewTenor = (): void => this.setState({ showTenorPreview: false, tenorPreview: '' });

  sendTenor = (): void => {
    // Sends the address of the GIF in place of the typed text, marked as a GIF. The state is reset
    // afterwards, because the address is read from it here.
    sendFromComposer(this, this.state.tenorPreview, { isGif: true });
    this.setState(closedGifs);
  };

  private renderToolbar(isBusy: boolean, isUploading: boolean) {
    const { props } = this;
    const { chat, ackRefusal } = props;
    if (!chat) return null;
    const { canSendImportantMsg, canRequestReadReceipt, isNoteToSelf, multimediaMessageBody: files } = chat;
    // Gives a reason only for an explicit false. With undefined, the result is null and the
    // toolbar has no refusal to explain.
    const refusalOf = (isAllowed: boolean | undefined, restriction: typeof chat.ackRestriction) =>
      isAllowed === false ? ackRefusalSentence(chat, restriction, ackRefusal) : null;
    return (
      <ComposerToolbar
        canSendImportantMsg={props.importantMessagesEnabled !== false && !isNoteToSelf}
        isImportantMsg={props.isImportantMsg}
        onToggleImportantMsg={() => props.toggleIsImpMsg()}
        isImportantMsgDisabled={files.length > 0}
        importantRefusal={refusalOf(canSendImportantMsg, chat.ackRestriction)}
        isReadReceipt={props.isReadReceipt}
        onToggleReadReceipt={() => props.toggleIsReadReceipt()}
        canRequestReadReceipt={props.readReceiptRequestsEnabled !== false && !isNoteToSelf}
        readReceiptRefusal={refusalOf(canRequestReadReceipt, chat.readReceiptRestriction)}
        showTenor={this.state.showTenor}
        onToggleTenor={this.toggleTenor}
        canUploadFile={uploadsAllowed(props)}
        isUploading={isUploading}
        fileUploadRef={this.fileUploadRef}
        onFileChange={this.onChangeSetFileUpload}
        attachmentCount={files.length}
        maxAttachments={MAX_UPLOAD_FILES}
        draft={this.draft}
        maxCharCount={maxLengthTextBox}
        extraTools={
          <>
            <MainComposerTools disabled={isBusy} emptyInput={this.emptyInput} />
            <ComposerDictationButton
              onText={(words) => this.insertDictation(chat.id, words)}
              disabled={isUploading}
              stopKey={`${chat.id}:${this.state.dictationSendTick}`}
              testId="sendbar-mic"
            />
            <MainWritingHelp chat={chat} disabled={isBusy} onReplaceDraft={this.handleAiAssistReplaceDraft} />
          </>
        }
      />
    );
  }

  override render() {
    const { props, state } = this;
    const { chat, chatMediaProgress, fileUpload } = props;
    if (!chat) return null;
    // Two kinds of upload can report progress. The chat media upload is shown while it is running,
    // and also if the chat has no other upload. Otherwise, the file upload is shown.
    const upload = chatMediaProgress.isUploading || !fileUpload ? chatMediaProgress : fileUpload;
    const isCutOff = props.messagingDown || props.serverDown;
    // Disables the tools beside the input, but not the input itself. When offline, the user can
    // still write and press Enter.
    const isBusy = !props.isOnline || isCutOff || upload.isUploading;
    // Being offline takes priority in the placeholder. If the user is online, it names the server
    // problem if there is one, and otherwise invites them to type.
    const noServer = isCutOff ? 'connection_server_detail' : 'type_message_here';
    return (
      <div className={`send-bar-panel ${styles.panel}`}>
        {chat.isShowNewMessageText && <NewMessageBadge onClick={this.handleNewMessageClick} />}
        <div className={styles.picker} data-sendbar-emoji>
          <EmojiPickerPanel
            show={state.showEmojiPicker}
            onEmojiSelect={this.addEmoji}
            onLeave={this.leaveEmojiPicker}
            autoFocus
          />
        </div>
        <div className={styles.box} {...focusTextOnClick} onPointerDownCapture={() => this.draft.settle()}>
          <UploadProgressBar {...upload} onCancel={this.cancelUpload} />
          <TypingNamesLine />
          <ComposerStrips />
          <MainPrivateNudge chat={chat} onAskedPrivately={this.handleAskedPrivately} />
          <div id={MAIN_ASSIST_PREVIEW} />
          <ComposerInputColumn
            inputRef={this.richTextInputRef}
            draft={chat.id}
            isEmojiPickerOpen={state.showEmojiPicker}
            onToggleEmojiPicker={this.toggleEmojiPicker}
            replyMessageBody={chat.replyMessageBody}
            onClearReply={this.handleClearReply}
            items={chat.multimediaMessageBody}
            onRemoveItem={props.removeMultimediaMsg}
            onOpenPreview={this.openPreview}
            label={translateFormat('chat_on_shift_message_person', { name: chat.name })}
            placeholder={translator.__(props.isOnline ? noServer : 'connection_offline_detail')}
            isSuggestionsEnable
            selfMentionKey={props.selfMentionKey}
            isShowSuggestions={props.isShowSuggestions}
            suggestions={props.suggestions}
            suggestedFor={props.suggestedFor}
            styles={props.styles}
            showMentionsSuggestions={props.showMentionsSuggestions}
            changeStylesMentions={props.changeStylesMentions}
            getMentionsSuggestions={this.getMentionsSuggestions}
            handlePaste={this.handlePaste}
            handleSubmit={this.handleSubmit}
            handleTextChange={this.handleTextChange}
            handleTyping={this.handleTyping}
            handleInputBlur={this.handleInputBlur}
          />
          {this.renderToolbar(isBusy, upload.isUploading)}
        </div>
        <GifPicker
          target="sendbar-gif"
          isOpen={state.showTenor}
          onToggle={this.toggleTenor}
          showPreview={state.showTenorPreview}
          previewUrl={state.tenorPreview}
          onSelect={this.addTenor}
          onBack={this.previewTenor}
          onSend={this.sendTenor}
        />
        <ServerDraftSync chatId={chat.id} roomId={chat.teamId} onRestore={this.handleRestoreServerDraft} />
      </div>
    );
  }
}
