/*
 * Draws the save choices that both video bars share: copy a link, send to a chat, or save locally.
 * The flags decide which buttons appear, and the chat name and link support decide which are
 * highlighted.
 */
import { Link, MessageSquareShare, Save } from 'lucide-react';
import { fillTemplate } from '../../renderer/foundation/text/fillTemplate';
import { translator } from '../../renderer/foundation/text/translator';
import { ActionButton } from '../controls/ActionButton';

export interface SaveActions {
  /**
   * Marks all the shown buttons as busy, whichever one started the save.
   */
  isSaving: boolean;
  /** Name of the chat for which the video was opened, if any. */
  sendToName: string | undefined;
  /**
   * If false, the link button is left out and the local save is highlighted instead.
   */
  canCopyLink: boolean;
  canSend: boolean;
  onSave: () => void;
  onCopyLink: () => void;
  onSend: () => void;
}

interface SaveButtonsProps extends SaveActions {
  /**
   * Becomes part of the translation keys of the tips, such as `clips_editor_save_trim_tip`. A new
   * mode needs its own texts for copying, sending and saving.
   */
  mode: 'trim' | 'video';
}

/** Buttons that save the video. The most likely choice is highlighted. */
export function SaveButtons(props: SaveButtonsProps) {
  const { mode, isSaving, sendToName, canCopyLink, canSend, onSave, onCopyLink, onSend } = props;
  // With a chat name, this label is also filled into the tip, so the tip repeats the button's
  // exact wording.
  const label = sendToName
    ? fillTemplate('clips_editor_send_to', { name: sendToName })
    : translator.__('clips_editor_send');
  return (
    <>
      {canCopyLink && (
        <ActionButton
          icon={Link}
          text={translator.__('clips_editor_copy_link')}
          tip={translator.__(`clips_editor_copy_link_${mode}_tip`)}
          look={sendToName ? 'plain' : 'primary'}
          isBusy={isSaving}
          onClick={onCopyLink}
        />
      )}
      {canSend && (
        <ActionButton
          icon={MessageSquareShare}
          text={label}
          tip={
            sendToName
              ? fillTemplate('clips_editor_send_to_tip', { label })
              : translator.__(`clips_editor_send_${mode}_tip`)
          }
          look={sendToName ? 'primary' : 'plain'}
          isBusy={isSaving}
          onClick={onSend}
        />
      )}
      <ActionButton
        icon={Save}
        text={translator.__('clips_editor_save_locally')}
        tip={translator.__(`clips_editor_save_${mode}_tip`)}
        look={canCopyLink ? 'plain' : 'primary'}
        isBusy={isSaving}
        onClick={onSave}
      />
    </>
  );
}
