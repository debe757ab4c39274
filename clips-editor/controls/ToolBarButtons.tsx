/*
 * Turns toolbar entries into a row of dividers and buttons. Undo and redo are disabled while there
 * is nothing to undo or redo, and the button of the active tool is marked as pressed. The
 * component keeps no state: the caller supplies the active tool and learns of clicks through
 * callbacks.
 */
import { memo } from 'react';
import { Icon } from '../../renderer/foundation/controls/Icon';
import { translator } from '../../renderer/foundation/text/translator';
import type { EditorTool, ToolBarEntry } from '../model/toolBar';
import bars from './bars.module.css';
import styles from './controls.module.css';
import { ToolButton } from './ToolButton';

interface ToolBarButtonsProps {
  entries: readonly ToolBarEntry[];
  tipPrefix: string;
  activeTool: EditorTool;
  onSelectTool: (tool: EditorTool) => void;
  canUndo: boolean;
  canRedo: boolean;
  onUndo: () => void;
  onRedo: () => void;
}

/**
 * Memoised, so callers must pass the same callbacks each time. Otherwise, dragging in the image redraws all buttons.
 */
export const ToolBarButtons = memo((props: ToolBarButtonsProps) => {
  const { entries, tipPrefix, activeTool, onSelectTool, canUndo, canRedo, onUndo, onRedo } = props;
  const buttons = entries.map((entry) => {
    if (entry.kind === 'divider') return <hr key={entry.id} className={styles.divider} />;
    const label = translator.__(entry.label);
    if (entry.kind === 'action') {
      // An action whose ID isn't `undo` is treated as redo. A third action would need its own case
      // here.
      const [canAct, act] = entry.id === 'undo' ? [canUndo, onUndo] : [canRedo, onRedo];
      return (
        <ToolButton
          key={entry.id}
          tipKey={`${tipPrefix}-${entry.id}`}
          label={label}
          className={styles.tool}
          disabled={!canAct}
          onClick={act}
        >
          <Icon icon={entry.icon} size={15} />
        </ToolButton>
      );
    }
    // The remaining entries all select a tool. Those of kind `tool` show their icon, and the
    // others show a badge with a fixed 1, which isn't a count.
    const { tool } = entry;
    return (
      <ToolButton
        key={tool}
        tipKey={`${tipPrefix}-${tool}`}
        label={label}
        className={styles.tool}
        ariaPressed={tool === activeTool}
        onClick={() => onSelectTool(tool)}
      >
        {entry.kind === 'tool' ? <Icon icon={entry.icon} size={15} /> : <span className={styles.badge}>1</span>}
      </ToolButton>
    );
  });
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset is meant for forms
    <div className={bars.tools} role="group" aria-label={translator.__('clips_editor_tools')}>
      {buttons}
    </div>
  );
});
