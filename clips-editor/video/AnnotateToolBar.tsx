/*
 * Draws the bar for annotating a video, with the drawing tools first and the save and clear
 * buttons after them. It keeps no state: the parent passes in the active tool and the flags, and
 * clicks go back through the callbacks.
 */
import { Trash2 } from 'lucide-react';
import { memo } from 'react';
import { translator } from '../../renderer/foundation/text/translator';
import { ActionButton } from '../controls/ActionButton';
import styles from '../controls/bars.module.css';
import { ToolBarButtons } from '../controls/ToolBarButtons';
import { type EditorTool, filterToolBar, videoTools } from '../model/toolBar';
import { type SaveActions, SaveButtons } from './SaveButtons';

interface AnnotateToolBarProps extends SaveActions {
  tool: EditorTool;
  onSelectTool: (tool: EditorTool) => void;
  canUndo: boolean;
  canRedo: boolean;
  onUndo: () => void;
  onRedo: () => void;
  canClear: boolean;
  onClear: () => void;
}

/**
 * Computed once, so `ToolBarButtons` gets the same array at each render. The crop button is
 * missing because `videoTools` excludes it.
 */
const entries = filterToolBar(videoTools);

export const AnnotateToolBar = memo((props: AnnotateToolBarProps) => {
  // What isn't named here goes on to `SaveButtons`, so a new field of `SaveActions` needs no
  // change in this component.
  const { tool, onSelectTool, canUndo, canRedo, onUndo, onRedo, canClear, onClear, ...saving } = props;
  const clearAll = translator.__('clips_editor_clear_tip');
  return (
    <header className={styles.bar}>
      <ToolBarButtons
        entries={entries}
        tipPrefix="video"
        activeTool={tool}
        onSelectTool={onSelectTool}
        canUndo={canUndo}
        canRedo={canRedo}
        onUndo={onUndo}
        onRedo={onRedo}
      />
      <div className={styles.actions}>
        <SaveButtons {...saving} mode="video" />
        <ActionButton
          icon={Trash2}
          look="danger"
          text={translator.__('clips_editor_clear')}
          name={clearAll}
          tip={clearAll}
          disabled={!canClear}
          onClick={onClear}
        />
      </div>
    </header>
  );
});
