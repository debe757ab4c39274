import { type ReactNode, useLayoutEffect, useState } from 'react';
import styles from './NotePage.module.css';

/** The line that somebody writes in or has chosen, if it can be seen. */
function lineInSight(): Element | null {
  const node = getSelection()?.focusNode;
  const line = node instanceof Element ? node : node?.parentElement;
  const page = line?.closest(`.${styles.content}`)?.getBoundingClientRect();
  if (!line || !page) return null;
  const { top, bottom } = line.getBoundingClientRect();
  return top < page.bottom && bottom > page.top ? line : null;
}

/** Stands beside or below the text of a note, and takes that room from it: the line that somebody writes in stays in sight. */
export function NoteSide({ children }: { children: ReactNode }) {
  // Looked for while the text still has the room.
  const [line] = useState(lineInSight);
  useLayoutEffect(() => void line?.scrollIntoView({ block: 'nearest' }), [line]);
  return <div className={styles.side}>{children}</div>;
}
