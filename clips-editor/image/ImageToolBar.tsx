/*
 * Shows the drawing tools with undo and redo, followed by the buttons that save, share, copy or
 * clear the image. It holds no state: the flags from the parent decide which buttons exist, which
 * are busy and which is emphasised. A capture that is linked to the cloud gets one save button,
 * while others can offer copying a link next to saving locally.
 */
import { Copy, Link, MessageSquareShare, Save, Trash2 } from 'lucide-react';
import { memo } from 'react';
import type { ImageFormat } from '../../common/captureRecords';
import { fillTemplate } from '../../renderer/foundation/text/fillTemplate';
import { translator } from '../../renderer/foundation/text/translator';
import { ActionButton } from '../controls/ActionButton';
import styles from '../controls/bars.module.css';
import { ToolBarButtons } from '../controls/ToolBarButtons';
import { type EditorTool, filterToolBar, imageTools } from '../model/toolBar';
import { copyLabel, copyLinkLabel, saveLabel } from '../shortcutLabels';

interface ImageToolBarProps {
  tool: EditorTool;
  onSelectTool: (tool: EditorTool) => void;
  canUndo: boolean;
  canRedo: boolean;
  onUndo: () => void;
  onRedo: () => void;
  /**
   * Shown in capitals in the tip of the local save button, for example 'PNG' for 'png'.
   */
  saveFormat: ImageFormat;
  /**
   * Replaces both the copy-link and the local save button with a single save button. That button
   * calls the same `onSave` as the local one.
   */
  cloudLinked: boolean;
  /**
   * Has no effect while `cloudLinked` is true.
   */
  canCopyLink: boolean;
  /**
   * Independent of `cloudLinked`, so sending can be offered in both cases.
   */
  canSend: boolean;
  /**
   * Disables the clear button instead of hiding it. `ImageEditor` passes false when there are no
   * annotations or a save is running.
   */
  canClear: boolean;
  /**
   * Marks the save, copy-link and send buttons as busy together, since they share one save
   * process.
   */
  isSaving: boolean;
  /**
   * Affects the copy button alone, so copying doesn't make the save buttons look busy.
   */
  isCopying: boolean;
  onSave: () => void;
  onCopyLink: () => void;
  onSend: () => void;
  onCopy: () => void;
  onClear: () => void;
}

/**
 * Computed once when the module loads, so the toolbar buttons get the same array at each render.
 */
const entries = filterToolBar(imageTools);
/**
 * Puts a shortcut into a translated tip. The labels are requested during rendering, not when the
 * module loads.
 */
const tip = (key: string, shortcut: string) => fillTemplate(key, { shortcut });

/**
 * Memoised, so callers must pass the same callbacks each time. Otherwise, dragging in the image redraws the toolbar.
 */
export const ImageToolBar = memo((props: ImageToolBarProps) => {
  const { tool, onSelectTool, canUndo, canRedo, onUndo, onRedo, cloudLinked, canCopyLink, isSaving } = props;
  // Also decides the look of the local save button, so that one of the save and link buttons is
  // primary in each case: 'Save' for a linked capture, 'Copy link' if it is available, and
  // otherwise the local save.
  const hasCopyLink = !cloudLinked && canCopyLink;
  return (
    <header className={styles.bar}>
      <ToolBarButtons
        entries={entries}
        tipPrefix="image"
        activeTool={tool}
        onSelectTool={onSelectTool}
        canUndo={canUndo}
        canRedo={canRedo}
        onUndo={onUndo}
        onRedo={onRedo}
      />
      <div className={styles.actions}>
        {cloudLinked && (
          <ActionButton
            icon={Save}
            look="primary"
            text={translator.__('clips_editor_save')}
            tip={tip('clips_editor_save_tip', saveLabel())}
            isBusy={isSaving}
            onClick={props.onSave}
          />
        )}
        {hasCopyLink && (
          <ActionButton
            icon={Link}
            look="primary"
            text={translator.__('clips_editor_copy_link')}
            tip={tip('clips_editor_copy_link_tip', copyLinkLabel())}
            isBusy={isSaving}
            onClick={props.onCopyLink}
          />
        )}
        {props.canSend && (
          <ActionButton
            icon={MessageSquareShare}
            text={translator.__('clips_editor_send')}
            tip={translator.__('clips_editor_send_picture_tip')}
            isBusy={isSaving}
            onClick={props.onSend}
          />
        )}
        {!cloudLinked && (
          <ActionButton
            icon={Save}
            look={hasCopyLink ? 'plain' : 'primary'}
            text={translator.__('clips_editor_save_locally')}
            tip={fillTemplate('clips_editor_save_locally_tip', {
              format: props.saveFormat.toUpperCase(),
              shortcut: saveLabel(),
            })}
            isBusy={isSaving}
            onClick={props.onSave}
          />
        )}
        <ActionButton
          icon={Copy}
          text={translator.__('clips_editor_copy_image')}
          tip={tip('clips_editor_copy_image_tip', copyLabel())}
          isBusy={props.isCopying}
          onClick={props.onCopy}
        />
        <ActionButton
          icon={Trash2}
          look="danger"
          text={translator.__('clips_editor_clear')}
          tip={translator.__('clips_editor_clear_tip')}
          disabled={!props.canClear}
          onClick={props.onClear}
        />
      </div>
    </header>
  );
});
