/*
 * Shows the panel that lists the keyboard shortcuts of the viewer. It only displays them: the keys
 * themselves are recognized by `pdfViewerKeyCommand`, so a changed shortcut must be changed there
 * and in this list.
 */
import { X } from 'lucide-react';
import { translateKeyNames } from '../../../common/keyNames';
import { isMacPlatform } from '../../foundation/isMacPlatform';
import { translator } from '../../foundation/text/translator';
import styles from './PdfBars.module.css';
import { PdfTool } from './PdfTool';

/**
 * The Mac sign is written directly before the key, the other name with a plus: "⌘F" or "Ctrl+F".
 */
const modifier = isMacPlatform ? '⌘' : 'Ctrl+';

/**
 * Pairs of a text key and the keys to press. The text key is also the React key of the row, so it
 * may occur only once.
 */
const shortcuts = [
  ['pdf_viewer_find', `${modifier}F`],
  ['pdf_viewer_next_match', 'Enter'],
  ['pdf_viewer_previous_match', 'Shift+Enter'],
  ['pdf_viewer_zoom_in', `${modifier}+`],
  ['pdf_viewer_zoom_out', `${modifier}−`],
  ['pdf_viewer_zoom_reset', `${modifier}0`],
  ['next_page', '→  /  Page Down'],
  ['previous_page', '←  /  Page Up'],
  ['pdf_viewer_first_last_page', 'Home  /  End'],
  ['close_word', 'Esc'],
] as const;

export function PdfShortcutList({ onClose }: { onClose: () => void }) {
  const title = translator.__('pdf_viewer_shortcuts');
  return (
    <section className={styles.shortcuts} aria-label={title}>
      <header>
        <h3>{title}</h3>
        <PdfTool icon={X} textKey="close_word" onClick={onClose} />
      </header>
      <dl>
        {shortcuts.map(([textKey, keys]) => (
          <div key={textKey}>
            <dt>{translator.__(textKey)}</dt>
            <dd>{translateKeyNames(keys)}</dd>
          </div>
        ))}
      </dl>
    </section>
  );
}
