import { Alert, Checkbox } from '@mantine/core';
import { useEffect, useEffectEvent, useRef } from 'react';
import { shallowEqual, useDispatch, useSelector } from 'react-redux';
import { AttachmentThumbnails } from '../composer/attachments/AttachmentThumbnails';
import { handleComposerPaste } from '../composer/attachments/handleComposerPaste';
import { UploadProgressBar } from '../composer/attachments/UploadProgressBar';
import { confirmBroadcastIfNeeded } from '../composer/confirm/confirmBroadcastIfNeeded';
import { offerFormatBeforeSend } from '../composer/formatOffer/offerFormatBeforeSend';
import { type ExtractText, RichTextInput, type RichTextInputHandle } from '../composer/input/RichTextInput';
import { useMentionWiring } from '../composer/mentions/useMentionWiring';
import { selectChatMediaProgress } from '../composer/uploads/chatMediaUploadSlice';
import { cancelChatMediaUploadAsync } from '../composer/uploads/uploadChatMediaAsync';
import { alsoSendToChannelLabel } from '../foundation/labels/threadLabels';
import { editorHtmlToMarkup, markupToEditorHtml } from '../foundation/messageText/editorHtml';
import type { AppDispatch, RootState } from '../foundation/store/store';
import { translator } from '../foundation/text/translator';
import { toggleImageViewerModal } from '../modals/imageViewerModal';
import { ReplyTools } from './ReplyTools';
import { readReplyDraft, saveReplyDraft, sendFromReplyBox, setReplyFiles } from './replyDrafts';
import { setThreadAlsoSend, threadUploadKey } from './sendThreadReplyAsync';
import styles from './ThreadComposer.module.css';
import { ThreadVoiceNote } from './ThreadVoiceNote';
import { replyDraftKey, selectIsReplyOff, selectReplyBox } from './threadsSelectors';
import { type ReplyFill, type ThreadPanel, threadsActions } from './threadsSlice';
import { useReplyFiles } from './useReplyFiles';

const SAVE_AFTER_MS = 500;

/** The box below a thread. Its text is a draft of the person's, and its files wait in the store: closing loses nothing. */
export function ThreadComposer({ panel }: { panel: ThreadPanel }) {
  const dispatch = useDispatch<AppDispatch>();
  const { chatId, roomId, rootServerId, alsoSend, sendError } = panel;
  const draftKey = replyDraftKey(panel);
  const uploadKey = threadUploadKey(rootServerId);
  const chat = useSelector((state: RootState) => state.chats.byId.get(chatId));
  const { files, sendingText, returnedText } = useSelector((state: RootState) => selectReplyBox(state, draftKey));
  const upload = useSelector((state: RootState) => selectChatMediaProgress(state, uploadKey), shallowEqual);
  const fill = useSelector(({ threads }: RootState) => threads.replyFill);
  const isDisabled = useSelector(selectIsReplyOff);
  const mentions = useMentionWiring(roomId);
  const options = useReplyFiles(draftKey, chatId);
  const editor = useRef<RichTextInputHandle>(null);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  /** An offer or a question stands open about what is written. */
  const isAsking = useRef(false);

  const typed = () => editorHtmlToMarkup(editor.current?.getContent() ?? '').body;
  const save = () => {
    clearTimeout(timer.current);
    dispatch(saveReplyDraft(draftKey, typed()));
  };
  const put = (markup: string) => {
    editor.current?.setContent(markupToEditorHtml(markup));
    editor.current?.focus();
    save();
  };

  useEffect(() => {
    const { current: input } = editor;
    input?.setContent(markupToEditorHtml(dispatch(readReplyDraft(draftKey))));
    return () => {
      clearTimeout(timer.current);
      dispatch(saveReplyDraft(draftKey, editorHtmlToMarkup(input?.getContent() ?? '').body));
    };
  }, [dispatch, draftKey]);

  const takeBack = useEffectEvent((unsent: string) => {
    dispatch(threadsActions.boxTextTaken(draftKey));
    // Before what was typed since.
    put([unsent, typed()].filter(Boolean).join('\n'));
  });
  useEffect(() => {
    if (returnedText !== null) takeBack(returnedText);
  }, [returnedText]);

  const takeFill = useEffectEvent((wanted: ReplyFill) => {
    if (wanted.roomId !== roomId || wanted.rootServerId !== rootServerId) return;
    dispatch(threadsActions.replyFillConsumed(wanted.id));
    put([typed(), wanted.text].filter(Boolean).join('\n\n'));
  });
  useEffect(() => {
    if (fill) takeFill(fill);
  }, [fill]);

  const saveSoon = () => {
    clearTimeout(timer.current);
    timer.current = setTimeout(save, SAVE_AFTER_MS);
  };
  const submit = async (extract: ExtractText) => {
    if (isAsking.current || sendingText !== null || panel.sending) return;
    const body = typed();
    if (!body.trim() && files.length === 0) return;
    isAsking.current = true;
    const offer = await dispatch(offerFormatBeforeSend({ body }));
    if (offer?.send && offer.formatted) editor.current?.setContent(markupToEditorHtml(offer.formatted));
    const isWanted = offer?.send !== false && (await dispatch(confirmBroadcastIfNeeded({ roomId, body: typed() })));
    isAsking.current = false;
    if (isWanted) extract((text) => void dispatch(sendFromReplyBox({ draftKey, text })));
    else editor.current?.focus();
  };
  return (
    <div className={styles.composer} data-testid="thread-composer">
      {sendError && (
        <Alert
          color="red"
          p="xs"
          withCloseButton
          closeButtonLabel={translator.__('close_word')}
          onClose={() => dispatch(threadsActions.sendErrorCleared())}
        >
          {sendError}
        </Alert>
      )}
      <ThreadVoiceNote panel={panel} />
      <UploadProgressBar {...upload} onCancel={() => dispatch(cancelChatMediaUploadAsync(uploadKey))} />
      <div className={styles.box}>
        <AttachmentThumbnails
          items={files}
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
          placeholder={translator.__('chat_thread_reply_placeholder')}
          className={styles.input}
          submitOnEnter
          handleSubmit={(extract) => void submit(extract)}
          handleTextChange={saveSoon}
          handlePaste={(event, pasteText) => void handleComposerPaste(event, pasteText, options)}
        />
        <ReplyTools
          panel={panel}
          isDisabled={isDisabled}
          files={options}
          onEmoji={(emoji) => editor.current?.setEmoji(emoji)}
          onLeave={() => editor.current?.focus()}
        />
      </div>
      {chat?.canSendIM !== false && (
        <Checkbox
          size="xs"
          label={alsoSendToChannelLabel(chat?.name ?? '')}
          checked={alsoSend}
          disabled={isDisabled}
          data-testid="thread-also-send"
          onChange={(event) => dispatch(setThreadAlsoSend(event.currentTarget.checked))}
        />
      )}
    </div>
  );
}
