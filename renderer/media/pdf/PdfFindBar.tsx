/*
 * Lets the user search in a PDF. The query and both options are local state, and a change to one
 * of them starts a new search through `onFind`, while Enter and the arrow buttons move on within
 * the current search. The outcome comes back separately as `count`, which sets the status text and
 * disables the arrow buttons at a total of 0.
 */
import { ChevronDown, ChevronUp, Search, SlidersHorizontal, X } from 'lucide-react';
import { type KeyboardEvent, useEffect, useEffectEvent, useRef, useState } from 'react';
import { ActionsDropdown } from '../../foundation/controls/ActionsDropdown';
import { Icon } from '../../foundation/controls/Icon';
import { MenuChoice } from '../../foundation/controls/MenuChoice';
import { Spinner } from '../../foundation/controls/Spinner';
import { fillTemplate } from '../../foundation/text/fillTemplate';
import { translator } from '../../foundation/text/translator';
import type { PdfFindCount, PdfFindRequest } from './createPdfViewerController';
import styles from './PdfBars.module.css';
import { PdfTool } from './PdfTool';

interface PdfFindBarProps {
  count: PdfFindCount;
  onFind: (request: PdfFindRequest) => void;
  onClose: () => void;
}

/**
 * The order of the checks matters. Matches found so far are shown even while the search is
 * pending, and the text for no matches appears only when it has ended with a total of 0.
 */
function Status({ query, count: { current, total, pending } }: { query: string; count: PdfFindCount }) {
  // An empty query isn't a failed search, so nothing is shown for it.
  if (!query) return null;
  if (total > 0) return fillTemplate('pdf_viewer_match_count', { current, total });
  return pending ? <Spinner size={14} /> : translator.__('pdf_viewer_no_matches');
}

export function PdfFindBar({ count, onFind, onClose }: PdfFindBarProps) {
  const [query, setQuery] = useState('');
  const [matchCase, setMatchCase] = useState(false);
  const [wholeWords, setWholeWords] = useState(false);
  const input = useRef<HTMLInputElement>(null);
  // `again` continues the search from the current match instead of starting anew, and `previous`
  // sets the direction.
  const search = (again: boolean, previous: boolean) => onFind({ query, matchCase, wholeWords, again, previous });
  // As an effect event, this uses the latest values without being a dependency. A new `onFind`
  // function from the parent therefore doesn't start the search again. The effect below also runs
  // on mount and when the field is cleared, so `onFind` has to accept an empty query.
  const searchAnew = useEffectEvent(() => search(false, false));
  useEffect(() => input.current?.select(), []);
  // biome-ignore lint/correctness/useExhaustiveDependencies: searches again when one of these changes
  useEffect(() => searchAnew(), [query, matchCase, wholeWords]);

  const onKeyDown = (event: KeyboardEvent) => {
    if (event.key !== 'Enter') return;
    event.preventDefault();
    // Enter goes to the next match, and Shift+Enter to the previous one. Unlike the arrow buttons,
    // the key isn't blocked when the count is 0.
    if (query) search(true, event.shiftKey);
  };
  const label = translator.__('pdf_viewer_find');
  return (
    // biome-ignore lint/a11y/useSemanticElements: for screen readers, a <search> element would be the same as this role
    <div role="search" className={styles.find}>
      <Icon icon={Search} size={16} />
      <input
        ref={input}
        // biome-ignore lint/a11y/noAutofocus: the user opens the search bar to type in it
        autoFocus
        value={query}
        placeholder={label}
        aria-label={label}
        onChange={({ target }) => setQuery(target.value)}
        onKeyDown={onKeyDown}
      />
      <span className={styles.status} aria-live="polite">
        <Status query={query} count={count} />
      </span>
      <PdfTool
        icon={ChevronUp}
        textKey="pdf_viewer_previous_match"
        disabled={count.total === 0}
        onClick={() => search(true, true)}
      />
      <PdfTool
        icon={ChevronDown}
        textKey="pdf_viewer_next_match"
        disabled={count.total === 0}
        onClick={() => search(true, false)}
      />
      <ActionsDropdown
        tooltip
        label={translator.__('pdf_viewer_find_options')}
        toggleClassName={matchCase || wholeWords ? styles.isOn : ''}
        toggleContent={<Icon icon={SlidersHorizontal} />}
      >
        <MenuChoice
          keepsOpen
          label={translator.__('pdf_viewer_match_case')}
          isOn={matchCase}
          onClick={() => setMatchCase(!matchCase)}
        />
        <MenuChoice
          keepsOpen
          label={translator.__('pdf_viewer_whole_words')}
          isOn={wholeWords}
          onClick={() => setWholeWords(!wholeWords)}
        />
      </ActionsDropdown>
      <PdfTool icon={X} textKey="pdf_viewer_close_find" onClick={onClose} />
    </div>
  );
}
