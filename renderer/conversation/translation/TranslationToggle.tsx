/*
 * Shows a translation while it is switched on, and below it a button that switches between the
 * translation and the original. It keeps no state: the parent passes in what is shown and must
 * change it in `onToggle`.
 */
import type { ReactNode } from 'react';
import controls from '../../foundation/controls/controls.module.css';
import { translator } from '../../foundation/text/translator';
import styles from './TranslationToggle.module.css';

interface TranslationToggleProps {
  translatedText: ReactNode;
  showingTranslation: boolean;
  onToggle: () => void;
  /** True to show the translation in bold, for the question of a poll. */
  emphasize?: boolean;
}

export function TranslationToggle(props: TranslationToggleProps) {
  const { translatedText, showingTranslation, onToggle, emphasize = false } = props;
  // The direction is "auto" because the translation may run the other way than the app's own
  // language.
  return (
    <>
      {showingTranslation && (
        <div dir="auto" className={emphasize ? styles.emphasized : undefined}>
          {translatedText}
        </div>
      )}
      <button type="button" className={`${controls.link} ${styles.toggle}`} onClick={onToggle}>
        {translator.__(showingTranslation ? 'show_original_message' : 'show_translated_message')}
      </button>
    </>
  );
}
