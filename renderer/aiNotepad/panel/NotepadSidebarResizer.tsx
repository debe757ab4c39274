/*
 * Adapts the shared width handle to the list column: the parent owns the width and receives the
 * changes, while the limits come from panelLayout.
 */
import { WidthHandle, type WidthHandleProps } from '../../foundation/controls/WidthHandle';
import { translator } from '../../foundation/text/translator';
import styles from './NotepadPanel.module.css';
import { sidebarWidths } from './panelLayout';

export const NotepadSidebarResizer = (
  column: Pick<WidthHandleProps, 'controls' | 'width' | 'onResize' | 'onResizeEnd'>,
) => (
  <WidthHandle
    {...column}
    label={translator.__('ai_notepad_resize_sidebar')}
    limits={sidebarWidths}
    className={styles.resizer}
  />
);
