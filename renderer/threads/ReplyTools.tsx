/*
 * Draws the row of tools below a thread reply: emoji, GIF, files, voice note, dictation and
 * writing help. Emoji and files go back to the reply through callbacks, while GIFs and voice notes
 * are dispatched directly for the thread in `panel` and leave the typed text alone. The emoji and
 * GIF tools each keep their own open state. The file and voice tools only appear if files are
 * allowed.
 */
import { AudioLines, Paperclip, Smile } from 'lucide-react';
import { type ReactNode, useRef, useState } from 'react';
import { useDispatch, useSelector } from 'react-redux';
import { addPickedFiles } from '../composer/attachments/addPickedFiles';
import type { AttachmentOptions } from '../composer/attachments/handleComposerPaste';
import { GifPicker } from '../composer/gif/GifPicker';
import { ComposerTool } from '../composer/toolbar/ComposerTool';
import { GifMark } from '../composer/toolbar/GifMark';
import { startVoiceNoteAsync } from '../composer/voice/voiceNoteActions';
import { isVoiceRecordingSupported } from '../composer/voice/voiceRecorder';
import { FullEmojiPicker } from '../conversation/reactions/FullEmojiPicker';
import { Icon } from '../foundation/controls/Icon';
import type { AppDispatch, RootState } from '../foundation/store/store';
import { translator } from '../foundation/text/translator';
import { sendThreadReplyAsync } from './sendThreadReplyAsync';
import styles from './ThreadComposer.module.css';
import { ThreadWritingHelp } from './ThreadWritingHelp';
import type { ThreadPanel } from './threadsSlice';

interface ReplyToolsProps {
  panel: ThreadPanel;
  isDisabled: boolean;
  files: AttachmentOptions;
  onEmoji: (emoji: string) => void;
  /** Called when the user should continue in the text: after picking files or leaving the emoji picker by keyboard. */
  onLeave: () => void;
  writtenHtml: string;
  onReplaceDraft: (html: string) => void;
  dictation: ReactNode;
}

/**
 * The button and the picker must use the same ID, because the picker finds its button by this
 * `target`.
 */
const GIF_TOOL = 'threadReplyGif';

function EmojiTool({ isDisabled, onEmoji, onLeave }: Pick<ReplyToolsProps, 'isDisabled' | 'onEmoji' | 'onLeave'>) {
  const [isOpen, setOpen] = useState(false);
  // The picker is positioned at this element, which surrounds the button.
  const place = useRef<HTMLSpanElement>(null);
  const label = translator.__('chat_add_emoji');
  return (
    <span ref={place}>
      <ComposerTool
        id="thread-emoji"
        label={label}
        isDisabled={isDisabled}
        opensDialog={isOpen}
        onClick={() => setOpen(!isOpen)}
      >
        <Icon icon={Smile} />
      </ComposerTool>
      {isOpen && (
        <FullEmojiPicker
          anchor={place}
          label={label}
          onPick={(emoji) => {
            // The picker stays open until `isOpen` changes, so each of its callbacks has to close
            // it. Picking an emoji does not call `onLeave`.
            setOpen(false);
            onEmoji(emoji);
          }}
          onLeave={() => {
            setOpen(false);
            onLeave();
          }}
          onClose={() => setOpen(false)}
        />
      )}
    </span>
  );
}

/** Sends a GIF as a separate reply, whose text is the URL of the GIF. */
function GifTool({ isDisabled, panel }: Pick<ReplyToolsProps, 'isDisabled' | 'panel'>) {
  const dispatch = useDispatch<AppDispatch>();
  const [isOpen, setOpen] = useState(false);
  // The GIF that the user has selected but not yet sent. While it is empty, the picker shows no
  // preview.
  const [previewUrl, setPreviewUrl] = useState('');
  // Opening and closing both clear the preview, so the picker never opens with the GIF from last
  // time.
  const toggle = () => {
    setPreviewUrl('');
    setOpen(!isOpen);
  };
  const send = () => {
    // Closing first is possible because the state setters only affect the next render.
    // `previewUrl` still holds the selected URL in this call, so the next line can send it.
    toggle();
    // Without a selected GIF, the picker just closes and nothing is sent.
    if (previewUrl) void dispatch(sendThreadReplyAsync(panel, { text: previewUrl, isGif: true }));
  };
  return (
    <>
      <ComposerTool
        id={GIF_TOOL}
        testId="thread-gif"
        label={translator.__('send_a_GIF')}
        isDisabled={isDisabled}
        opensDialog={isOpen}
        onClick={toggle}
      >
        <GifMark />
      </ComposerTool>
      {isOpen && (
        <GifPicker
          isOpen
          target={GIF_TOOL}
          onToggle={toggle}
          showPreview={previewUrl !== ''}
          previewUrl={previewUrl}
          onSelect={({ imageUrl = '' }) => setPreviewUrl(imageUrl)}
          onBack={() => setPreviewUrl('')}
          onSend={send}
        />
      )}
    </>
  );
}

/**
 * The visible button only forwards its click to a hidden file input, because the browser opens its
 * file dialog through such an input.
 */
function AttachTool({ isDisabled, files, onLeave }: Pick<ReplyToolsProps, 'isDisabled' | 'files' | 'onLeave'>) {
  const input = useRef<HTMLInputElement>(null);
  return (
    <>
      <ComposerTool
        id="thread-attach"
        label={translator.__('send_a_file')}
        isDisabled={isDisabled}
        returnsFocus
        onClick={() => input.current?.click()}
      >
        <Icon icon={Paperclip} />
      </ComposerTool>
      <input
        ref={input}
        type="file"
        multiple
        hidden
        data-testid="thread-file-input"
        onChange={(event) => {
          addPickedFiles(event, files);
          // Otherwise, Enter would open the file dialog again instead of sending the reply.
          onLeave();
        }}
      />
    </>
  );
}

function VoiceTool({ isDisabled, panel }: Pick<ReplyToolsProps, 'isDisabled' | 'panel'>) {
  const dispatch = useDispatch<AppDispatch>();
  // The recording state belongs to the whole composer and not to this thread. A recording that was
  // started elsewhere therefore disables this button too, and a second one cannot be started here.
  const isActive = useSelector(({ composer }: RootState) => composer.voice.phase !== 'idle');
  // The ID of the thread's first message is passed on as `threadRootId`, which ties the voice note
  // to this thread.
  const { chatId, roomId, rootServerId: threadRootId } = panel;
  return (
    <ComposerTool
      id="thread-voice-note"
      label={translator.__('chat_record_voice_note')}
      isDisabled={isDisabled || isActive}
      returnsFocus
      onClick={() => void dispatch(startVoiceNoteAsync({ chatId, roomId, threadRootId }))}
    >
      <Icon icon={AudioLines} />
    </ComposerTool>
  );
}

export function ReplyTools(props: ReplyToolsProps) {
  // `emoji` collects the props that are not named here, which are `onEmoji` and `onLeave`. A prop
  // added to `ReplyToolsProps` must be named here too, or it is handed to `EmojiTool`.
  const { panel, isDisabled, files, writtenHtml, onReplaceDraft, dictation, ...emoji } = props;
  return (
    <div className={styles.tools} data-testid="thread-composer-tools">
      <EmojiTool isDisabled={isDisabled} {...emoji} />
      <GifTool isDisabled={isDisabled} panel={panel} />
      {files.filesAllowed && <AttachTool isDisabled={isDisabled} files={files} onLeave={emoji.onLeave} />}
      {files.filesAllowed && isVoiceRecordingSupported() && <VoiceTool isDisabled={isDisabled} panel={panel} />}
      {dictation}
      <ThreadWritingHelp
        panel={panel}
        isDisabled={isDisabled}
        writtenHtml={writtenHtml}
        onReplaceDraft={onReplaceDraft}
      />
    </div>
  );
}
