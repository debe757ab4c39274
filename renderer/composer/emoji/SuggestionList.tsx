import { type ReactNode, useLayoutEffect, useRef, useState } from 'react';
import { createPortal } from 'react-dom';
import { translator } from '../../foundation/text/translator';
import { useActiveRow } from '../input/useActiveRow';
import styles from './SuggestionList.module.css';

export interface ScreenPoint {
  left: number;
  top: number;
  bottom: number;
}

/** Returns the position of the caret in the window. */
export function caretScreenPoint(input: HTMLElement): ScreenPoint {
  const selection = getSelection();
  const caret = selection?.rangeCount ? selection.getRangeAt(0).getBoundingClientRect() : null;
  const { left, top, bottom } = caret?.left || caret?.top ? caret : input.getBoundingClientRect();
  return { left, top, bottom };
}

export interface SuggestionRow {
  key: string;
  title?: string;
  content: ReactNode;
}

interface SuggestionListProps {
  /** Prefix of the CSS class and the test IDs. */
  name: string;
  /** Translation key of the list's name. */
  label: string;
  rows: readonly SuggestionRow[];
  cursor: number;
  caret: ScreenPoint;
  onHover: (index: number) => void;
  onChoose: (index: number) => void;
}

const CARET_GAP = 6;
/**
 * Minimum distance between the list and the top of the window, in pixels, so that the list doesn't cover the title bar.
 */
const HIGHEST = 48;
const EDGE = 8;
const INDENT = 20;

function place({ left, top, bottom }: ScreenPoint, { offsetWidth, offsetHeight }: HTMLElement) {
  const above = top - offsetHeight - CARET_GAP;
  const farthest = innerWidth - offsetWidth - EDGE;
  return {
    top: above > HIGHEST ? above : bottom + CARET_GAP,
    left: Math.max(EDGE, Math.min(left - INDENT, farthest)),
  };
}

/** Lists suggestions for the word at the caret. Keyboard focus stays in the input. */
export function SuggestionList({ name, label, rows, cursor, caret, onHover, onChoose }: SuggestionListProps) {
  const box = useRef<HTMLDivElement>(null);
  const idOf = (row: SuggestionRow | undefined) => (row ? `${name}-suggestion-${row.key}` : null);
  useActiveRow(idOf(rows[cursor]));
  const [position, setPosition] = useState<{ left: number; top: number } | null>(null);

  // biome-ignore lint/correctness/useExhaustiveDependencies: the size of the list depends on its rows
  useLayoutEffect(() => {
    if (box.current) setPosition(place(caret, box.current));
  }, [caret, rows]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: runs when another row is active, which is looked up in the DOM
  useLayoutEffect(() => {
    box.current?.querySelector('[aria-selected="true"]')?.scrollIntoView({ block: 'nearest' });
  }, [cursor]);

  return createPortal(
    <div
      ref={box}
      className={`mentions-suggestions ${name}-suggestions is-open ${styles.list}`}
      role="listbox"
      aria-label={translator.__(label)}
      data-testid={`${name}-suggestions`}
      data-inline-suggestions
      style={{ ...position, visibility: position ? undefined : 'hidden' }}
    >
      {rows.map((row, index) => (
        // biome-ignore lint/a11y/useFocusableInteractive: keyboard focus stays in the input
        <div
          key={row.key}
          id={idOf(row) ?? undefined}
          role="option"
          aria-selected={index === cursor}
          className={`item ${index === cursor ? 'active' : ''} ${styles.row}`}
          data-testid={`${name}-suggestion`}
          title={row.title}
          onMouseDown={(event) => {
            event.preventDefault();
            onChoose(index);
          }}
          onMouseMove={() => index !== cursor && onHover(index)}
        >
          {row.content}
        </div>
      ))}
    </div>,
    document.body,
  );
}
