/*
 * Shows a single source in a drawer at the right, with its facts, its excerpt and optionally a
 * link to the original. The drawer is open exactly while `source` isn't null, so the parent opens
 * and closes it by changing that prop. `onClose` asks the parent to do so, and `onClosed` follows
 * when the drawer has gone.
 */
import { Drawer } from '@mantine/core';
import controls from '../../foundation/controls/controls.module.css';
import { DateTime } from '../../foundation/dates/DateTime';
import { useIsTopDialog } from '../../foundation/dialogs/useIsTopDialog';
import { translator } from '../../foundation/text/translator';
import type { AskAiSource } from '../records/askAiRecords';
import styles from './AskAiSources.module.css';
import { plainExcerpt } from './plainExcerpt';

interface SourcePreviewModalProps {
  source: AskAiSource | null;
  onClose: () => void;
  onClosed: () => void;
  /**
   * If undefined, the link to the original is left out.
   */
  onOpenOriginal?: () => void;
}

function SourcePreview({ source, onOpenOriginal }: { source: AskAiSource; onOpenOriginal?: () => void }) {
  const { title, marker, trustLine = [], updatedAt, changedSince, appliesLabel, languageLabel, excerpt } = source;
  // Blank lines split the excerpt into paragraphs, while single line breaks stay within one. The
  // date is inserted by a function, because `replace` would give a "$" in a plain replacement
  // string a special meaning.
  return (
    <div className={styles.preview}>
      <h3 dir="auto">{marker ? `${marker} ${title}` : title}</h3>
      {trustLine.map(({ text, warning }) => (
        <p key={text} data-warning={warning || undefined}>
          {text}
        </p>
      ))}
      {updatedAt && (
        <p>
          {translator
            .__('ask_ai_source_updated')
            .replace('{date}', () => new DateTime(Date.parse(updatedAt)).showDate())}
        </p>
      )}
      {changedSince && <p data-warning>{translator.__('ask_ai_source_changed')}</p>}
      {appliesLabel && <p>{appliesLabel}</p>}
      {languageLabel && <p>{languageLabel}</p>}
      {excerpt ? (
        <blockquote dir="auto">
          {plainExcerpt(excerpt)
            .split(/\n\s*\n/)
            .map((paragraph, index) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: two paragraphs may be equal
              <p key={index}>{paragraph}</p>
            ))}
        </blockquote>
      ) : (
        <p>{translator.__('ask_ai_source_no_excerpt')}</p>
      )}
      <p className={styles.hint}>{translator.__('ask_ai_source_excerpt_hint')}</p>
      {onOpenOriginal && (
        <button type="button" className={controls.link} onClick={onOpenOriginal}>
          {translator.__('ask_ai_source_open_original')}
        </button>
      )}
    </div>
  );
}

/**
 * Whether Escape closes the drawer depends on `useIsTopDialog`, which is a hook and must therefore
 * run on every render, also while the drawer is closed. The drawer doesn't return the focus
 * itself, as the parent does that in `onClosed`.
 */
export const SourcePreviewModal = ({ source, onClose, onClosed, onOpenOriginal }: SourcePreviewModalProps) => (
  <Drawer
    opened={source !== null}
    position="right"
    title={translator.__('ask_ai_source_preview')}
    closeButtonProps={{ 'aria-label': translator.__('close_word') }}
    transitionProps={{ duration: 0 }}
    returnFocus={false}
    closeOnEscape={useIsTopDialog(source !== null, onClose)}
    onClose={onClose}
    onExitTransitionEnd={onClosed}
  >
    {source && <SourcePreview source={source} onOpenOriginal={onOpenOriginal} />}
  </Drawer>
);
