/*
 * Lets the user write and send a reply in a thread. The editor element holds the live text;
 * drafts, files, returned text and errors are in the store under one draft key. Mounting loads the
 * draft into the editor, typing saves it after a pause, and unmounting saves it at once. Text can
 * also arrive from outside, as an unsent reply, a suggested fill or dictation, and is merged with
 * what the user has typed. Submitting hands the extracted text to sendThreadReplyAsync.
 */
import { Alert, Checkbox } from '@mantine/core';
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { shallowEqual, useDispatch, useSelector } from 'react-redux';
import { alsoSendToChannelLabel } from '../chats/wording/threadLabels';
import { AttachmentThumbnails } from '../composer/attachments/AttachmentThumbnails';
import { handleComposerPaste } from '../composer/attachments/handleComposerPaste';
import { UploadProgressBar } from '../composer/attachments/UploadProgressBar';
import { focusTextOnClick } from '../composer/focus/focusTextOnClick';
import { type ExtractText, RichTextInput, type RichTextInputHandle } from '../composer/input/RichTextInput';
import { useMentionWiring } from '../composer/mentions/useMentionWiring';
import { threadUploadKey } from '../composer/send/sendPlace';
import { isUserConfirming } from '../composer/send/sendWritten';
import { TypedDraft } from '../composer/TypedDraft';
import { ComposerDictationButton } from '../composer/toolbar/ComposerDictationButton';
import { PrivateNudge } from '../composer/toolbar/WritingHelp';
import { currentAccountKey } from '../composer/unsent/composerDb';
import { selectChatMediaProgress } from '../composer/uploads/chatMediaUploadSlice';
import { cancelUploadsOf } from '../composer/uploads/uploadChatMediaAsync';
import { editorHtmlToDraft, editorHtmlToMarkup, markupToEditorHtml } from '../foundation/messageText/editorHtml';
import type { AppDispatch, RootState } from '../foundation/store/store';
import { translator } from '../foundation/text/translator';
import { toggleImageViewerModal } from '../modals/imageViewerModal';
import { setThreadAlsoSend } from './openThreadPanel';
import { ReplyTools } from './ReplyTools';
import { appendToReplyDraft, readReplyDraft, saveReplyDraft, setReplyFiles } from './replyDrafts';
import { sendThreadReplyAsync } from './sendThreadReplyAsync';
import styles from './ThreadComposer.module.css';
import { ThreadVoiceNote } from './ThreadVoiceNote';
import { THREAD_ASSIST_PREVIEW } from './ThreadWritingHelp';
import { replyDraftKey, selectIsReplyOff, selectReplyBox } from './threadsSelectors';
import { type ReplyFill, type ThreadPanel, threadsActions } from './threadsSlice';
import { useReplyFiles } from './useReplyFiles';

/**
 * Milliseconds without a change before the draft is saved.
 */
const SAVE_AFTER_MS = 500;

/** The visible reply box. Null when no thread is open. */
let shownBox: { draftKey: string; input: RichTextInputHandle } | null = null;

/**
 * The reply box of a thread. Its text is saved as a draft, and its files stay in the store, so closing the thread loses
 * nothing.
 */
export function ThreadComposer({ panel }: { panel: ThreadPanel }) {
  const dispatch = useDispatch<AppDispatch>();
  const { chatId, roomId, rootServerId, alsoSend } = panel;
  // Identifies the thread's draft, files and errors. A different key makes the effect below store
  // the old text and load the new draft.
  const draftKey = replyDraftKey(panel);
  // A separate key for uploads. Progress, cancelling and the check for an open confirmation all
  // use it.
  const placeKey = threadUploadKey(draftKey);
  const chat = useSelector((state: RootState) => state.chats.byId.get(chatId));
  const { files, returnedText, error } = useSelector((state: RootState) => selectReplyBox(state, draftKey));
  const upload = useSelector((state: RootState) => selectChatMediaProgress(state, placeKey), shallowEqual);
  const fill = useSelector(({ threads }: RootState) => threads.replyFill);
  const isDisabled = useSelector(selectIsReplyOff);
  const mentions = useMentionWiring(roomId);
  const options = useReplyFiles(draftKey, chatId);
  const editor = useRef<RichTextInputHandle>(null);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);

  const [writtenHtml, setWrittenHtml] = useState('');
  const [repliesWritten, setRepliesWritten] = useState(0);
  // The state initializer runs once per mount, so all renders share one TypedDraft. The HTML that
  // it reports becomes writtenHtml, which the nudge and the reply tools receive.
  const [written] = useState(() => {
    const draft = new TypedDraft((_place, html) => setWrittenHtml(html));
    draft.show({ chatId, roomId }, '');
    return draft;
  });

  // Reads the editor itself, because writtenHtml is set through TypedDraft and needn't match the
  // box at this moment. A missing editor counts as empty.
  const typed = () => editorHtmlToMarkup(editor.current?.getContent() ?? '').body;
  // Saves now, and drops a pending timer so that the same text isn't saved again shortly after.
  const save = () => {
    clearTimeout(timer.current);
    dispatch(saveReplyDraft(draftKey, editorHtmlToDraft(editor.current?.getContent())));
  };
  // Replaces the whole text, so callers must include what the user has typed if it is to survive.
  const put = (markup: string) => {
    editor.current?.setContent(markupToEditorHtml(markup));
    save();
  };

  useEffect(() => {
    // The cleanup needs this copy, because React has already cleared the ref when the component is
    // removed.
    const { current: input } = editor;
    // The account is remembered here, because it is no longer known when this component is removed after a sign-out.
    const account = currentAccountKey();
    input?.setContent(markupToEditorHtml(dispatch(readReplyDraft(draftKey))));
    // Registers this box for dictated words, which may come from the callback of an earlier
    // composer for the same thread.
    shownBox = input && { draftKey, input };
    // Also runs when draftKey changes, still with the old key and before the next draft is loaded.
    // What the box holds is thus saved to the thread it belongs to.
    return () => {
      shownBox = null;
      clearTimeout(timer.current);
      dispatch(saveReplyDraft(draftKey, editorHtmlToDraft(input?.getContent()), account));
    };
  }, [dispatch, draftKey]);

  // The text is marked as taken first, so it isn't inserted twice. With 'Hi' returned and 'there'
  // typed since, the box gets 'Hi', a line break and 'there'. If nothing was typed, the filter
  // drops the empty part and its line break.
  const takeBack = useEffectEvent((unsent: string) => {
    dispatch(threadsActions.boxTextTaken(draftKey));
    // Inserts the unsent reply before the text that the user has typed since.
    put([unsent, typed()].filter(Boolean).join('\n'));
  });
  // Null means that nothing was returned. An empty string is still taken, so that it is cleared
  // from the store.
  useEffect(() => {
    if (returnedText !== null) takeBack(returnedText);
  }, [returnedText]);

  // The store has a single fill for all threads. One meant for another room or root is left there
  // untouched. A matching fill is consumed by its ID and then added below the typed text, after a
  // blank line.
  const takeFill = useEffectEvent((wanted: ReplyFill) => {
    if (wanted.roomId !== roomId || wanted.rootServerId !== rootServerId) return;
    dispatch(threadsActions.replyFillConsumed(wanted.id));
    put([typed(), wanted.text].filter(Boolean).join('\n\n'));
  });
  useEffect(() => {
    if (fill) takeFill(fill);
  }, [fill]);

  // Used for a rewritten text, and with an empty string to clear the box after a private question.
  // It saves without waiting for the timer and returns the focus, so that the user can go on
  // typing.
  const replaceDraft = (html: string) => {
    editor.current?.setContent(html, true);
    written.settle();
    save();
    editor.current?.focus();
  };
  // Every change restarts the wait. With changes at 0, 300 and 600 ms, the draft is saved once, at
  // about 1100 ms.
  const noteChange = (html: string) => {
    written.type(html);
    clearTimeout(timer.current);
    timer.current = setTimeout(save, SAVE_AFTER_MS);
  };
  /**
   * Inserts dictated words. The last words may arrive after the user has closed the thread. They are then added to its
   * saved draft, or to its new reply box if the thread is open again.
   */
  const addSpoken = (words: string) => {
    // Compares keys, not components: a removed composer still has its draftKey here, and shownBox
    // leads to whichever box now shows that thread.
    if (shownBox?.draftKey === draftKey) shownBox.input.insertWords(words);
    else dispatch(appendToReplyDraft(draftKey, words));
  };
  const submit = (extract: ExtractText, awaitedMention?: string) => {
    // Refuses during an upload, while the user is confirming a send, or if there is neither text
    // nor a file. Text of spaces alone counts as none, but files can go without text. Nothing is
    // extracted on refusal, so the reply stays in the box.
    if (upload.isUploading || isUserConfirming(placeKey) || (!typed().trim() && files.length === 0)) return;
    extract((text) => {
      // Otherwise a save scheduled by the last key press could still run after the text was handed
      // over.
      clearTimeout(timer.current);
      // Changes the microphone's stopKey, for example from '5:1:0' to '5:1:1', so that it differs
      // after each reply.
      setRepliesWritten((count) => count + 1);
      void dispatch(sendThreadReplyAsync(panel, { text, awaitedMention }));
    });
  };
  return (
    <div className={styles.composer} data-testid="thread-composer" onPointerDownCapture={() => written.settle()}>
      {error && (
        <Alert
          color="red"
          p="xs"
          withCloseButton
          closeButtonLabel={translator.__('close_word')}
          onClose={() => dispatch(threadsActions.sendErrorCleared(draftKey))}
        >
          {error}
        </Alert>
      )}
      <ThreadVoiceNote panel={panel} />
      <UploadProgressBar {...upload} onCancel={() => dispatch(cancelUploadsOf(placeKey))} />
      <PrivateNudge
        draftHtml={writtenHtml}
        roomId={roomId}
        threadRootId={rootServerId}
        onAskedPrivately={() => replaceDraft('')}
      />
      <div id={THREAD_ASSIST_PREVIEW} />
      <div className={styles.box} {...focusTextOnClick}>
        <AttachmentThumbnails
          items={files}
          testId="thread-attachments"
          onRemoveItem={(id) =>
            dispatch(
              setReplyFiles(
                draftKey,
                files.filter((file) => file.id !== id),
              ),
            )
          }
          onOpenPreview={(address) => dispatch(toggleImageViewerModal(true, address))}
        />
        <RichTextInput
          {...mentions}
          ref={editor}
          elementId="threadReplyDiv"
          draft={draftKey}
          placeholder={translator.__('chat_thread_reply_placeholder')}
          className={styles.input}
          submitOnEnter
          submitsWhenLeft
          handleSubmit={submit}
          handleTextChange={noteChange}
          handleInputBlur={() => written.settle()}
          handlePaste={(event, pasteText) => handleComposerPaste(event, pasteText, options)}
        />
        <ReplyTools
          panel={panel}
          isDisabled={isDisabled}
          files={options}
          onEmoji={(emoji) => editor.current?.setEmoji(emoji)}
          onLeave={() => editor.current?.focus()}
          writtenHtml={writtenHtml}
          onReplaceDraft={replaceDraft}
          dictation={
            <ComposerDictationButton
              onText={addSpoken}
              disabled={upload.isUploading}
              stopKey={`${draftKey}:${repliesWritten}`}
              testId="thread-mic"
            />
          }
        />
      </div>
      {chat?.canSendIM !== false && (
        <Checkbox
          size="xs"
          label={alsoSendToChannelLabel(chat?.name ?? '')}
          checked={alsoSend}
          disabled={isDisabled}
          data-testid="thread-also-send"
          // After a click with the mouse, keyboard focus returns to the text, so that Enter sends the reply.
          onClick={({ detail }) => detail > 0 && editor.current?.focus()}
          onChange={(event) => dispatch(setThreadAlsoSend(event.currentTarget.checked))}
        />
      )}
    </div>
  );
}
