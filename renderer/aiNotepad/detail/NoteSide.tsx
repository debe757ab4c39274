import { type ReactNode, useLayoutEffect, useState } from 'react';
import styles from './NotePage.module.css';

/** Returns the line with the text cursor if it is visible, otherwise null. */
function lineInSight(): Element | null {
  const node = getSelection()?.focusNode;
  const line = node instanceof Element ? node : node?.parentElement;
  const page = line?.closest(`.${styles.content}`)?.getBoundingClientRect();
  if (!line || !page) return null;
  const { top, bottom } = line.getBoundingClientRect();
  return top < page.bottom && bottom > page.top ? line : null;
}

/**
 * Panel next to or below the note's text. The text gets less space, so the line with the text cursor is scrolled back
 * into view.
 */
export function NoteSide({ children }: { children: ReactNode }) {
  // Finds the line before the panel appears, because afterwards the line may be out of sight.
  const [line] = useState(lineInSight);
  useLayoutEffect(() => void line?.scrollIntoView({ block: 'nearest' }), [line]);
  return <div className={styles.side}>{children}</div>;
}
