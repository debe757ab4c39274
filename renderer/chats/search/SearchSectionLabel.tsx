import type { MouseEvent } from 'react';
import controls from '../../foundation/controls/controls.module.css';
import { translator } from '../../foundation/text/translator';
import header from '../rows/SectionHeader.module.css';
import styles from './searchResults.module.css';

interface SearchSectionLabelProps {
  /** Key of a translated text. */
  label: string;
  count?: number;
}

export function SearchSectionLabel({ label, count }: SearchSectionLabelProps) {
  return (
    <div className={`${header.header} ${header.fixed}`}>
      <h3 className={`${controls.panelHeading} ${header.heading} ${header.title}`}>
        {`${translator.__(label)}${count === undefined ? '' : ` (${count})`}`}
      </h3>
    </div>
  );
}

interface SearchShowMoreButtonProps {
  disabled?: boolean;
  onClick: (event: MouseEvent) => void;
}

export function SearchShowMoreButton({ disabled = false, onClick }: SearchShowMoreButtonProps) {
  const show = (event: MouseEvent) => {
    // The "Show more" button can disappear. If it had the focus, because the user has pressed it with the keyboard, the
    // focus moves to the last row above it.
    const rows = event.currentTarget.closest('section')?.querySelectorAll<HTMLElement>('li [data-search-row]');
    if (event.detail === 0) [...(rows ?? [])].at(-1)?.focus({ preventScroll: true });
    onClick(event);
  };
  return (
    <button
      type="button"
      className={`${controls.link} ${styles.more}`}
      data-search-row=""
      disabled={disabled}
      // Keeps the focus in the search field. The next search would otherwise be typed into the open chat.
      onMouseDown={(event) => event.preventDefault()}
      onClick={show}
    >
      {translator.__('search_show_more')}
    </button>
  );
}
