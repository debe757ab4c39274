/*
 * Lays out the transcript side panel: title, copy and close buttons, search field, match count, an
 * area for the lines passed in as children, and an optional footer. The search text and the match
 * count come from the parent, and typing is reported back to it, so the panel holds no search
 * state. Its only local state is the outcome of the last copy, which the copy button shows briefly
 * and then drops.
 */
import { Check, Copy, Laptop, type LucideIcon, PanelRightClose } from 'lucide-react';
import { type ReactNode, useEffect, useRef, useState } from 'react';
import controls from '../../foundation/controls/controls.module.css';
import { Icon } from '../../foundation/controls/Icon';
import { SearchField } from '../../foundation/controls/SearchField';
import { translateFormat } from '../../foundation/text/translateFormat';
import { translator } from '../../foundation/text/translator';
import styles from './TranscriptDrawer.module.css';
import { TRANSCRIPT_AREA_ID } from './useTranscriptFocus';

interface TranscriptDrawerProps {
  query: string;
  onQueryChange: (query: string) => void;
  /** Null when no search text was entered. */
  matchCount: number | null;
  /** Resolves to true on success. */
  onCopy: () => Promise<boolean>;
  canCopy: boolean;
  onClose: () => void;
  footer?: string;
  footerIcon?: LucideIcon;
  /** Keeps the newest line visible while lines are added. */
  keepsEnd?: boolean;
  children: ReactNode;
}

const COPY_FACE_MS = 2000;

function CopyButton({ onCopy, canCopy }: Pick<TranscriptDrawerProps, 'onCopy' | 'canCopy'>) {
  const [face, setFace] = useState<'copied' | 'failed' | null>(null);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  // Copying is asynchronous and can finish after the button has been unmounted. Without this flag,
  // copy would then start a timer that no cleanup clears.
  const isGone = useRef(false);
  useEffect(() => {
    // In development, React's Strict Mode runs the effect, its cleanup and the effect again.
    // Without this reset the flag would stay true, and no outcome would ever be shown.
    isGone.current = false;
    return () => {
      isGone.current = true;
      clearTimeout(timer.current);
    };
  }, []);
  async function copy(): Promise<void> {
    // Rejections aren't caught here, so onCopy has to report a failure by resolving to false.
    const hasWorked = await onCopy();
    if (isGone.current) return;
    // Drops the timer of an earlier copy. If a second copy finished 1500 ms after the first, the
    // old timer would otherwise remove the new outcome after 500 ms instead of 2000.
    clearTimeout(timer.current);
    setFace(hasWorked ? 'copied' : 'failed');
    timer.current = setTimeout(() => setFace(null), COPY_FACE_MS);
  }
  // Only success changes the icon and the label. A failure keeps both as they were and adds the
  // alert below the button.
  const isCopied = face === 'copied';
  return (
    <>
      <button
        type="button"
        className={controls.wordButton}
        title={translator.__('ai_notepad_transcript_copy_aria')}
        disabled={!canCopy}
        onClick={() => void copy()}
      >
        <Icon icon={isCopied ? Check : Copy} size={14} />
        <span role="status">{translator.__(isCopied ? 'ai_notepad_copied' : 'ai_notepad_transcript_copy')}</span>
      </button>
      {face === 'failed' && (
        <p className={styles.failed} role="alert">
          {translator.__('ai_notepad_transcript_copy_failed')}
        </p>
      )}
    </>
  );
}

/**
 * None and one have fixed texts of their own; from 2 upwards the number is inserted into a shared
 * text.
 */
function matchLine(count: number): string {
  if (count === 0) return translator.__('ai_notepad_transcript_no_matches');
  if (count === 1) return translator.__('ai_notepad_transcript_match_one');
  return translateFormat('ai_notepad_transcript_matches', { count });
}

export function TranscriptDrawer(props: TranscriptDrawerProps) {
  const { query, onQueryChange, matchCount, onClose, footer, footerIcon = Laptop, keepsEnd, children } = props;
  const title = translator.__('ai_notepad_tab_transcript');
  return (
    <aside className={styles.drawer} aria-label={title} data-testid="notepad-transcript">
      <header className={styles.head}>
        <h2>{title}</h2>
        <CopyButton onCopy={props.onCopy} canCopy={props.canCopy} />
        <button
          type="button"
          className={`${controls.iconButton} ${controls.small}`}
          title={translator.__('ai_notepad_hide_transcript')}
          onClick={onClose}
        >
          <Icon icon={PanelRightClose} size={16} />
        </button>
      </header>
      <div className={styles.search}>
        <SearchField
          value={query}
          placeholder={translator.__('ai_notepad_search_transcript')}
          onChange={onQueryChange}
          onClear={() => onQueryChange('')}
        />
      </div>
      <p className={styles.count} role="status">
        {matchCount !== null && matchLine(matchCount)}
      </p>
      <div id={TRANSCRIPT_AREA_ID} className={styles.area} data-keeps-end={keepsEnd}>
        {children}
      </div>
      {footer && (
        <footer className={styles.footer}>
          <Icon icon={footerIcon} size={14} />
          {footer}
        </footer>
      )}
    </aside>
  );
}
