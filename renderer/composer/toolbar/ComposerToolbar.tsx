/*
 * Draws the row of tool buttons of a composer, followed by the counts of attachments and
 * characters. The toolbar holds no state: a click calls a callback of the parent, and the new
 * value comes back as a prop. The counts only mark a number above its maximum; nothing here stops
 * the user from sending.
 */
import { MessageCircleCheck, Paperclip, Star } from 'lucide-react';
import type { ChangeEvent, ReactNode, RefObject } from 'react';
import { Icon } from '../../foundation/controls/Icon';
import { translateLabel } from '../../foundation/text/translateFormat';
import { translator } from '../../foundation/text/translator';
import type { TypedDraft } from '../TypedDraft';
import { CharacterCount } from './CharacterCount';
import { ComposerTool } from './ComposerTool';
import styles from './ComposerToolbar.module.css';
import { GifMark } from './GifMark';

interface ComposerToolbarProps {
  /**
   * False removes the button. A refusal or `isImportantMsgDisabled` keeps it visible but turned
   * off, with an explanation; if both apply, the refusal is the one shown.
   */
  canSendImportantMsg: boolean;
  isImportantMsg: boolean;
  onToggleImportantMsg: () => void;
  isImportantMsgDisabled: boolean;
  /** Explains why the room doesn't allow important messages. */
  importantRefusal?: string | null;
  isReadReceipt: boolean;
  onToggleReadReceipt: () => void;
  /**
   * Counts as true when left out, so a composer without read receipts must pass false.
   */
  canRequestReadReceipt?: boolean;
  readReceiptRefusal?: string | null;
  /** True when the GIF picker is open. */
  showTenor: boolean;
  onToggleTenor: () => void;
  canUploadFile: boolean;
  isUploading?: boolean;
  /**
   * Points to the hidden file input, which is drawn only while `canUploadFile` is true.
   */
  fileUploadRef: RefObject<HTMLInputElement | null>;
  onFileChange: (event: ChangeEvent<HTMLInputElement>) => void;
  /**
   * May be larger than `maxAttachments`: 12 of 10 appears as "12/10" with the 12 marked. At 0 the
   * count is hidden.
   */
  attachmentCount: number;
  maxAttachments: number;
  /**
   * Handed on as an object, not as text, because `CharacterCount` subscribes to it and can update
   * without a new drawing of the toolbar.
   */
  draft: TypedDraft;
  maxCharCount: number;
  /** Further tools, for example for polls, dictation and help with writing. */
  extraTools?: ReactNode;
}

/**
 * The visible button passes its click to the hidden file input, which opens the browser's file
 * dialog; the chosen files then arrive through `onFileChange`. During an upload both elements are
 * disabled, so neither can start another choice.
 */
function AttachTool({ isUploading, fileUploadRef, onFileChange }: ComposerToolbarProps) {
  return (
    <>
      <ComposerTool
        id="sendbar-attach"
        label={translator.__('send_a_file')}
        isDisabled={isUploading}
        onClick={() => fileUploadRef.current?.click()}
        returnsFocus
      >
        <Icon icon={Paperclip} />
      </ComposerTool>
      <input
        ref={fileUploadRef}
        type="file"
        name="fileUpload"
        multiple
        hidden
        disabled={isUploading}
        onChange={onFileChange}
      />
    </>
  );
}

export function ComposerToolbar(props: ComposerToolbarProps) {
  const { isImportantMsg, isReadReceipt, canRequestReadReceipt = true, attachmentCount, maxAttachments } = props;
  const attachmentsLabel = translateLabel('number_of_attachments');
  return (
    <div className={styles.toolbar}>
      <div className={styles.tools}>
        {props.canSendImportantMsg && (
          <ComposerTool
            id="sendbar-important"
            label={translator.__('set_as_important')}
            isOn={isImportantMsg}
            refusal={props.importantRefusal}
            isDisabled={props.isImportantMsgDisabled}
            disabledReason={translator.__('chat_important_without_files')}
            onClick={props.onToggleImportantMsg}
          >
            <Icon icon={Star} fill={isImportantMsg ? 'currentColor' : 'none'} />
          </ComposerTool>
        )}
        {canRequestReadReceipt && (
          <ComposerTool
            id="sendbar-read-receipt"
            label={translator.__('set_read_receipt_required')}
            isOn={isReadReceipt}
            refusal={props.readReceiptRefusal}
            onClick={props.onToggleReadReceipt}
          >
            <Icon icon={MessageCircleCheck} strokeWidth={isReadReceipt ? 2.5 : 2} />
          </ComposerTool>
        )}
        <ComposerTool
          id="sendbar-gif"
          label={translator.__('send_a_GIF')}
          opensDialog={props.showTenor}
          onClick={props.onToggleTenor}
        >
          <GifMark />
        </ComposerTool>
        {props.canUploadFile && <AttachTool {...props} />}
        {props.extraTools}
      </div>
      <div className={styles.counts}>
        {attachmentCount > 0 && (
          <span className={styles.count} title={attachmentsLabel} data-testid="sendbar-attachments">
            <span className={styles.words}>{attachmentsLabel} </span>
            <span className={attachmentCount > maxAttachments ? styles.over : undefined}>{attachmentCount}</span>/
            {maxAttachments}
          </span>
        )}
        <CharacterCount draft={props.draft} max={props.maxCharCount} />
      </div>
    </div>
  );
}
