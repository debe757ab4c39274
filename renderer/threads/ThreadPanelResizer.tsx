/*
 * Adapts the general `WidthHandle` to the side panel by fixing its limits, style and test ID,
 * while the caller supplies the width and the resize callbacks. A missing `label` falls back to
 * the translated thread label.
 */
import { WidthHandle, type WidthHandleProps } from '../foundation/controls/WidthHandle';
import { translator } from '../foundation/text/translator';
import { sidePanelWidths } from './sidePanelWidth';
import styles from './ThreadPanelSlot.module.css';

interface ThreadPanelResizerProps extends Pick<WidthHandleProps, 'controls' | 'width' | 'onResize' | 'onResizeEnd'> {
  label?: string;
}

export const ThreadPanelResizer = ({ label, ...column }: ThreadPanelResizerProps) => (
  <WidthHandle
    {...column}
    isOfNext
    label={label ?? translator.__('chat_resize_thread_panel')}
    limits={sidePanelWidths}
    className={styles.handle}
    testId="thread-panel-resizer"
  />
);
